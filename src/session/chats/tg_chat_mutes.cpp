/*
 * Sets mutes at Telegram and learns those it hasn't told yet. A mute is noted in the session's
 * settings after Telegram's answer, and the list is made anew when the settings' count of changes
 * differs from the one noted at the last listing, or when a mute ran out. Learning goes on in
 * small steps, one unknown chat of the shown list at a time, and stops at the first failure.
 */
#include "tg_chat_mutes.hpp"

#include <algorithm>

#include "tg_account_requests.hpp"
#include "tg_chat_list.hpp"
#include "tg_log.hpp"
#include "tg_notify.hpp"
#include "tg_session_dialog.hpp"

namespace {

// The next chat that Telegram has to be asked about; nobody while the user waits for other things.
tg_peer next_unknown(const tg_session& session)
{
    const tg_gui_state* const state = session.state();
    if (!session.is_open || state == nullptr || !session.mutes.is_learning || !state->sidebar.lists_chats() ||
        session.link_failures != 0 || session.mutes.pause.runs())
        return {};
    const std::span rows = state->chats.rows();
    const auto unknown = std::ranges::find_if(rows, [&session](const tg_gui_chat_row& row) {
        // Only rows that are chats count, and the first one without a known setting is next, from
        // the top of the list.
        return row.kind == tg_row_kind::chat && !tg_mtproto_peer_notify_get(session.notify_settings, row.peer);
    });
    return unknown != rows.end() ? unknown->peer : tg_peer();
}

bool ask_about(tg_session& session, const tg_peer& chat, tg_dialog_row& dialog)
{
    const tg_outcome outcome = tg_gui_session_ask_dialog(session, tg_gui_session_peer(session, chat), dialog);
    if (outcome == tg_outcome::answered && dialog.peer) {
        tg_gui_log("dialog: asked Telegram");
        // The result says whether learning may go on, so it is false also when the chat is found
        // but its mute can't be learned.
        return tg_gui_session_learn_peer_notify(session, chat);
    }
    tg_gui_log(outcome == tg_outcome::answered ? "dialog: no such chat" : "dialog: could not ask");
    return false;
}

}  // namespace

tg_outcome tg_gui_session_mute_until(tg_session& session, const tg_peer& chat, std::uint32_t time)
{
    const tg_outcome outcome = session.set("account.updateNotifySettings", tg_mtproto_build_account_update_notify_mute,
                                           time, tg_gui_session_other_chat(session, chat));
    if (outcome != tg_outcome::answered) {
        tg_gui_log("mute: request failed");
        return outcome;
    }
    // Noted only after Telegram has agreed, so a failed request leaves the old state on show.
    tg_mtproto_peer_notify_set_mute(session.notify_settings, chat, time);
    tg_gui_log(time != 0 ? "mute: muted on Telegram" : "mute: unmuted on Telegram");
    tg_gui_session_apply_mute_updates(session);
    return outcome;
}

tg_outcome tg_gui_session_mute_for(tg_session& session, const tg_peer& chat, std::uint32_t seconds)
{
    constexpr std::uint32_t longest = 366 * 24 * 3600;
    const std::int64_t now = session.server_time();
    // Without the service's time, a moment counted from 0 would be long past. With a time of
    // 1,000,000, an hour gives 1,003,600. The limit is 31,622,400 seconds.
    if (seconds == 0 || seconds > longest || now == 0)
        return tg_outcome::failed;
    return tg_gui_session_mute_until(session, chat, static_cast<std::uint32_t>(now) + seconds);
}

bool tg_gui_session_learn_peer_notify(tg_session& session, const tg_peer& chat)
{
    if (tg_mtproto_peer_notify_get(session.notify_settings, chat))
        return true;
    const tg_input_peer peer = tg_gui_session_peer(session, chat);
    tg_mtproto_rpc_result answer;
    // One who isn't in the list yet can't be asked about.
    const tg_outcome outcome =
        !peer ? tg_outcome::failed
              : session.ask(answer, "account.getNotifySettings", tg_mtproto_build_account_get_notify_settings,
                            tg_gui_session_peer(session, chat));
    if (outcome == tg_outcome::answered &&
        tg_mtproto_peer_notify_keep(session.notify_settings, answer, chat) == tg_mtproto_tl_status::ok) {
        tg_gui_log("mute: asked Telegram");
        return true;
    }
    // The chat is noted as not muted, and the false tells the caller that this is assumed, not
    // learned.
    tg_mtproto_peer_notify_set_mute(session.notify_settings, chat, 0);
    tg_gui_log("mute: could not ask Telegram");
    return false;
}

bool tg_gui_session_chat_muted(tg_session& session, const tg_peer& chat)
{
    // The result isn't needed: after a failure the chat is noted as not muted, and a mute on this
    // device may still count.
    tg_gui_session_learn_peer_notify(session, chat);
    return session.is_muted(chat);
}

void tg_gui_session_apply_mute_updates(tg_session& session)
{
    const tg_gui_state* const state = session.state();
    // With 4 noted at the last listing and 5 now, the list is out of date. Making it anew notes
    // the 5, so the next call does nothing until something changes again or a mute ends.
    const std::uint32_t changes = tg_mtproto_peer_notify_mute_changes(session.notify_settings);
    // While the user picks something, the list stays as it is.
    const bool has_changed = session.mutes.listed != changes || session.mutes.end.is_due();
    if (state != nullptr && has_changed && state->sidebar.lists_chats() && !state->menu.open)
        tg_gui_session_reload_chats(session);
}

void tg_gui_session_mutes_step(tg_session& session)
{
    constexpr std::int64_t seconds_between = 3;
    constexpr std::uint32_t patience = 10;
    const tg_peer chat = next_unknown(session);
    if (!chat)
        return;
    tg_mute_learning& mutes = session.mutes;
    // Started before the question, so that the pause holds after a failure, too. If the chat asked
    // about last comes up again, its setting is still unknown in spite of the answer, and learning
    // ends instead of repeating the question every few seconds.
    mutes.pause.start(seconds_between);
    // It would be asked about for ever.
    if (std::exchange(mutes.last, chat) == chat) {
        tg_gui_log("mutes: a chat cannot be asked about, learning stops");
        mutes.is_learning = false;
        return;
    }
    const tg_session_step step(session, patience);
    tg_dialog_row dialog;
    // A single failure ends the learning, and no later step here turns it on again.
    mutes.is_learning = ask_about(session, chat, dialog);
    if (!mutes.is_learning)
        tg_gui_log("mutes: Telegram did not answer, learning stops");
    tg_gui_session_apply_mute_updates(session);
}
