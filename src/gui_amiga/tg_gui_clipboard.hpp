// Text for other programs, through the system's clipboard.
#pragma once

#include <string_view>

// Display text: other programs get its emoji as emoticons, and no markers. Nothing is copied of one that is
// too long.
[[nodiscard]] bool tg_gui_clip_write_text(std::string_view text);
// As it stands. An empty one leaves the clipboard alone.
[[nodiscard]] bool tg_gui_clip_write_text_raw(std::string_view text);
