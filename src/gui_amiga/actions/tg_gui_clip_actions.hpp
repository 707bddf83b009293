// Copy, cut and paste, in whatever the user is at.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_copy_text(tg_gui_chat_window& window);
void tg_gui_window_cut_text(tg_gui_chat_window& window);
void tg_gui_window_paste_text(tg_gui_chat_window& window);
