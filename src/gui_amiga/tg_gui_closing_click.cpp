/*
 * Recalls where and when a click closed something, and takes the press that forms a double click
 * with it nearby.
 */
#include "tg_gui_closing_click.hpp"

#include <cstdlib>

void tg_gui_closing_click::note_pointer(const Window& chat_window)
{
    const Screen& screen = *chat_window.WScreen;
    *this = {screen.MouseX - chat_window.LeftEdge - chat_window.BorderLeft,
             screen.MouseY - chat_window.TopEdge - chat_window.BorderTop, tg_gui_press_time::now()};
}

bool tg_gui_closing_click::takes(const tg_gui_event& event, std::int32_t slack)
{
    const bool is_there = std::abs(event.x - x) <= slack && std::abs(event.y - y) <= slack;
    if (!event.is_press() || !is_there || !time.is_double_click(event.time))
        return false;
    // Only the time moves on: a third click is measured against the second, but still against the
    // first one's place.
    time = event.time;
    return true;
}
