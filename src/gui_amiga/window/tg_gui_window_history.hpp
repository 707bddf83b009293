// The open place's older messages, as the user scrolls towards them.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_load_older(tg_gui_chat_window& window);
