// Commands that choose the open chat, and those for the list of chats. Each gets what was typed behind it.
#pragma once

#include "tg_console_chat.hpp"

void tg_console_peer(tg_console_chat& chat, std::string_view number);
void tg_console_swap(tg_console_chat& chat, std::string_view);
void tg_console_saved(tg_console_chat& chat, std::string_view);

void tg_console_list(tg_console_chat& chat, std::string_view);
void tg_console_folders(tg_console_chat& chat, std::string_view);
void tg_console_folder(tg_console_chat& chat, std::string_view number);
void tg_console_search(tg_console_chat& chat, std::string_view words);
void tg_console_move(tg_console_chat& chat, std::string_view numbers);
void tg_console_remove(tg_console_chat& chat, std::string_view number);

void tg_console_add(tg_console_chat& chat, std::string_view name);
void tg_console_contacts(tg_console_chat& chat, std::string_view);

// --- in the open chat ---

void tg_console_history(tg_console_chat& chat, std::string_view);
void tg_console_read(tg_console_chat& chat, std::string_view);
void tg_console_find(tg_console_chat& chat, std::string_view words);
