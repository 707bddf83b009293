// What is done with several messages at once, by the buttons that stand in the composer's place.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_end_picking(tg_gui_chat_window& window);
void tg_gui_window_delete_picked(tg_gui_chat_window& window);
