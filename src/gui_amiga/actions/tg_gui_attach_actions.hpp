// The composer's attach menu, and the lists that open in its place.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_menu.hpp"

void tg_gui_window_open_attach_menu(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_run_attach_action(tg_gui_chat_window& window, const tg_gui_context_item& item);
