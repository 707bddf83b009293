// The search box while it looks for chats: among those that are known, by what is typed, or at Telegram. So it also
// finds whom messages are forwarded to.
#pragma once

#include "tg_gui_chat_window.hpp"

// The keys are for it, with the caret where it was clicked.
void tg_gui_window_press_search_box(tg_gui_chat_window& window, const tg_gui_event& event, std::int32_t index);
// After every change of its text: the chats with such names, and a row that leads on to Telegram.
void tg_gui_window_filter_chats(tg_gui_chat_window& window);
// At Telegram; without a text it's all of the user's chats.
void tg_gui_window_run_search(tg_gui_chat_window& window);
// The user gives it up.
void tg_gui_window_end_search(tg_gui_chat_window& window);

// --- rows of the sidebar ---

// A chat, a topic or what else it lists, by a key that knows only its place. Nobody forwards anything or opens a
// message that way.
void tg_gui_window_open_row(tg_gui_chat_window& window, std::int32_t row);
// A found one, by a click or ENTER.
void tg_gui_window_choose_found(tg_gui_chat_window& window, std::int32_t row);
// The chat opens under its own name, wherever the list has it, and also where it has no row for it.
void tg_gui_window_open_found(tg_gui_chat_window& window, const tg_gui_chat_row& found);
