// What the window shows as long as nobody is logged in: the pages for a QR code, or for phone number, code and cloud
// password.
#pragma once

#include "tg_gui_chat_window.hpp"

// A character that is typed there.
void tg_gui_window_login_key(tg_gui_chat_window& window, const tg_gui_event& event);

// --- steps of each pass ---

// Asks now and then whether a phone has scanned the QR code.
void tg_gui_window_look_for_scan(tg_gui_chat_window& window);
// Telegram has ended the login, and the window shows the chats as they were. Asks once what to do.
void tg_gui_window_tell_closed(tg_gui_chat_window& window);
