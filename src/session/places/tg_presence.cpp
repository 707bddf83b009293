/*
 * Tells Telegram what the user does in the open chat and whether he is there at all: messages
 * read, mentions seen, typing, being online. The reading step is meant to be called again and
 * again and returns at once when no newer message has come. Once Telegram has taken the reading,
 * mentions, counters and the unread mark are cleared in turn. Counts and read marks also come from
 * Telegram when a chat is opened. Presence and typing share session.told, whose timers keep the
 * same thing from being sent too often.
 */
#include "tg_presence.hpp"

#include <algorithm>

#include "tg_account_requests.hpp"
#include "tg_chat_marks.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_history_requests.hpp"
#include "tg_known_chats.hpp"
#include "tg_log.hpp"
#include "tg_message_requests.hpp"
#include "tg_session_dialog.hpp"
#include "tg_topics.hpp"

namespace {

constexpr std::uint32_t patience = 10;

// --- mentions ---

void show_mentions(tg_session& session)
{
    // The count is one for the whole chat, so within a topic or comments it isn't shown.
    session.front.on_unread_mentions(session.open.is_part() ? 0 : session.open.unread_mentions);
}

// Those that came while the user looked. The older ones he goes through himself.
void read_mentions(tg_session& session, std::uint32_t newest)
{
    // At most 16 are told at once. Any beyond that keep their mark in the rows.
    std::array<std::uint32_t, 16> room;
    std::size_t count = 0;
    const auto is_read_now = [&](const tg_gui_message_row& row) {
        // With old_mentions at 100 and newest at 120, those from 101 to 120 count. The user's own
        // messages don't.
        return !row.own && row.unread_mention && row.id > session.open.old_mentions && row.id <= newest;
    };
    const std::span rows = session.window->state.messages.rows();
    for (const tg_gui_message_row& row : rows)
        if (count < room.size() && is_read_now(row))
            room[count++] = row.id;
    if (count == 0)
        return;
    const std::span<const std::uint32_t> ids = std::span(room).first(count);
    if (session.tell("readMessageContents", tg_mtproto_build_read_message_contents, session.open.chat, ids) !=
        tg_outcome::answered) {
        tg_gui_log("mention: could not mark the new ones read");
        return;
    }
    // The rows lose their mark only after Telegram has answered, so a failure leaves them to be
    // tried again.
    for (tg_gui_message_row& row : rows)
        if (std::ranges::find(ids, row.id) != ids.end())
            row.unread_mention = false;
    std::uint32_t& unread = session.open.unread_mentions;
    // Never takes off more than there is: with 1 unread and 3 read, the result is 0 and doesn't
    // wrap around.
    unread -= std::min(unread, static_cast<std::uint32_t>(count));
    tg_gui_log("mention: read with the chat");
    show_mentions(session);
}

// Of those above a message. Nothing when that couldn't be asked; 0 for none.
std::optional<std::uint32_t> find_oldest_mention(tg_session& session, std::uint32_t above)
{
    static tg_message_record message;
    tg_mtproto_rpc_result answer;
    // Mentions are listed from newest to oldest too. Above message 50, the offset is 51 and the
    // step of -1 goes to the next newer one, which is the oldest from 51 on. If there is none, an
    // older mention may be returned, hence the comparison of its id with `above`.
    if (session.ask(answer, "unread mention", tg_mtproto_build_messages_get_unread_mentions, session.open.chat,
                    tg_history_page{.offset_id = above + 1, .add_offset = -1, .limit = 1}) != tg_outcome::answered)
        return std::nullopt;
    tg_message_walk walk(answer);
    tg_peer chat;
    return tg_mtproto_next_message_text(walk, message, chat) && message.id > above ? message.id : 0;
}

void read_mention(tg_session& session, std::uint32_t id)
{
    std::uint32_t& unread = session.open.unread_mentions;
    // The count goes down only when Telegram has taken it, and stays at 0 if it was there already.
    if (session.tell("readMessageContents", tg_mtproto_build_read_message_contents, session.open.chat,
                     std::span(&id, 1)) == tg_outcome::answered)
        unread -= std::min<std::uint32_t>(unread, 1U);
    else
        tg_gui_log("mention: could not mark it read");
}

// --- the chat's own numbers ---

void clear_unread(tg_session& session, std::uint32_t newest)
{
    const tg_open_place& open = session.open;
    if (!open.is_part()) {
        session.news.unheard.drop_read(open.chat, newest);
        session.chats.unread.read(open.chat, newest);
        tg_show_unread(session);
        return;
    }
    // The topic's count has to be 0 before the forum is counted again below.
    for (tg_forum_topic& topic : session.topics.list.topics())
        if (topic.id == open.topic)
            topic.unread = 0;
    tg_count_forum(session);
    session.front.on_unread({tg_row_kind::topic, open.chat, open.topic}, 0);
}

// Reading alone may leave it at Telegram, and so on other devices.
void clear_mark(tg_session& session)
{
    const tg_peer chat = session.chat_with(session.open.chat);
    const std::vector<tg_peer>& marked = session.chats.marked_unread;
    // Telegram is asked only for a chat known to carry the mark. If it doesn't answer, the mark
    // stays here as well, and the two don't drift apart.
    if (std::ranges::find(marked, chat) == marked.end() ||
        session.set("messages.markDialogUnread", tg_mtproto_build_messages_mark_dialog_unread, false,
                    session.open.chat) != tg_outcome::answered)
        return;
    tg_gui_mark_set(session, chat, false);
    tg_gui_state& state = session.window->state;
    // The exchange gives the old value, so a repaint is asked for only if the row was marked. One
    // that is already due isn't cancelled.
    if (tg_gui_chat_row* const row = state.chats.find(tg_row_of_chat(chat)))
        state.unpainted.all |= std::exchange(row->marked_unread, false);
}

tg_outcome tell_read(tg_session& session, std::uint32_t newest)
{
    const tg_open_place& open = session.open;
    // A topic or a thread of comments is read up to a message under its own id. Reading the whole
    // chat would also cover what stands in its other parts.
    return open.is_part() && open.topic != 0
               ? session.tell("readHistory", tg_mtproto_build_messages_read_discussion, open.chat, open.topic, newest)
               : session.tell("readHistory", tg_mtproto_build_read_history_peer, open.chat, newest);
}

}  // namespace

