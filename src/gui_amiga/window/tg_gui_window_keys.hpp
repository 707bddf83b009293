// The keys of the chat window, apart from those that are for the composer or the search box.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_vanilla_key(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_raw_key(tg_gui_chat_window& window, const tg_gui_event& event);
// The place in the list of what a function key opens. There may be no row there.
std::int32_t tg_gui_window_row_of_key(const tg_gui_state& state, const tg_gui_event& event);
