// "Create poll...": asks for a poll, and sends it to the open chat.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_create_poll(tg_gui_chat_window& window);
