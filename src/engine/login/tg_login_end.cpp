#include "tg_login_end.hpp"

#include "tg_mtproto_saved_query.hpp"

namespace {

using why = tg_login_end::why;

why meaning_of(std::string_view last_words)
{
    return last_words == tg_mtproto_login_removed       ? why::removed
           : last_words.starts_with("USER_DEACTIVATED") ? why::account_gone
           : last_words.starts_with("USER_MIGRATE_")    ? why::moved
                                                        : why::closed;
}

}  // namespace

tg_login_end tg_login_end_of(const char* auth_file)
{
    if (!tg_gui_closed_reason.empty() && tg_gui_closed_auth_file == auth_file)
        return {meaning_of(tg_gui_closed_reason), tg_gui_closed_reason};
    tg_mtproto_session session;
    tg_mtproto_auth_key key;
    switch (tg_mtproto_session_load_authorization(auth_file, session, key)) {
        case tg_mtproto_session_status::file_error:
            return {why::missing, {}};
        case tg_mtproto_session_status::parse_error:
        case tg_mtproto_session_status::buffer_too_small:
            return {why::damaged, {}};
        default:
            return {};
    }
}

tg_wording tg_login_end_text(const tg_login_end& end)
{
    switch (end.what) {
        case why::removed:
            return {2487, "Another Sorvane has logged out here, or somebody in (%s)."};
        case why::account_gone:
            return {2472, "Telegram has closed this account (%s): a new login does not bring it back."};
        case why::moved:
            return {2471, "This account has moved inside of Telegram (%s): a new login finds it."};
        default:
            return {2470, "Telegram has ended this login (%s): a new one is needed."};
    }
}
