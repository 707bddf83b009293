// What the items of a chat's menu do.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_menu.hpp"

// The menu will be about this row; its items depend on what is known of the chat.
void tg_gui_window_aim_chat_menu(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
// Of the chat that the open menu is about, which may have left the list meanwhile.
void tg_gui_window_run_chat_action(tg_gui_chat_window& window, tg_gui_action item);
