/*
 * Asks for a page of a chat list and spreads what the answer says over the session. The cursor
 * holds where the last page ended; tg_read_dialogs builds the request from it, lets
 * tg_take_dialogs fill the cursor's page, and then moves the cursor on. tg_take_dialogs also
 * serves answers that didn't come through a cursor. It passes on notification settings, the
 * archive's numbers, moved groups, previews and unread counts, but stores no chats in the file:
 * the filled page is left to the caller for that.
 */
#include "tg_chat_reader.hpp"

#include "tg_ask.hpp"
#include "tg_dialogs.hpp"
#include "tg_message_list.hpp"
#include "tg_session_dialog.hpp"
#include "tg_take_last_messages.hpp"

namespace {

// Whether another page follows goes by the dialogs that came: the archive may be among them, which is no chat.
void move_on(const tg_mtproto_rpc_result& answer, std::uint32_t limit, tg_chat_cursor& cursor)
{
    tg_dialogs_summary summary;
    // Set first, so that each early return below ends the walk.
    cursor.has_more = false;
    if (tg_mtproto_parse_dialogs_summary(answer, summary) != tg_mtproto_tl_status::ok)
        return;
    cursor.seen += summary.dialogs;
    cursor.is_whole = cursor.is_whole && tg_is_whole(answer);
    // With a limit of 30, a page of 12 that brings seen to 72 is the end if the total is 72, but
    // not if it is 80. One incomplete answer rules this out for the rest of the walk.
    cursor.is_at_end = cursor.is_whole && summary.dialogs < limit && cursor.seen >= summary.total.value_or(0);
    if (summary.dialogs < limit)
        return;
    const tg_peer_cache_entry* last = nullptr;
    // The next page starts behind the last listed chat that has a message, since the offset needs
    // a message's number and date.
    for (const tg_peer_cache_entry& chat : cursor.page.entries())
        if (chat.listed && chat.top_message != 0)
            last = &chat;
    if (last == nullptr)
        return;
    cursor.last = last->input_peer();
    cursor.top_message = last->top_message;
    cursor.date = tg_mtproto_find_message_date(answer, last->peer, last->top_message);
    // A date of 0 means that the answer didn't hold that message, and then there is no offset to
    // go on from.
    cursor.has_more = cursor.date != 0;
}

// What was unread there is old, and nobody has to go there for it.
void take_moved_groups(tg_session& session, tg_peer_cache& page)
{
    for (tg_peer_cache_entry& chat : page.entries())
        if (chat.moved_to != 0) {
            session.chats.moved.push_back({chat.peer, {tg_peer_kind::channel, chat.moved_to}});
            // This must happen before tg_take_dialogs hands the unread counts to the session.
            chat.unread = 0;
        }
}

void take_previews(tg_session& session, const tg_mtproto_rpc_result& answer, const tg_peer_cache& page)
{
    static tg_message_record message;
    tg_message_walk walk(answer);
    for (tg_peer chat; tg_mtproto_next_message_text(walk, message, chat);) {
        const tg_peer_cache_entry* const listed = page.find(chat);
        // Other messages in the answer are passed over, as a preview shows the chat's newest one.
        if (listed != nullptr && listed->top_message == message.id)
            tg_gui_last_take_top_message(session, message, session.chat_with(chat), answer);
    }
}

// Groups whose comments the user has read, and where he is a member now.
void show_joined(tg_session& session, const tg_peer_cache& page)
{
    tg_kept_list<tg_hidden_chat>& hidden = session.chats.hidden;
    hidden.load();
    for (const tg_peer_cache_entry& chat : page.entries()) {
        const tg_hidden_chat* const entry = hidden.find(tg_hidden_chat(chat.peer));
        if (entry != nullptr && entry->for_comments)
            hidden.set(*entry, false);
    }
}

}  // namespace

tg_outcome tg_read_dialogs(tg_session& session, std::uint32_t folder, std::uint32_t limit, tg_chat_cursor& cursor)
{
    // Pinned chats come with the first page, so the pages behind it leave them out.
    tg_dialog_page wish{.limit = limit,
                        .offset_date = cursor.date,
                        .offset_id = cursor.top_message,
                        .offset_peer = cursor.last,
                        .folder = folder,
                        .exclude_pinned = cursor.top_message != 0};
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = tg_ask_for_fewer(wish.limit, [&] {
        return session.ask(answer, "messages.getDialogs", tg_mtproto_build_messages_get_dialogs, wish);
    });
    if (outcome != tg_outcome::answered)
        return outcome;
    if (!tg_take_dialogs(session, answer, cursor.page))
        return tg_outcome::no_answer;
    show_joined(session, cursor.page);
    // This takes wish.limit, which may have been lowered on the way. Compared with the first
    // limit, a full page of the smaller size would look like the last one.
    move_on(answer, wish.limit, cursor);
    return outcome;
}

bool tg_take_dialogs(tg_session& session, const tg_mtproto_rpc_result& answer, tg_peer_cache& page)
{
    if (tg_mtproto_parse_dialog_peer_cache(answer, page) != tg_mtproto_tl_status::ok)
        return false;
    for (const tg_peer_cache_entry& chat : page.entries())
        if (chat.notify)
            tg_peer_notify_store(session.notify_settings, chat.peer, *chat.notify);
    if (const std::optional<tg_archive_unread> unread = tg_mtproto_archive_unread(answer)) {
        session.chats.archive_is_listed = true;
        session.chats.archive_unread = *unread;
    }
    take_moved_groups(session, page);
    take_previews(session, answer, page);
    // Who is who stands at an answer's end. Without it, chats stay as they are known.
    const bool is_whole = tg_is_whole(answer);
    // With an incomplete answer a listed chat may have no title. It goes too, or its empty title
    // could replace the one that is known.
    tg_leave_out(page, [is_whole](const tg_peer_cache_entry& each) {
        return (!each.listed && !each.self) || (!is_whole && each.title.empty());
    });
    for (const tg_peer_cache_entry& chat : page.entries())
        if (chat.top_message != 0 && !chat.self)
            tg_take_unread(session, chat.peer, chat.top_message, chat.unread);
    return true;
}
