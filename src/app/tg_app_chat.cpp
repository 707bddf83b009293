/*
 * Leads a user into the console chat, by way of a login when there is none. Both entry points look
 * up the saved login in the authorization file, run log_in if it is missing, read the file again
 * to learn which data centre the login ended on, and hand the resulting address to steps.chat.
 * They differ in whose address counts: the one in the mode's arguments, or the one that belongs to
 * the login's dc_id.
 */
#include "tg_app_chat.hpp"

#include <array>
#include <cstdint>

#include "tg_console_ui.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_locale.hpp"
#include "tg_login_end.hpp"
#include "tg_mtproto_context.hpp"
#include "tg_mtproto_session.hpp"
#include "tg_net.hpp"

namespace {

constexpr int failed = 2;

// Where a login begins. The service sends it on when the account lives elsewhere.
constexpr std::uint32_t first_dc = 4;

constexpr std::uint32_t patient_timeout = 30;

struct saved_login {
    tg_mtproto_session_status status;
    std::uint32_t dc_id;
};

saved_login find_login(const char* auth_file)
{
    tg_mtproto_session session;
    tg_mtproto_auth_key key;
    const tg_mtproto_session_status status = tg_mtproto_session_load_authorization(auth_file, session, key);
    return {status, session.dc_id};
}

void say(std::uint32_t id, const char* english)
{
    tg_print(stdout, "%s\n", tg_console_ui_text(tg_str(id, english)));
}

void say_why_login_begins(tg_mtproto_session_status saved)
{
    if (saved == tg_mtproto_session_status::file_error)
        say(2316, "No saved login found. Starting login wizard.");
    else
        say(2317, "Saved login is not usable. Starting login wizard.");
}

int log_in(const tg_config& config, const tg_mode_arguments& account, tg_mtproto_request_target home,
           const tg_app_chat_steps& steps)
{
    home.auth_file = account.auth_file;
    const char* const code_hash_file =
        account.code_hash_file != nullptr ? account.code_hash_file : "data/phone-code-hash.txt";
    return tg_app_log_in(steps.log_in, home, account.api_file, code_hash_file, config.chat_peer_cache, stdout);
}

bool has_content(const char* file)
{
    // One byte is enough to tell, and an empty file counts as having no content.
    std::array<std::uint8_t, 1> first;
    return !tg_file_read_beginning(file, first).empty();
}

void announce_chat(const char* peer_cache_file)
{
    if (!has_content(peer_cache_file)) {
        say(2321, "Login complete.");
        say(2322, "No cached chat list found.");
        tg_console_ui_say(stdout, {2323, "Use /add name inside %s to search users or groups.\n"}, "Sorvane");
    }
    say(2324, "Opening chat.");
}

}  // namespace

int tg_app_mtproto_chat_file(const tg_config& config, const tg_app_chat_steps& steps)
{
    const tg_mode_arguments& account = config.arguments(tg_mode::mtproto_chat_file);
    tg_mtproto_request_target home{.host = account.host, .port = account.port, .dc_id = account.dc_id};
    // Only a file_error starts the wizard. Any other bad status goes on to steps.chat, which gets
    // the same file.
    if (find_login(account.auth_file).status == tg_mtproto_session_status::file_error) {
        say_why_login_begins(tg_mtproto_session_status::file_error);
        if (const int status = log_in(config, account, home, steps); status != 0)
            return status;
        // The account may live elsewhere. Otherwise the user's own address holds.
        const std::uint32_t dc = find_login(account.auth_file).dc_id;
        // With dc_id "2" given and a login that ended on 4, the target is aimed at 4. With "4"
        // given the two agree, and the user's host and port stay.
        if (tg_mtproto_parse_dc_id(home.dc_id) != static_cast<std::int32_t>(dc))
            (void)home.aim_at(dc);
    }
    return steps.chat(home.host, home.port, account.api_file, account.auth_file, home.dc_id, config.chat_peer_cache,
                      stdout);
}

int tg_app_mtproto_start(const tg_config& config, const tg_app_chat_steps& steps)
{
    // A timeout that the user gave has been applied with the settings before this, so only its
    // absence brings in the 30 seconds.
    if (config.connect_timeout == nullptr)
        tg_net_set_connect_timeout_seconds(patient_timeout);

    const tg_mode_arguments& account = config.arguments(tg_mode::mtproto_start);
    tg_mtproto_request_target home;
    saved_login login = find_login(account.auth_file);
    // A file that is there but can't be used starts no wizard: it falls through to the status
    // check below and ends with 2.
    if (tg_login_end_of(account.auth_file).has_no_file()) {
        say_why_login_begins(login.status);
        (void)home.aim_at(first_dc);
        if (const int status = log_in(config, account, home, steps); status != 0)
            return status;
        // The lookup from before the wizard is stale now; status and dc_id both have to come from
        // the new file.
        login = find_login(account.auth_file);
    }
    if (login.status != tg_mtproto_session_status::ok) {
        tg_print(stdout, "mtproto start: auth-file-unusable %s\n", tg_mtproto_session_status_name(login.status));
        return failed;
    }
    if (!home.aim_at(login.dc_id)) {
        tg_print(stdout, "mtproto start: unsupported-dc %lu\n", login.dc_id);
        return failed;
    }
    announce_chat(config.chat_peer_cache);
    return steps.chat(home.host, home.port, account.api_file, account.auth_file, home.dc_id, config.chat_peer_cache,
                      stdout);
}
