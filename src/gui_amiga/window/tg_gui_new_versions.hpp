// New versions of the program, and its translations: looking for them, and installing what the user wants.
#pragma once

#include "tg_gui_chat_window.hpp"

// A step beside the user, now and then.
void tg_gui_window_look_for_updates(tg_gui_chat_window& window);
// Another one: offers it, as soon as he isn't writing.
void tg_gui_window_offer_found_update(tg_gui_chat_window& window);

// Without asking, it is installed at once. True when the user wants to quit, so that the new version can start.
[[nodiscard]] bool tg_gui_window_update_offer(tg_gui_chat_window& window, bool asks);

// --- lines of the settings page ---

void tg_gui_window_flip_update_checks(tg_gui_chat_window& window, std::int32_t step);
void tg_gui_window_flip_installing(tg_gui_chat_window& window, std::int32_t step);
void tg_gui_window_fetch_language(tg_gui_chat_window& window, std::int32_t step);
