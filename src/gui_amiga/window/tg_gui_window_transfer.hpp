// Files on their way, as steps of the window's loop.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_take_dropped_files(tg_gui_chat_window& window);
void tg_gui_window_continue_transfer(tg_gui_chat_window& window);
// Escape and the close gadget end what is on its way. Gives what that was, for the log; null when there is nothing.
const char* tg_gui_window_cancel_transfer(tg_gui_chat_window& window);
