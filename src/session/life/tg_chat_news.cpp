#include "tg_chat_news.hpp"

#include <algorithm>

#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_chat_pages.hpp"
#include "tg_list_news.hpp"
#include "tg_log.hpp"

namespace {

// --- the top of the chat list ---

// How a chat stood before the list was read again.
struct known_chat {
    tg_peer peer;
    std::uint32_t top_message;
};

void put_on_top(tg_session& session, const tg_peer& chat)
{
    tg_numbered_peer found;
    if (!tg_mtproto_peer_cache_find_by_id(session.files.peer_cache, chat, found)) {
        tg_gui_log("new chat: not at the top of the dialogs");
        // Pinned chats stand above it. A longer page will have it.
        session.read_again(tg_reading::chats);
    } else if (found.number > 1) {
        (void)tg_mtproto_peer_cache_reorder_public_index(session.files.peer_cache, found.number, 1, nullptr);
    }
}

// Whoever wrote for the first time while nobody listened stands where he would stand otherwise. A supergroup has the
// place of the group that it was.
void lift_new_chats(tg_session& session, std::span<const known_chat> before, std::span<const tg_peer_cache_entry> page)
{
    if (std::ranges::none_of(before, [](const known_chat& chat) { return chat.top_message != 0; }))
        return;
    const std::vector<tg_moved_group>& moved = session.chats.moved;
    std::vector<tg_peer> fresh;
    for (const tg_peer_cache_entry& chat : page)
        if (chat.unread != 0 && std::ranges::find(before, chat.peer, &known_chat::peer) == before.end() &&
            std::ranges::find(moved, chat.peer, &tg_moved_group::to) == moved.end())
            fresh.insert(fresh.begin(), chat.peer);
    for (const tg_peer& chat : fresh)
        put_on_top(session, chat);
}

tg_outcome read_page(tg_session& session, std::uint32_t limit, tg_chat_cursor& cursor, tg_chat_placing& placing,
                     std::span<const tg_peer> wanted = {})
{
    std::vector<known_chat> before;
    for (const tg_peer_cache_entry& chat : tg_gui_session_load_known(session).entries())
        before.push_back({chat.peer, chat.top_message});
    const bool is_first = cursor.top_message == 0;
    const tg_outcome outcome = tg_gui_session_read_chats(session, limit, cursor, placing, wanted);
    if (outcome != tg_outcome::answered)
        return outcome;
    if (is_first && wanted.empty())
        lift_new_chats(session, before, cursor.page.entries());
    return outcome;
}

// After a new connection all pages are read: what isn't in there any more can go.
tg_outcome reread(tg_session& session)
{
    constexpr int most_pages = 8;
    const int pages = session.schedule.reads_all_chats ? most_pages : 1;
    tg_chat_cursor cursor;
    tg_chat_placing placing;
    for (int page = 0; page < pages && cursor.has_more; ++page) {
        const tg_outcome outcome = read_page(session, tg_dialogs_per_page, cursor, placing);
        if (outcome != tg_outcome::answered)
            return page > 0 ? tg_outcome::answered : outcome;
    }
    session.schedule.reads_all_chats = false;
    tg_place_moved_groups(session);
    if (cursor.is_at_end)
        tg_forget_gone_chats(session, placing.listed);
    return tg_outcome::answered;
}

// --- notifications ---

void learn_mutes(tg_session& session)
{
    const tg_gui_state* const state = session.state();
    if (state == nullptr || (state->notifications.mode <= tg_notify_mode::title && !state->notifications.sound_on))
        return;
    // More may come while this asks.
    for (std::size_t i = 0; i < session.news.unheard.all().size(); ++i)
        tg_gui_session_learn_peer_notify(session, session.news.unheard.all()[i].peer);
}

// False for a chat that is in the list, or has been looked for. Hidden ones stay away, and archived ones have a place.
bool is_new(tg_session& session, const tg_peer& chat)
{
    const tg_new_chats& chats = session.schedule.new_chats;
    return session.known.find(chat) == nullptr && std::ranges::find(chats.asked, chat) == chats.asked.end() &&
           !session.chats.hidden.contains(tg_hidden_chat(chat)) &&
           !session.chats.archived.contains(tg_archived_chat(chat));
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

// --- new chats ---

tg_outcome read_new_chats(tg_session& session)
{
    constexpr std::uint32_t page = 10;
    tg_gui_log("new chat: read the top of the dialogs");
    std::vector<tg_peer> wanted;
    for (const tg_chat_notify_slot& message : session.schedule.new_chats.waiting.all())
        wanted.push_back(message.peer);
    tg_chat_cursor cursor;
    tg_chat_placing placing;
    return read_page(session, page, cursor, placing, wanted);
}

}  // namespace

void tg_reread_chats(tg_session& session)
{
    // News that don't say what they are may come often.
    constexpr std::int64_t pause = 8;
    if (tg_is_list_idle(session) && session.read_when_due(tg_reading::chats, reread, pause) == tg_reading_end::read)
        tg_gui_session_reload_chats(session);
}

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
            session.front.on_notification(message);
}

void tg_gui_session_apply_new_chats(tg_session& session)
{
    tg_new_chats& chats = session.schedule.new_chats;
    if (!tg_is_list_idle(session) || chats.waiting.all().empty())
        return;
    session.read_again(tg_reading::new_chats);
    const tg_reading_end end = session.read_when_due(tg_reading::new_chats, read_new_chats);
    if (end == tg_reading_end::later)
        return;
    const bool is_read = end == tg_reading_end::read;
    const std::vector<tg_chat_notify_slot> waiting = chats.waiting.take();
    for (const tg_chat_notify_slot& message : waiting) {
        if (std::ranges::find(chats.asked, message.peer) == chats.asked.end()) {
            chats.asked.push_back(message.peer);
            if (is_read)
                put_on_top(session, message.peer);
        }
    }
    tg_place_moved_groups(session);
    tg_gui_session_reload_chats(session);
    for (const tg_chat_notify_slot& message : waiting)
        session.front.on_notification(message);
    tg_gui_log("new chat: joined the list");
}