void tg_gui_session_read_step(tg_session& session)
{
    tg_open_place& open = session.open;
    const tg_gui_state* const state = session.state();
    if (!open.is_chosen() || state == nullptr)
        return;
    // It may be one that the user has hidden.
    std::uint32_t newest = open.newest_id;
    // The rows may hold a newer message than the newest id noted for the place, so the highest of
    // both counts.
    for (const tg_gui_message_row& row : state->messages.rows())
        newest = std::max(newest, row.id);
    if (newest <= open.told_read)
        return;
    // Asks for the reading, which may still not be due. Then told_read stays behind and the next
    // call comes here again.
    session.read_again(tg_reading::told_read);
    if (!session.readings[tg_reading::told_read].is_due())
        return;
    const tg_session_step step(session, patience);
    const tg_reading_end end =
        session.read_now(tg_reading::told_read, [newest](tg_session& here) { return tell_read(here, newest); });
    // Moves on after a failure as well, unless the reading was put off. So the same message isn't
    // told over and over, and the next try comes with a newer one.
    if (end != tg_reading_end::later)
        open.told_read = newest;
    if (end != tg_reading_end::read) {
        tg_gui_log("read: could not tell Telegram");
        return;
    }
    read_mentions(session, newest);
    tg_gui_log("read: told Telegram");
    clear_unread(session, newest);
    clear_mark(session);
}

tg_outcome tg_gui_session_fetch_read_marks(tg_session& session)
{
    tg_dialog_row dialog;
    const tg_outcome outcome = tg_gui_session_ask_dialog(session, session.open.chat, dialog);
    // On a failure the former count and marks stay as they are.
    if (outcome != tg_outcome::answered)
        return outcome;
    session.open.unread_mentions = dialog.unread_mentions;
    session.front.on_read_by_others(dialog.read_outbox_max_id);
    show_mentions(session);
    return outcome;
}

