// What the lines of the settings page do.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_settings.hpp"

// The step is 1 for the next choice, and -1 for the one before; other lines know no direction.
void tg_gui_window_change_setting(tg_gui_chat_window& window, tg_gui_setting setting, std::int32_t step);
