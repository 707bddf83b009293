/*
 * Fetches sidebar pictures in idle moments, one attempt per call, and spaces the attempts by how
 * long the last one took.
 */
#include "tg_gui_window_avatars.hpp"

// Pictures of people and chats come by themselves, while the user does nothing.
#include "tg_avatars.hpp"
#include "tg_guard.hpp"
#include "tg_gui_sending.hpp"
#include "tg_gui_window_photos.hpp"
#include "tg_platform.hpp"

void tg_gui_window_meet_datacentre(tg_gui_chat_window& window)
{
    if (!tg_gui_session_deferred_contact(window.session))
        return;
    tg_gui_state& state = window.state;
    // The progress line overwrites the status, so the old one is kept and put back once the
    // contact is over.
    const auto status = state.status;
    window.say_progress({233, "Setting up pictures, once: may take a minute"});
    tg_gui_session_run_deferred_contact(window.session);
    state.status = status;
    window.paint();
}

void tg_gui_window_fetch_avatar(tg_gui_chat_window& window)
{
    constexpr std::int64_t second = 1000;
    if (!window.pass.tick || !window.shows_chats() || window.resize_ticks > 0)
        return;
    // The last paint had no time for all.
    if (window.backend.avatars.are_waiting())
        window.has_news = true;
    const std::int64_t start = tg_platform_milliseconds();
    // Input less than 2000 ms ago, a gap still running or awaited photos put the fetch off to a
    // later tick.
    if (start - window.last.input < 2 * second || start < window.next_avatar || tg_gui_window_awaits_photos(window))
        return;
    const tg_restore_at_scope_end polling(window.polls, true);
    const bool is_writing = window.state.keys == tg_gui_keys::composer;
    if (!tg_gui_session_prefetch_list_avatar(window.session, !is_writing))
        return;
    const std::int64_t end = tg_platform_milliseconds();
    // The gap is in seconds, the clock in milliseconds: a gap of 3 adds 3000 to `end`.
    window.next_avatar = end + tg_gui_avatar_prefetch_gap(end - start) * second;
    tg_gui_window_paint_area(window.state, window.backend, tg_gui_paint_sidebar_area);
}
