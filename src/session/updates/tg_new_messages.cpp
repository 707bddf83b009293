#include "tg_new_messages.hpp"

#include <algorithm>

#include "tg_message_parts.hpp"
#include "tg_message_reader.hpp"
#include "tg_named_people.hpp"
#include "tg_take_last_messages.hpp"

namespace {

tg_chat_notify_slot news_of(const tg_session& session, const tg_message_record& message, const tg_peer& chat,
                            const tg_mtproto_rpc_result& people)
{
    constexpr unsigned sent_silently = 13;
    tg_chat_notify_slot slot;
    slot.peer = chat;
    slot.silent = tg_tl_has(message.flags, sent_silently);
    slot.sender = message.from;
    slot.topic_id = message.topic_id;
    slot.text = tg_text_of_notice(message.text);
    slot.message_id = message.id;
    slot.sender_name = tg_named_sender(session, message, slot.peer, people);
    return slot;
}

// Some change a chat's name or picture, and all that others cause count as unread. Who writes on another device has
// read there, or begun a chat.
bool tells_only_part(const tg_session& session, const tg_message_record& message, const tg_peer& chat)
{
    const bool is_known = session.known.find(chat) != nullptr || session.chat_with(chat).kind == tg_peer_kind::self;
    return message.action != 0 || (message.outgoing && !(is_known && session.chats.unread.in(chat) == 0));
}

// In a forum. Its general topic isn't named.
std::uint32_t topic_of(const tg_message_record& message)
{
    return std::max(message.topic_id, tg_general_topic);
}

bool stands_here(const tg_open_place& open, const tg_message_record& message)
{
    return open.is_thread ? message.thread_id == open.topic : open.is_forum ? topic_of(message) == open.topic : true;
}

// In a private chat its sender may not be named, also where the user wrote it on his phone.
void end_typing(tg_session& session, const tg_message_record& message, const tg_peer& chat)
{
    std::optional<tg_typing_note>& typing = session.news.typing;
    if (typing && !message.outgoing && typing->sender == (message.from ? message.from : chat))
        typing.reset();
}

// On a new connection some are missing before this one, until the place is read again.
void keep_for_open_place(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                         const tg_update_walk& among)
{
    const tg_open_place& open = session.open;
    const bool has_gap =
        open.newest_id != 0 && !session.readings[tg_reading::shown].was_read_on(session.context.session.session_id);
    if (session.window == nullptr || !session.is_open_chat(chat) || !stands_here(open, message) || has_gap)
        return;
    tg_learn_people(session, message, among);
    session.news.pushed.push_back(message);
}

// False for one that is known. The topics of the open forum have numbers of their own, and what comes into the open one
// is seen at once.
bool count(tg_session& session, const tg_message_record& message, const tg_peer& chat)
{
    tg_unread_chats& unread = session.chats.unread;
    const tg_gui_state* const state = session.state();
    if (!session.open.is_forum || !session.is_open_chat(chat))
        return unread.add(chat, message.id);
    if (stands_here(session.open, message) && state != nullptr && tg_gui_sees_newest(*state))
        return unread.set(chat, message.id, unread.in(chat)) != 0;
    const bool is_new = unread.add(chat, message.id);
    for (tg_forum_topic& topic : session.topics.list.topics())
        if (is_new && topic.id == topic_of(message))
            ++topic.unread;
    return is_new;
}

}  // namespace

void tg_note_stale_chat(tg_session& session, const tg_peer& chat)
{
    if (session.chats.archived.contains(tg_archived_chat(chat)))
        session.news.read_elsewhere.note(chat);
    else
        session.read_again(tg_reading::chats);
}

void tg_note_new_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                         const tg_update_walk& among)
{
    // Somebody may write as a channel.
    const tg_mtproto_rpc_result& people = message.from.kind == tg_peer_kind::channel ? among.chats : among.users;
    tg_gui_last_take_message(session, message, chat, people);
    keep_for_open_place(session, message, chat, among);
    if (session.is_open_chat(chat)) {
        session.readings[tg_reading::shown].note_push();
        end_typing(session, message, chat);
        session.open.has_ended = false;  // he may be back: the next poll finds out
        // A forum's topic may have grown, or begun.
        if (topic_of(message) != session.open.topic)
            session.read_again(tg_reading::topics);
    }
    // The chat is on top of the list now, and the pages to come won't have it.
    if (session.chat_walk.pages > 0)
        session.chat_walk.placing.found.push_back(chat);
    if (tells_only_part(session, message, chat))
        tg_note_stale_chat(session, chat);
    // Only the lists tell its name, and it may leave the archive for this message.
    if (message.action == tg_id::messageActionChatEditTitle && session.chats.archived.contains(tg_archived_chat(chat)))
        session.read_again(tg_reading::archive, tg_reading::chats);
    // The user's notes to himself don't say that he has sent them.
    const bool is_own = message.outgoing || session.chat_with(chat).kind == tg_peer_kind::self;
    if (is_own || !count(session, message, chat) || !message.has_text || message.action != 0)
        return;
    session.news.unheard.add(news_of(session, message, chat, people));
}

bool tg_note_short_message(tg_session& session, tg_bytes_in object)
{
    static tg_message_record message;
    message = {};
    message.from.kind = tg_peer_kind::user;
    std::uint32_t constructor = 0;
    tg_mtproto_tl_reader in{object};
    if (tg_mtproto_tl_read(in, constructor) != tg_mtproto_tl_status::ok)
        return false;
    const bool is_group = constructor == tg_id::updateShortChatMessage;
    if (!is_group && constructor != tg_id::updateShortMessage)
        return false;
    tg_peer chat{tg_peer_kind::chat};
    std::string_view text;
    std::uint32_t number = 0;
    std::uint32_t count = 0;
    const bool is_read =
        tg_mtproto_tl_read(in, message.flags, message.id, message.from.id) == tg_mtproto_tl_status::ok &&
        (!is_group || tg_mtproto_tl_read(in, chat.id) == tg_mtproto_tl_status::ok) &&
        tg_mtproto_tl_read(in, text, number, count, message.date) == tg_mtproto_tl_status::ok;
    if (!is_read)
        return true;
    message.outgoing = tg_tl_has(message.flags, tg_message_is_outgoing);
    constexpr unsigned is_forwarded = 2;
    constexpr unsigned answers = 3;
    const bool is_strangers = is_group && !message.outgoing && session.name_of(message.from).empty();
    // Whose words they are only the difference tells, and so it has to tell them. Without a known state there is none.
    const bool has_difference = session.schedule.catches_up && session.updates.pts != 0;
    if (has_difference && (is_strangers || tg_tl_has(message.flags, is_forwarded))) {
        session.read_again(tg_reading::missed);
        return true;
    }
    session.updates.join(number, count);
    message.has_text = !text.empty();
    message.text = text;
    tg_reply_header reply;
    tg_message_entities entities;
    // With formatting that can't be read it is plain.
    (void)tg_mtproto_tl_read(in, tg_tl_if(message.flags, is_forwarded, tg_tl_skip<tg_api_object>()),
                             tg_tl_if(message.flags, 11, tg_tl_skip<std::uint64_t>()),
                             tg_tl_if(message.flags, answers, reply), tg_tl_if(message.flags, 7, entities));
    if (tg_tl_has(message.flags, answers))
        tg_set_message_reply(message, reply);
    tg_apply_entity_markers(message.text, entities.items());
    tg_note_new_message(session, message, is_group ? chat : message.from, tg_update_walk(tg_bytes_in()));
    return true;
}
