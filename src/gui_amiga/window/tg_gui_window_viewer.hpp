// The photo viewer, with what the user does there.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_take_viewer_messages(tg_gui_chat_window& window);
void tg_gui_window_show_viewer(tg_gui_chat_window& window);
