// The pictures in the sidebar.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_fetch_avatar(tg_gui_chat_window& window);
// Before a pass: the open chat's picture lies at a data centre that the program hasn't met yet.
void tg_gui_window_meet_datacentre(tg_gui_chat_window& window);
