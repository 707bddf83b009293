// The session beside the user: what came, and what it asks by itself. A request stops the whole window, so they are
// short and rare while he types.
#include "tg_gui_menu.hpp"
#include "tg_gui_window_events.hpp"
#include "tg_platform.hpp"
#include "tg_session_life.hpp"

namespace {

constexpr std::int64_t tick_interval = 2000;
constexpr std::int64_t receive_interval = 1000;

// True once in so many milliseconds. They count from the end of what is done then.
bool is_due(std::int64_t last, std::int64_t interval)
{
    return tg_platform_milliseconds() - last >= interval;
}

void note_change(tg_gui_chat_window& window)
{
    if (window.state.menu.open)
        (void)tg_gui_context_follow(window.state);
    window.pass.repaint = true;
}

}  // namespace

void tg_gui_window_poll_session(tg_gui_chat_window& window)
{
    if (!window.pass.tick || !window.shows_chats() || !window.session.is_open)
        return;
    if (is_due(window.polled.tick, tick_interval)) {
        if (tg_gui_session_tick(window.session))
            note_change(window);
        window.polled.tick = window.polled.receive = tg_platform_milliseconds();
    } else if (is_due(window.polled.receive, receive_interval)) {
        if (tg_gui_session_receive_pending(window.session))
            note_change(window);
        window.polled.receive = tg_platform_milliseconds();
    }
}
