// What scripts want of the window.
#pragma once

#include "tg_gui_chat_window.hpp"

// The oldest of their lines.
void tg_gui_window_take_line(tg_gui_chat_window& window);
