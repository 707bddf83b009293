// Keys that are for the search box.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_search_key(tg_gui_chat_window& window, const tg_gui_event& event);
// False for one that does there what it does without it.
bool tg_gui_window_search_raw_key(tg_gui_chat_window& window, const tg_gui_event& event);
