// What the user does with the chat list: which chats it shows, and in which order.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_menu.hpp"

// The archive, or the chats again.
void tg_gui_window_show_archive(tg_gui_chat_window& window, bool is_shown);
// What Telegram has in there beside the listed chats: behind those that it told already, or from the beginning.
void tg_gui_window_show_more_archived(tg_gui_chat_window& window);

// By its tab. Behind the last one comes the first one again.
void tg_gui_window_folder_pick(tg_gui_chat_window& window, std::int32_t tab);
// From the open one, to the next or the previous one.
void tg_gui_window_change_folder(tg_gui_chat_window& window, std::int32_t tabs);
void tg_gui_window_open_folder_menu(tg_gui_chat_window& window);
void tg_gui_window_pick_in_folder_menu(tg_gui_chat_window& window, const tg_gui_context_item& item);

void tg_gui_window_reload_list(tg_gui_chat_window& window);

// The dragged chat takes the place where the user lets go of it.
void tg_gui_window_drop_chat(tg_gui_chat_window& window);
