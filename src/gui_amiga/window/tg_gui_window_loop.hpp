// The chat window's loop.
#pragma once

#include "tg_gui_chat_window.hpp"

class tg_gui_timer;
class tg_gui_workbench_notices;

// Passes of the loop, until the window has an end.
void tg_gui_window_run(tg_gui_chat_window& window, tg_gui_timer& timer, tg_gui_workbench_notices& notices);
// While a request waits for Telegram, and before those for news: what the user writes is seen, and he can scroll. All
// else has to wait, too.
void tg_gui_window_take_typing(tg_gui_chat_window& window);
