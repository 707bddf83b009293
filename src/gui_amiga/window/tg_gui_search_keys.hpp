// Keys that are for the search box.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_search_key(tg_gui_chat_window& window, const tg_gui_event& event);
// False for one that the box has no use for: it does what it does without the box.
bool tg_gui_window_search_raw_key(tg_gui_chat_window& window, const tg_gui_event& event);
