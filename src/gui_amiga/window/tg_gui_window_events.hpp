// What happens in the chat window: a function for each class of its messages, which the loop calls.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_vanilla_key(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_raw_key(tg_gui_chat_window& window, const tg_gui_event& event);
// Keys that are for the composer.
void tg_gui_window_composer_key(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_composer_raw_key(tg_gui_chat_window& window, const tg_gui_event& event);
// Those that are for the search box. False for one that does there what it does without it.
void tg_gui_window_search_key(tg_gui_chat_window& window, const tg_gui_event& event);
bool tg_gui_window_search_raw_key(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_button(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_pointer(tg_gui_chat_window& window, const tg_gui_event& event);
void tg_gui_window_wheel(tg_gui_chat_window& window, const tg_gui_event& event);
// All of them while the settings page is shown, apart from commands.
void tg_gui_window_settings_input(tg_gui_chat_window& window, const tg_gui_event& event);

// A step of each pass: what the session does by itself.
void tg_gui_window_poll_session(tg_gui_chat_window& window);
// Another one.
void tg_gui_window_load_older(tg_gui_chat_window& window);
// And two for files.
void tg_gui_window_take_dropped_files(tg_gui_chat_window& window);
void tg_gui_window_continue_transfer(tg_gui_chat_window& window);
// While that waits for Telegram: what the user types is seen, and all else has to wait, too.
void tg_gui_window_take_typing(tg_gui_chat_window& window);

// What scripts want of it.
void tg_gui_window_take_lines(tg_gui_chat_window& window);

// Passes of the loop, until the window has an end.
class tg_gui_timer;
class tg_gui_workbench_notices;
void tg_gui_window_run(tg_gui_chat_window& window, tg_gui_timer& timer, tg_gui_workbench_notices& notices);
