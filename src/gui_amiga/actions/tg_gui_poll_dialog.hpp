// A new poll for the open chat: a dialog of its own, and what becomes of it.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_create_poll(tg_gui_chat_window& window);
