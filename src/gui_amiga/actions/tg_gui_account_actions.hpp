// What the first menu offers of the user's account.
#pragma once

#include "tg_gui_chat_window.hpp"

// Where it is logged in, and the end of all that elsewhere.
void tg_gui_window_show_devices(tg_gui_chat_window& window);
// The user's name and what he tells of himself.
void tg_gui_window_show_profile(tg_gui_chat_window& window);
// And the program ends: its next start shows the login.
void tg_gui_window_log_out(tg_gui_chat_window& window);
