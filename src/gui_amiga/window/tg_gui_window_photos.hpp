// Photos: their files are kept below the user's limit, and what the screen misses is fetched and decoded.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_keep_photo_files(tg_gui_chat_window& window);
void tg_gui_window_show_photos(tg_gui_chat_window& window);
bool tg_gui_window_awaits_photos(const tg_gui_chat_window& window);
// Asks first.
void tg_gui_window_clear_photos(tg_gui_chat_window& window);
