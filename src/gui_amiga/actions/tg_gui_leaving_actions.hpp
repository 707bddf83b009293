// Chats that the user doesn't want to see any more.
#pragma once

#include "tg_gui_chat_window.hpp"

// Only from the list, and only here.
void tg_gui_window_remove_chat(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
// Leaves a group or a channel; deletes what was written with a person.
void tg_gui_window_leave_chat(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
