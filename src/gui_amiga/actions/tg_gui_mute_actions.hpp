// Whether a chat is heard: muted on all devices or only here, and with which sound it rings.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_mute(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
void tg_gui_window_unmute(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
// Groups are quiet unless the user wants to hear them.
void tg_gui_window_ring(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
void tg_gui_window_stop_ringing(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
void tg_gui_window_choose_sound(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
void tg_gui_window_default_sound(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
