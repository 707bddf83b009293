/*
 * Handles one script line per call of tg_gui_window_take_line, which also sends the reply. The
 * shared handler tg_gui_rexx_common gets the line first, and only what it leaves is run on the
 * window here.
 */
#include "tg_gui_window_rexx.hpp"

// What scripts do with the window.

#include "tg_gui_rexx.hpp"
#include "tg_gui_window_news.hpp"
#include "tg_log.hpp"

namespace {

tg_gui_rexx_code open(tg_gui_chat_window& window, std::string_view name)
{
    const tg_gui_state& state = window.state;
    const tg_peer chat = tg_gui_rexx_chat_to_open(state, window.session, name);
    if (!chat || !window.session.is_open)
        return tg_gui_rexx_code::refused;
    // The chat can be the open one and still be out of sight, behind the settings page or a
    // thread. Then it is opened again instead of being reported as done.
    const bool is_covered = window.shows_settings() || window.session.open.is_thread;
    if (chat == tg_gui_open_chat_peer(state) && !is_covered)
        return tg_gui_rexx_code::done;
    window.say_ready();
    tg_gui_window_open_place(window, {chat});
    return tg_gui_rexx_code::done;
}

tg_gui_rexx_code end(tg_gui_chat_window& window, const char* line, tg_gui_window_end how)
{
    tg_gui_log(line);
    // The end is only noted here, so the caller can still answer the script after this returns.
    window.end = how;
    return tg_gui_rexx_code::done;
}

tg_gui_rexx_code run(tg_gui_chat_window& window, const tg_gui_rexx_line& line)
{
    switch (line.command) {
        case tg_gui_command::show:
            tg_gui_window_come_forward(window);
            return tg_gui_rexx_code::done;
        case tg_gui_command::open:
            return open(window, line.argument);
        case tg_gui_command::hide:
            return end(window, "arexx: hide", tg_gui_window_end::park);
        case tg_gui_command::quit:
            return end(window, "arexx: quit", tg_gui_window_end::quit);
        default:
            return tg_gui_rexx_code::malformed;
    }
}

}  // namespace

void tg_gui_window_take_line(tg_gui_chat_window& window)
{
    const std::optional<tg_gui_rexx_line> line = tg_gui_rexx_get();
    // A line that the shared handler took gets no second answer from here.
    if (line && !tg_gui_rexx_common(window.state, window.session, *line))
        tg_gui_rexx_answer(*line, run(window, *line));
}
