// What the mouse does in the chat window.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_button(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_pointer(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_wheel(tg_gui_chat_window& window, const tg_gui_event& event);
