// What the user changes in the topics of the open group.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_menu.hpp"

// Asks for its name, makes it and opens it.
void tg_gui_window_new_topic(tg_gui_chat_window& window);
// What an item of a topic's menu does.
void tg_gui_window_run_topic_action(tg_gui_chat_window& window, tg_gui_action item);
