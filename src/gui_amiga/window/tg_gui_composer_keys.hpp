// Keys that are for the composer.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_composer_key(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_composer_raw_key(tg_gui_chat_window& window, const tg_gui_event& event);
