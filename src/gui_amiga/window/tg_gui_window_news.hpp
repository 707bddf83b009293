// The news of other chats: opening the one whose pop-up was clicked, and telling of them.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_open_told(tg_gui_chat_window& window);
// To the newest messages there, whatever covers them.
void tg_gui_window_open_place(tg_gui_chat_window& window, const tg_gui_told_place& place);
void tg_gui_window_tell_news(tg_gui_chat_window& window);
// What Telegram itself has to tell him.
void tg_gui_window_tell_service_notices(tg_gui_chat_window& window);
// In front of all, with the keyboard.
void tg_gui_window_come_forward(tg_gui_chat_window& window);