tg_jump tg_gui_session_next_mention(tg_session& session)
{
    std::uint32_t& unread = session.open.unread_mentions;
    if (session.state() == nullptr || !session.open.chat)
        return tg_jump::failed;
    std::optional<std::uint32_t> id = find_oldest_mention(session, 0);
    // Those that the user has hidden don't wait for him.
    while (id && session.is_hidden(session.open.chat, *id)) {
        // The search goes on above this id whether or not it could be marked read, so a failure
        // here can't make the loop find the same mention again.
        read_mention(session, *id);
        id = find_oldest_mention(session, *id);
    }
    if (!id) {
        tg_gui_log("mention: could not ask");
        return tg_jump::failed;
    }
    if (*id == 0) {
        // Telegram has no mention left, so a count that says otherwise is put right.
        unread = 0;
        show_mentions(session);
        tg_gui_log("mention: none left");
        return tg_jump::not_there;
    }
    read_mention(session, *id);
    show_mentions(session);
    tg_gui_log("mention: shown");
    // A not_there would tell the caller that no mention is left. One was found, so a jump that
    // misses it is a failure.
    return tg_gui_session_jump_to_message(session, *id) == tg_jump::found ? tg_jump::found : tg_jump::failed;
}

tg_outcome tg_gui_session_presence(tg_session& session, bool is_online)
{
    constexpr std::int64_t holds = 180;
    constexpr std::int64_t pause_after_failure = 30;
    tg_told_presence& told = session.told;
    if (!session.is_open)
        return tg_outcome::failed;
    // Being online is told again once 180 seconds have passed, even if nothing has changed. Being
    // offline is told once and holds until the user is back.
    const bool is_known = told.is_online == is_online && (!is_online || told.holds.runs());
    // Nothing is sent then, neither for a known state nor during the 30 seconds after a failure,
    // and the caller still gets `answered`.
    if (told.after_failure.runs() || is_known)
        return tg_outcome::answered;
    const tg_session_step step(session, patience);
    // The request asks whether the user is offline, hence the negation.
    const tg_outcome outcome = session.tell("account.updateStatus", tg_mtproto_build_account_update_status, !is_online);
    if (outcome != tg_outcome::answered) {
        told.after_failure.start(pause_after_failure);
        tg_gui_log("presence: not taken");
        return outcome;
    }
    told.is_online = is_online;
    told.holds.start(holds);
    tg_gui_log(is_online ? "presence: online" : "presence: offline");
    return outcome;
}

bool tg_gui_session_presence_online(const tg_session& session)
{
    return session.told.is_online;
}

bool tg_gui_session_typing_step(tg_session& session)
{
    constexpr std::uint32_t short_patience = 5;
    constexpr std::int64_t shown_for = 5;
    const tg_open_place& open = session.open;
    const tg_gui_state* const state = session.state();
    // Editing a sent message isn't shown to others as typing, and neither is an empty composer or
    // writing to oneself.
    if (state == nullptr || !open.is_chosen() || open.chat.kind == tg_peer_kind::self ||
        state->composer.edited_id != 0 || state->composer.text.empty())
        return false;
    tg_told_presence& told = session.told;
    // A text that has stayed the same since the last time isn't typing, however long it stands
    // there. While the timer runs, changes aren't told either.
    if (state->composer.text == told.typed || told.typing.runs())
        return false;
    // Both are noted before the request, so a failed one isn't repeated at once with the same
    // text.
    told.typed = state->composer.text.view();
    told.typing.start(shown_for);
    const tg_session_step step(session, short_patience);
    // The general topic has the id 1 and is sent as 0, like a chat without topics. Topic 7 stays
    // 7.
    const std::uint32_t topic = open.topic > 1 ? open.topic : 0;
    const bool is_told = session.tell("messages.setTyping", tg_mtproto_build_messages_set_typing, open.chat, topic) ==
                         tg_outcome::answered;
    tg_gui_log(is_told ? "typing: said" : "typing: not taken");
    return is_told;
}
