// Forwarding messages to a chat that the user picks in the sidebar.
#pragma once

#include <vector>

#include "tg_gui_chat_window.hpp"

// Lists the chats to choose from, as long as the search box has the keys.
void tg_gui_window_begin_forward_pick(tg_gui_chat_window& window, std::vector<std::uint32_t> message_ids);
void tg_gui_window_forward_picked(tg_gui_chat_window& window);
// The row that was chosen.
void tg_gui_window_forward_to(tg_gui_chat_window& window, std::int32_t row);
// Also behind the user's next message: he may type on.
void tg_gui_window_say_not_forwarded(tg_gui_chat_window& window, tg_outcome outcome);
