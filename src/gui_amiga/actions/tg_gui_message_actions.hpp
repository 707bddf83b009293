// What the items of a message's menu do, and what else is done with messages.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_menu.hpp"

// What a message's menu has to know of it before it opens.
void tg_gui_window_aim_message_menu(tg_gui_chat_window& window, std::int32_t row);
// Of the message that the open menu is about, which may have left the rows meanwhile.
void tg_gui_window_run_message_action(tg_gui_chat_window& window, const tg_gui_context_item& item);

// The next message answers this one, or the part of it that is selected.
void tg_gui_window_reply_to(tg_gui_chat_window& window, std::int32_t row);

// --- links ---

// Only those that the program opens itself, or that nothing else could open. False for all others.
bool tg_gui_window_open_tme(tg_gui_chat_window& window, std::string_view link);
