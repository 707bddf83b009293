// Stickers are pictures where the system reads WebP, and emoji elsewhere.
#pragma once

#include "tg_gui_chat_window.hpp"

// Finds out which, with the user's setting as it is now.
void tg_gui_window_look_for_stickers(tg_gui_options& options);
// Offers the datatype that the system lacks, and installs it from the release channel: both of its files or neither.
void tg_gui_window_offer_webp(tg_gui_chat_window& window);
