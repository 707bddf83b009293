#include "tg_chat_news.hpp"

#include <algorithm>

#include "tg_chat_list.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_chat_pages.hpp"
#include "tg_chat_reading.hpp"
#include "tg_chat_room.hpp"
#include "tg_list_news.hpp"
#include "tg_log.hpp"

namespace {

// --- notifications ---

void learn_mutes(tg_session& session)
{
    const tg_gui_state* const state = session.state();
    if (state == nullptr || (state->notifications.mode <= tg_notify_mode::title && !state->notifications.sound_on))
        return;
    // More may come while this asks, and move the list.
    for (std::size_t i = 0; i < session.news.unheard.all().size(); ++i) {
        const tg_peer chat = session.news.unheard.all()[i].peer;
        tg_gui_session_learn_peer_notify(session, chat);
    }
}

// False for a chat that has its place in the list, or was asked for. Hidden ones stay away, and archived ones have a
// place.
bool is_new(tg_session& session, const tg_peer& chat)
{
    const tg_new_chats& chats = session.schedule.new_chats;
    const bool is_awaited = std::ranges::find(chats.awaited, chat) != chats.awaited.end();
    return (session.known.find(chat) == nullptr || is_awaited) &&
           std::ranges::find(chats.asked, chat) == chats.asked.end() &&
           !session.chats.hidden.contains(tg_hidden_chat(chat)) &&
           !session.chats.archived.contains(tg_archived_chat(chat));
}

// Below the page that was read, many others having written since.
bool stands_below(tg_session& session, const tg_peer& chat, const tg_chat_cursor& page)
{
    const tg_last_message* const last = session.last_messages.find(chat);
    return last != nullptr && last->date <= page.date;
}

// What came from a new chat is told when the list has it.
bool put_aside(tg_session& session, const tg_chat_notify_slot& message)
{
    tg_new_chats& chats = session.schedule.new_chats;
    if (!is_new(session, message.peer))
        return false;
    tg_gui_log("new chat: a chat not in the list wrote");
    chats.waiting.add(message);
    return true;
}

// Some of the messages may have been read on another device, and the number that says so came before the notice. Only
// its topics tell that of an open forum, and they may not be read yet.
void tell(tg_session& session, const tg_chat_notify_slot& message)
{
    session.front.on_notification(message);
    if (!session.chats.shows_topics || !session.is_open_chat(message.peer))
        session.front.on_unread(tg_row_of_chat(message.peer), session.chats.unread.in(message.peer));
}

// --- new chats ---

tg_outcome read_new_chats(tg_session& session, tg_chat_walk& walk)
{
    tg_gui_log("new chat: read the top of the dialogs");
    std::vector<tg_peer> wanted;
    for (const tg_chat_notify_slot& message : session.schedule.new_chats.waiting.all())
        wanted.push_back(message.peer);
    return tg_gui_session_read_chats(session, tg_dialogs_per_page, walk, wanted);
}

}  // namespace

void tg_tell_service_notices(tg_session& session)
{
    for (const std::string& notice : std::exchange(session.news.service_notices, {}))
        session.front.on_service_notice(notice);
}

void tg_tell_new_messages(tg_session& session)
{
    if (session.news.unheard.all().empty())
        return;
    learn_mutes(session);
    tg_gui_session_load_known(session);
    for (const tg_chat_notify_slot& message : session.news.unheard.take())
        if (!put_aside(session, message))
            tell(session, message);
}

void tg_gui_session_apply_new_chats(tg_session& session)
{
    tg_new_chats& chats = session.schedule.new_chats;
    if (tg_is_list_held(session) || chats.waiting.all().empty())
        return;
    session.read_again(tg_reading::new_chats);
    tg_chat_walk walk;
    const auto read = [&walk](tg_session& here) { return read_new_chats(here, walk); };
    const tg_reading_end end = session.read_when_due(tg_reading::new_chats, read);
    if (end == tg_reading_end::later)
        return;
    const bool is_read = end == tg_reading_end::read;
    const std::vector<tg_chat_notify_slot> waiting = chats.waiting.take();
    for (const tg_chat_notify_slot& message : waiting) {
        std::erase(chats.awaited, message.peer);
        // Whoever stands below is asked for again when he next writes.
        if (!stands_below(session, message.peer, walk.cursor))
            chats.asked.push_back(message.peer);
        if (is_read)
            tg_put_on_top(session, message.peer);
    }
    tg_place_moved_groups(session);
    if (tg_is_list_free(session))
        tg_gui_session_reload_chats(session);
    for (const tg_chat_notify_slot& message : waiting)
        tell(session, message);
    tg_gui_log("new chat: joined the list");
}
