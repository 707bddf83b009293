/*
 * Asks the service to end this login and tells whether it is over. True stands for the expected
 * answer or for an error which shows that the session had ended already, false for anything else.
 */
#include "tg_log_out.hpp"

#include "tg_ask.hpp"
#include "tg_future_tokens.hpp"
#include "tg_log.hpp"
#include "tg_login_requests.hpp"

bool tg_mtproto_log_out_on_context(const tg_mtproto_request_target& target, std::FILE* log)
{
    constexpr std::uint32_t packet_limit = 200;
    tg_gui_log("logout: auth.logOut");
    const tg_request<16> request(tg_mtproto_build_auth_log_out);
    tg_mtproto_rpc_result answer;
    if (tg_ask(target, request, answer, {log, "mtproto auth.logOut"}, packet_limit) != tg_outcome::answered) {
        // A failed request can still mean success: when the error says that the session is gone,
        // there is nothing left to log out.
        const bool has_ended = tg_mtproto_rpc_error_ends_session(tg_mtproto_query_fail);
        // Whoever doesn't want it to succeed can say that the key is unknown. The next request tells whether it is.
        if (tg_gui_closed_reason == tg_mtproto_unknown_key_error)
            tg_gui_closed_reason.clear();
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
