// What the user changes in the topics of the open group.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_menu.hpp"
#include "tg_writing_rights.hpp"

// Says why nothing can be sent to the open place, if so: of a forum no topic is chosen, or Telegram wouldn't take it.
[[nodiscard]] bool tg_gui_window_cannot_write(tg_gui_chat_window& window, tg_sent_kind kind = tg_sent_kind::any);

// Asks for its name, makes it and opens it.
void tg_gui_window_new_topic(tg_gui_chat_window& window);
// What an item of a topic's menu does.
void tg_gui_window_run_topic_action(tg_gui_chat_window& window, tg_gui_action item);
