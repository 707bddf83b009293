// Text for other programs, through the system's clipboard.
#pragma once

#include <string_view>

#include "tg_text.hpp"

// Display text: other programs get its emoji as emoticons, and no markers. Nothing is copied of one that is
// too long.
[[nodiscard]] bool tg_gui_clip_write_text(std::string_view text);
// As it stands. An empty one leaves the clipboard alone.
[[nodiscard]] bool tg_gui_clip_write_text_raw(std::string_view text);

// What other programs have copied, with lines that end in "\n" and without other control characters; empty when there
// is no text. Gives how long it is, also where it has no room.
std::size_t tg_gui_clip_read_text(tg_plain_text<16384>& text);
