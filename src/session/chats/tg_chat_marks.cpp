/*
 * Keeps the session's list of chats marked as unread in step with Telegram. The whole list is
 * fetched at once, single marks are set or taken away, and the local list follows only after
 * Telegram has answered.
 */
#include "tg_chat_marks.hpp"

#include "tg_chat_list.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_dialogs.hpp"
#include "tg_log.hpp"
#include "tg_message_requests.hpp"

tg_outcome tg_gui_session_fetch_marks(tg_session& session)
{
    static tg_dialog_list marked;
    tg_mtproto_rpc_result answer;
    tg_outcome outcome =
        session.ask(answer, "messages.getDialogUnreadMarks", tg_mtproto_build_messages_get_dialog_unread_marks);
    if (outcome == tg_outcome::answered &&
        tg_mtproto_parse_dialog_unread_marks(answer, marked) != tg_mtproto_tl_status::ok)
        outcome = tg_outcome::no_answer;
    if (outcome != tg_outcome::answered) {
        tg_gui_log("marks: fetch failed");
        return outcome;
    }
    // Replaced only once the answer is parsed, so a failed fetch leaves the old marks.
    session.chats.marked_unread.clear();
    for (const tg_dialog_row& chat : marked.rows())
        session.chats.marked_unread.push_back(chat.peer);
    return outcome;
}

void tg_gui_mark_set(tg_session& session, const tg_peer& chat, bool is_unread)
{
    std::vector<tg_peer>& marked = session.chats.marked_unread;
    // Taken out first in either case, so that a chat marked twice is listed once.
    std::erase(marked, chat);
    if (is_unread)
        marked.push_back(chat);
}

tg_outcome tg_gui_session_mark_unread(tg_session& session, const tg_peer& chat, bool is_unread)
{
    // The largest signed 32-bit number, so no message ID lies above it and the whole chat is read.
    constexpr std::uint32_t everything = 0x7FFFFFFF;
    const tg_input_peer peer = tg_gui_session_other_chat(session, chat);
    const auto mark = [&] {
        return session.set("messages.markDialogUnread", tg_mtproto_build_messages_mark_dialog_unread, is_unread, peer);
    };
    // Marking takes one request, reading two: the history first, then the mark. If the second
    // fails, the unread count is already 0 here, but the mark stays listed.
    tg_outcome outcome =
        is_unread ? mark() : session.set("readHistory", tg_mtproto_build_read_history_peer, peer, everything);
    if (outcome == tg_outcome::answered && !is_unread) {
        session.news.unheard.drop_read(chat, everything);
        session.chats.unread.set(chat, 0, 0);
        // Another device may have marked it just now.
        outcome = mark();
    }
    if (outcome != tg_outcome::answered)
        return outcome;
    tg_gui_mark_set(session, chat, is_unread);
    tg_gui_session_reload_chats(session);
    return outcome;
}
