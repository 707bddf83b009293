// What the mouse does in the chat window.
#pragma once

#include "tg_gui_chat_window.hpp"

// The second of two quick clicks, where the first one has brought other rows: it isn't meant for them.
bool tg_gui_window_is_second_click(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_button(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_pointer(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_wheel(tg_gui_chat_window& window, const tg_gui_event& event);
