// What the user does with the chat list as a whole, and with a chat's place in it.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_menu.hpp"

// --- other chats in the list ---

// The archive, or the chats again.
void tg_gui_window_show_archive(tg_gui_chat_window& window, bool is_shown);
// What Telegram has in there beside the listed chats: behind those that it told already, or from the beginning.
void tg_gui_window_show_more_archived(tg_gui_chat_window& window);

// By its tab. Behind the last one comes the first one again.
void tg_gui_window_folder_pick(tg_gui_chat_window& window, std::int32_t tab);
// From the open one, to the next or the previous one.
void tg_gui_window_change_folder(tg_gui_chat_window& window, std::int32_t tabs);
void tg_gui_window_open_folder_menu(tg_gui_chat_window& window);
void tg_gui_window_pick_in_folder_menu(tg_gui_chat_window& window, tg_gui_action item);

void tg_gui_window_reload_list(tg_gui_chat_window& window);

// --- one chat ---

// Hides it, once the user has confirmed that.
void tg_gui_window_remove_chat(tg_gui_chat_window& window, std::int32_t row);
// After the open chat has left this place of the list: whoever stands there now is opened.
void tg_gui_window_open_next(tg_gui_chat_window& window, std::int32_t row);
// Where the user has dragged it.
void tg_gui_window_drop_chat(tg_gui_chat_window& window);
