// What scripts want of the window.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_take_lines(tg_gui_chat_window& window);
