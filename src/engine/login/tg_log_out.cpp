#include "tg_log_out.hpp"

#include "tg_ask.hpp"
#include "tg_file.hpp"
#include "tg_future_tokens.hpp"
#include "tg_log.hpp"
#include "tg_login_requests.hpp"
#include "tg_login_turn.hpp"
#include "tg_peer_cache_file.hpp"

namespace {

const char* path_or(const char* path, const char* usual)
{
    return path != nullptr && *path != '\0' ? path : usual;
}

// Whoever has one of them gets into the account.
void remove_keys(const char* auth_file)
{
    tg_file_remove(path_or(auth_file, "telegram-auth.bin"));
    for (std::uint32_t dc = 1; dc <= tg_mtproto_dc_options.size(); ++dc) {
        tg_plain_text<64> path;
        tg_format(path, "data/telegram-auth-dc%lu.bin", dc);
        tg_file_remove(path.c_str());
    }
    for (const char* const path : {tg_login_key_file, "data/phone-code-hash.txt", "phone-code-hash.txt"})
        tg_file_remove(path);
}

// Their ids mean nothing to another account.
void remove_lists(const char* peer_cache_file)
{
    tg_file_remove(path_or(peer_cache_file, tg_mtproto_peer_cache_path));
    for (const char* const path :
         {"data/telegram-archived.txt", "data/telegram-pins.txt", "data/telegram-hidden.txt",
          "data/telegram-hidden-msgs.txt", "data/telegram-chat-notify.txt", "data/telegram-thumbs.bin",
          "data/telegram-last.txt", "data/telegram-saved.txt", "data/telegram-folder.txt"})
        tg_file_remove(path);
}

}  // namespace

std::function<void()> tg_session_forget_account;

bool tg_mtproto_log_out_on_context(const tg_mtproto_request_target& target, std::FILE* log)
{
    constexpr std::uint32_t packet_limit = 200;
    tg_gui_log("logout: auth.logOut");
    const tg_request<16> request(tg_mtproto_build_auth_log_out);
    tg_mtproto_rpc_result answer;
    if (tg_ask(target, request, answer, {log, "mtproto auth.logOut"}, packet_limit) != tg_outcome::answered) {
        const bool has_ended = tg_mtproto_rpc_error_ends_session(tg_mtproto_query_fail);
        tg_gui_log(has_ended ? "logout: Telegram had closed the session already" : "logout: not taken");
        return has_ended;
    }
    if (answer.result_constructor != tg_id::auth_loggedOut) {
        tg_gui_log("logout: an unexpected answer");
        return false;
    }
    tg_mtproto_future_token_note(answer);
    return true;
}

void tg_mtproto_logout_remove_files(const char* auth_file, const char* peer_cache_file)
{
    remove_keys(auth_file);
    tg_mtproto_remove_account_lists(peer_cache_file);
    tg_gui_log("logout: account files removed");
}

void tg_mtproto_remove_account_lists(const char* peer_cache_file)
{
    remove_lists(peer_cache_file);
    // The user may have files of his own in there.
    tg_file_remove_all("avatars", "tgav");
    tg_file_remove_all("photos", "tgph");
    if (tg_session_forget_account)
        tg_session_forget_account();
}
