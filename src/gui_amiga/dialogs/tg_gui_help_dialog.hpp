// What the keys do: a text in two columns, whatever font it's in.
#pragma once

#include "tg_gui_chat_window.hpp"

// In a line, two blanks or more stand between the columns. Those that it begins with move it in.
void tg_gui_window_help_dialog(tg_gui_chat_window& window, const char* title, std::string_view text);
