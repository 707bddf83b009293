// Files of messages: fetching them, and what the user does with those that are there.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_transfers.hpp"

void tg_gui_window_download(tg_gui_chat_window& window, const tg_gui_message_row& message);
// One that isn't there yet is fetched first.
void tg_gui_window_play(tg_gui_chat_window& window, const tg_gui_message_row& message);
// With the program that the Workbench has for it.
void tg_gui_window_file_open(tg_gui_chat_window& window, const tg_gui_message_row& message);
void tg_gui_window_show_in_drawer(tg_gui_chat_window& window, const tg_gui_message_row& message);

void tg_gui_download_finished(tg_gui_program& program, const tg_ended_transfer& end);
