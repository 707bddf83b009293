/*
 * Wraps a login dialogue so that a failed attempt leaves the old authorization file in place. The
 * dialogue is given the separate tg_login_key_file, and only a status of 0 lets
 * tg_app_login_key_to_auth put the result in the target's place. The tg_login_turn object lives
 * until tg_app_log_in returns, so that last step falls within the turn too.
 */
#include "tg_app_login.hpp"

#include "tg_account_files.hpp"
#include "tg_format.hpp"
#include "tg_locale.hpp"
#include "tg_login_exchanges.hpp"
#include "tg_login_messages.hpp"
#include "tg_login_turn.hpp"
#include "tg_login_wizard.hpp"
#include "tg_peer_cache_file.hpp"
#include "tg_terminal.hpp"

int tg_app_log_in(tg_app_login_dialogue talk, const tg_mtproto_request_target& target, const char* api_file,
                  const char* code_hash_file, const char* peer_cache_file, std::FILE* out)
{
    constexpr int failed = 2;
    const tg_login_turn turn;
    if (turn.is_taken()) {
        tg_print(out, "Another Sorvane is logging in here. Go on there, or end it first.\n");
        return failed;
    }
    // Asked before the dialogue, so the user doesn't go through a login that couldn't be kept.
    if (!tg_login_can_be_saved(target.auth_file)) {
        tg_mtproto_query_fail = tg_login_not_saved;
        tg_mtproto_print_login_failure(out);
        return failed;
    }
    const int status = talk(target.host, target.port, target.dc_id, api_file, tg_login_key_file, code_hash_file, out);
    if (status != 0)
        return status;
    return tg_app_login_key_to_auth(target.auth_file, peer_cache_file) ? 0 : failed;
}

int tg_app_login_wizard_file(std::string_view host, std::string_view port, std::string_view dc_id, const char* api_file,
                             const char* auth_file, const char* code_hash_file, std::FILE* out)
{
    // Only the drawer's own login gets a peer cache path; with any other file a null goes on in
    // its place.
    const char* const peer_cache_file = tg_is_drawer_login(auth_file) ? tg_mtproto_peer_cache_path : nullptr;
    return tg_app_log_in(tg_mtproto_auth_login_wizard_file, {host, port, {}, auth_file, dc_id}, api_file,
                         code_hash_file, peer_cache_file, out);
}

bool tg_app_login_key_to_auth(const char* auth_file, const char* peer_cache_file)
{
    if (tg_login_take_place(auth_file, peer_cache_file))
        return true;
    const tg_terminal_utf8 words;
    tg_print(stdout, tg_locale_utf8(tg_str(2315, "Signed in, but %s could not be written: rename %s to it.\n")),
             auth_file, tg_login_key_file);
    return false;
}
