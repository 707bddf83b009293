// People: the user's address book, and those he has blocked. A row is one of the chat list, or of the contacts.
#pragma once

#include "tg_gui_chat_window.hpp"

// Lists the address book in the chats' place, as long as the search box has the keys.
void tg_gui_window_contacts(tg_gui_chat_window& window);

// Puts somebody in the address book, or changes what it calls him, or takes him out.
void tg_gui_window_contact_chat(tg_gui_chat_window& window, const tg_gui_chat_row& person);
void tg_gui_window_block_chat(tg_gui_chat_window& window, const tg_gui_chat_row& person);
