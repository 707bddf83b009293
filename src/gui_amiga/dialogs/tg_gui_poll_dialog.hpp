// The dialog for a new poll: its question, its answers, and what kind of poll it is.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_gui_sending.hpp"

// False when the user thinks better of it, or the screen has no room for two answers.
[[nodiscard]] bool tg_gui_window_poll_dialog(tg_gui_chat_window& window, tg_gui_poll_draft& draft);
