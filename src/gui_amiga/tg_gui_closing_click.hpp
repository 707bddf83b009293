// The last click that has closed something: a menu, a list of names, a question or a photo. Whoever double-clicks there
// doesn't mean what has come to light below.
#pragma once

#include "tg_gui_event.hpp"

struct tg_gui_closing_click {
    std::int32_t x = 0;  // in the chat window
    std::int32_t y = 0;
    tg_gui_press_time time{};

    // It was in another window, just now.
    void note_pointer(const Window& chat_window);
    // Whether this one belongs to it, and then the next may, too.
    bool takes(const tg_gui_event& event, std::int32_t slack);
};
