#include "tg_chat_reading.hpp"

#include <algorithm>

#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_pages.hpp"
#include "tg_list_news.hpp"
#include "tg_log.hpp"

namespace {

// How a chat stood before the list was read again.
struct known_chat {
    tg_peer peer;
    std::uint32_t top_message;
};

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
        tg_put_on_top(session, chat);
}

// Behind the last page.
void put_in_order(tg_session& session, const tg_chat_walk& walk)
{
    tg_place_moved_groups(session);
    if (walk.cursor.is_at_end)
        tg_forget_gone_chats(session, walk.placing.listed);
}

// For nobody who waits.
void read_page(tg_session& session, tg_reading what, std::int64_t pause = 0)
{
    tg_chat_walk& walk = session.chat_walk;
    const auto read = [&walk](tg_session& here) { return tg_read_chat_news(here, tg_dialogs_per_page, walk); };
    const tg_reading_end end = session.read_when_due(what, read, pause);
    if (end == tg_reading_end::later)
        return;
    if (end == tg_reading_end::given_up || !walk.goes_on())
        put_in_order(session, std::exchange(walk, {}));
    tg_gui_session_reload_chats(session);
}

void lift(const tg_session& session, const tg_peer& chat)
{
    tg_numbered_peer found;
    if (tg_mtproto_peer_cache_find_by_id(session.files.peer_cache, chat, found))
        (void)tg_mtproto_peer_cache_reorder_public_index(session.files.peer_cache, found.number, 1, nullptr);
}

bool is_on_its_way(const tg_session& session)
{
    return session.chat_walk.pages > 0;
}

}  // namespace

void tg_put_on_top(tg_session& session, const tg_peer& chat)
{
    if (tg_gui_session_load_known(session).find(chat) == nullptr) {
        tg_gui_log("new chat: not at the top of the dialogs");
        // Pinned chats stand above it. A longer page will have it.
        session.read_again(tg_reading::chats);
    } else if (session.window == nullptr) {
        session.schedule.to_lift.push_back(chat);
    } else {
        lift(session, chat);
    }
}

void tg_change_numbers(tg_session& session)
{
    tg_forget_noted_chats(session);
    for (const tg_peer& chat : std::exchange(session.schedule.to_lift, {}))
        lift(session, chat);
}

tg_outcome tg_read_chat_news(tg_session& session, std::uint32_t limit, tg_chat_walk& walk,
                             std::span<const tg_peer> wanted)
{
    std::vector<known_chat> before;
    for (const tg_peer_cache_entry& chat : tg_gui_session_load_known(session).entries())
        before.push_back({chat.peer, chat.top_message});
    const tg_outcome outcome = tg_gui_session_read_chats(session, limit, walk, wanted);
    if (outcome != tg_outcome::answered)
        return outcome;
    walk.has_news = false;
    for (const tg_peer_cache_entry& chat : tg_chat_cursor::page.entries()) {
        const auto known = std::ranges::find(before, chat.peer, &known_chat::peer);
        walk.has_news |= !chat.self && (known == before.end() || known->top_message != chat.top_message);
    }
    if (walk.pages == 1 && wanted.empty())
        lift_new_chats(session, before, tg_chat_cursor::page.entries());
    return outcome;
}

tg_outcome tg_gui_session_read_all_chats(tg_session& session)
{
    tg_outcome outcome = tg_outcome::answered;
    tg_chat_walk walk{.wants_all = true};
    session.read_now(tg_reading::chats, [&](tg_session&) {
        while (outcome == tg_outcome::answered && walk.goes_on())
            outcome = tg_gui_session_read_chats(session, tg_dialogs_per_page, walk);
        return outcome;
    });
    if (walk.pages == 0)
        return outcome;
    session.chat_walk = {.wants_all = outcome != tg_outcome::answered};
    put_in_order(session, walk);
    return tg_outcome::answered;
}

void tg_gui_session_make_chat_list(tg_session& session)
{
    const tg_peer_cache& known = tg_gui_session_load_known(session);
    if (std::ranges::all_of(known.entries(), &tg_peer_cache_entry::self))
        tg_gui_session_read_all_chats(session);
}

void tg_reread_chats(tg_session& session)
{
    // News that don't say what they are may come often.
    constexpr std::int64_t pause = 8;
    if (tg_is_list_idle(session) && !is_on_its_way(session))
        read_page(session, tg_reading::chats, pause);
}

void tg_read_more_chats(tg_session& session)
{
    if (!tg_is_list_idle(session) || !is_on_its_way(session))
        return;
    session.read_again(tg_reading::more_chats);
    read_page(session, tg_reading::more_chats);
}
