#include "tg_chat_mutes.hpp"

#include <algorithm>

#include "tg_account_requests.hpp"
#include "tg_chat_list.hpp"
#include "tg_log.hpp"
#include "tg_notify.hpp"
#include "tg_session_dialog.hpp"

namespace {

constexpr std::uint32_t most_unread = 99'999;

bool is_known(const tg_gui_chat_row& row)
{
    return row.kind != tg_row_kind::chat || tg_mtproto_peer_notify_get(row.peer).has_value();
}

// Is told of only once, since a chat that can't be asked about would be asked about for ever.
bool stop_learning(tg_session& session, std::string_view reason)
{
    session.mutes.is_learning = false;
    tg_gui_log(reason);
    return false;
}

// The row that the user looks at counts for itself.
bool set_unread(tg_session& session, const tg_peer& chat, std::uint32_t unread)
{
    tg_gui_chat_list& list = session.state()->chats;
    tg_gui_chat_row* const row = list.find(tg_row_of_chat(chat));
    const auto shown = static_cast<std::int32_t>(std::min(unread, most_unread));
    if (row == nullptr || session.is_open_chat(chat) || std::exchange(row->unread, shown) == shown)
        return false;
    tg_gui_session_set_unread(session, chat, static_cast<std::uint32_t>(shown));
    return true;
}

}  // namespace

tg_outcome tg_gui_session_mute_until(tg_session& session, const tg_peer& chat, std::uint32_t time)
{
    const tg_outcome outcome = session.tell("account.updateNotifySettings", tg_mtproto_build_account_update_notify_mute,
                                            time, tg_gui_session_peer(session, chat));
    if (outcome != tg_outcome::answered) {
        tg_gui_log("mute: request failed");
        return outcome;
    }
    tg_mtproto_peer_notify_set_mute(chat, time);
    tg_gui_log(time != 0 ? "mute: muted on Telegram" : "mute: unmuted on Telegram");
    tg_gui_session_apply_mute_updates(session);
    return outcome;
}

tg_outcome tg_gui_session_mute_for(tg_session& session, const tg_peer& chat, std::uint32_t seconds)
{
    constexpr std::uint32_t longest = 366 * 24 * 3600;
    const std::int64_t now = session.server_time();
    if (seconds == 0 || seconds > longest || now == 0)
        return tg_outcome::failed;
    return tg_gui_session_mute_until(session, chat, static_cast<std::uint32_t>(now) + seconds);
}

void tg_gui_session_learn_peer_notify(tg_session& session, const tg_peer& chat)
{
    if (tg_mtproto_peer_notify_get(chat))
        return;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "account.getNotifySettings", tg_mtproto_build_account_get_notify_settings,
                    tg_gui_session_peer(session, chat));
    if (outcome == tg_outcome::answered && tg_mtproto_peer_notify_keep(answer, chat) == tg_mtproto_tl_status::ok) {
        tg_gui_log("mute: asked Telegram");
        return;
    }
    tg_mtproto_peer_notify_set_mute(chat, 0);
    tg_gui_log("mute: could not ask Telegram");
}

bool tg_gui_session_apply_mute_updates(tg_session& session)
{
    const tg_gui_state* const state = session.state();
    const std::uint32_t changes = tg_mtproto_peer_notify_mute_changes();
    // While the user picks something, the list stays as it is.
    if (state == nullptr || session.mutes.listed == changes || state->sidebar.lists_found() || state->menu.open)
        return false;
    tg_gui_session_reload_chats(session);
    return true;
}

bool tg_gui_session_mutes_step(tg_session& session)
{
    constexpr std::int64_t seconds_between = 3;
    const tg_gui_state* const state = session.state();
    const std::int64_t now = session.server_time();
    if (!session.is_open || state == nullptr || !session.mutes.is_learning || !state->sidebar.lists_chats() ||
        std::abs(now - session.mutes.asked) < seconds_between)
        return false;
    session.mutes.asked = now;
    const std::span rows = state->chats.rows();
    const auto unknown = std::ranges::find_if_not(rows, is_known);
    if (unknown == rows.end())
        return false;
    const tg_peer chat = unknown->peer;
    if (std::exchange(session.mutes.last, chat) == chat)
        return stop_learning(session, "mutes: a chat cannot be asked about, learning stops");

    tg_dialog_row dialog;
    if (tg_gui_session_ask_dialog(session, tg_gui_session_peer(session, chat), dialog) != tg_outcome::answered)
        return stop_learning(session, "mutes: Telegram did not answer, learning stops");
    tg_gui_log("dialog: asked Telegram");
    tg_gui_session_learn_peer_notify(session, chat);
    const bool has_changed = dialog.peer && set_unread(session, chat, dialog.unread);
    return tg_gui_session_apply_mute_updates(session) || has_changed;
}
