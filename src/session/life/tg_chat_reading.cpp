#include "tg_chat_reading.hpp"

#include <algorithm>
#include <ranges>

#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_pages.hpp"
#include "tg_list_news.hpp"
#include "tg_log.hpp"

namespace {

// Whoever wrote for the first time while nobody listened stands where he would stand otherwise. A supergroup has the
// place of the group that it was.
void lift_new_chats(tg_session& session)
{
    if (std::ranges::none_of(session.known.entries(),
                             [](const tg_peer_cache_entry& chat) { return chat.top_message != 0; }))
        return;
    const std::vector<tg_moved_group>& moved = session.chats.moved;
    std::vector<tg_peer> fresh;
    for (const tg_peer_cache_entry& chat : tg_chat_cursor::page.entries() | std::views::reverse)
        if (chat.unread != 0 && session.known.find(chat.peer) == nullptr &&
            std::ranges::find(moved, chat.peer, &tg_moved_group::to) == moved.end())
            fresh.push_back(chat.peer);
    for (const tg_peer& chat : fresh)
        tg_put_on_top(session, chat);
}

// The next page. Until the known chats are loaded again, they are as they were before it.
tg_outcome read_news(tg_session& session)
{
    tg_chat_walk& walk = session.chat_walk;
    tg_gui_session_load_known(session);
    const tg_outcome outcome = tg_gui_session_read_chats(session, tg_dialogs_per_page, walk);
    if (outcome != tg_outcome::answered)
        return outcome;
    walk.has_news = std::ranges::any_of(tg_chat_cursor::page.entries(), [&session](const tg_peer_cache_entry& chat) {
        const tg_peer_cache_entry* const known = session.known.find(chat.peer);
        return !chat.self && (known == nullptr || known->top_message != chat.top_message);
    });
    if (walk.pages == 1)
        lift_new_chats(session);
    return outcome;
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
    if (tg_is_list_held(session))
        return;
    const tg_reading_end end = session.read_when_due(what, read_news, pause);
    if (end == tg_reading_end::later)
        return;
    const bool is_last = end == tg_reading_end::given_up || !session.chat_walk.goes_on();
    // The window would be painted for nothing.
    if (!is_last && !session.chat_walk.has_news)
        return;
    if (is_last)
        put_in_order(session, std::exchange(session.chat_walk, {}));
    if (tg_is_list_free(session))
        tg_gui_session_reload_chats(session);
}

void lift(const tg_session& session, const tg_peer& chat)
{
    tg_numbered_peer found;
    if (tg_mtproto_peer_cache_find_by_id(session.files.peer_cache, chat, found))
        (void)tg_mtproto_peer_cache_reorder_public_index(session.files.peer_cache, found.number, 1, nullptr);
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
    tg_ask_about_noted_chats(session);
    tg_forget_noted_chats(session);
    for (const tg_peer& chat : std::exchange(session.schedule.to_lift, {}))
        lift(session, chat);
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

bool tg_gui_session_make_chat_list(tg_session& session)
{
    const tg_peer_cache& known = tg_gui_session_load_known(session);
    const bool is_new = std::ranges::all_of(known.entries(), &tg_peer_cache_entry::self);
    if (is_new)
        tg_gui_session_read_all_chats(session);
    return is_new;
}

void tg_reread_chats(tg_session& session)
{
    // News that don't say what they are may come often.
    constexpr std::int64_t pause = 8;
    if (session.chat_walk.pages == 0)
        read_page(session, tg_reading::chats, pause);
}

void tg_read_more_chats(tg_session& session)
{
    if (session.chat_walk.pages == 0)
        return;
    session.read_again(tg_reading::more_chats);
    read_page(session, tg_reading::more_chats);
}
