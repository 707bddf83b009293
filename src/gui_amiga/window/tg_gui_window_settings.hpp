// The settings page.
#pragma once

#include "tg_gui_chat_window.hpp"

// Whatever the user does while it is shown, apart from commands.
void tg_gui_window_settings_input(tg_gui_chat_window& window, const tg_gui_event& event);
