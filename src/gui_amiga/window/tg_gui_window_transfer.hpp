// Files on their way, as steps of the window's loop, and of its icon's.
#pragma once

#include "tg_gui_chat_window.hpp"

// They were dropped on `open`, wherever the user's clicks lead before they are taken.
void tg_gui_window_note_dropped_files(tg_gui_chat_window& window, const tg_gui_told_place& open);
void tg_gui_window_take_dropped_files(tg_gui_chat_window& window);
// A step of the transfer that runs. False when that was the last one; another transfer may follow it.
bool tg_gui_continue_transfer(tg_gui_program& program);
void tg_gui_window_continue_transfer(tg_gui_chat_window& window);
// Escape and the close gadget end what is on its way. Gives what that was, for the log; null when there is nothing.
const char* tg_gui_window_cancel_transfer(tg_gui_chat_window& window);
