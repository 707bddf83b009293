// Messages that the user looks for, in the open chat or in all of them. Their words stand in the search box as long
// as `state.search.messages` says so, and what was found in the sidebar.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_find_in_chat(tg_gui_chat_window& window);
void tg_gui_window_find_in_all(tg_gui_chat_window& window);

// What ENTER does in the search box: opens the selected message, goes to a day, or looks for the words.
void tg_gui_window_search_messages(tg_gui_chat_window& window);
// After every change of the box's text, whatever it looks for: what was found for another one makes way.
void tg_gui_window_follow_search_text(tg_gui_chat_window& window);

// A row of the found messages. The others stay, for the next one.
void tg_gui_window_open_msg_hit(tg_gui_chat_window& window, std::int32_t row);
