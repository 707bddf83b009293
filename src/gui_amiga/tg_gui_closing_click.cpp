#include "tg_gui_closing_click.hpp"

#include <cstdlib>

void tg_gui_closing_click::note(const tg_gui_event& click)
{
    x_ = click.x;
    y_ = click.y;
    time_ = click.time;
}

void tg_gui_closing_click::note_pointer(const Window& chat_window)
{
    x_ = chat_window.WScreen->MouseX - chat_window.LeftEdge - chat_window.BorderLeft;
    y_ = chat_window.WScreen->MouseY - chat_window.TopEdge - chat_window.BorderTop;
    time_ = tg_gui_press_time::now();
}

bool tg_gui_closing_click::takes(const tg_gui_event& event, std::int32_t slack)
{
    const bool is_there = std::abs(event.x - x_) <= slack && std::abs(event.y - y_) <= slack;
    if (!event.is_press() || !is_there || !time_.is_double_click(event.time))
        return false;
    time_ = event.time;
    return true;
}
