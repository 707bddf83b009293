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

// --- steps of each pass, in the order of tg_gui_window_loop.cpp, and what belongs to them ---

void tg_gui_window_take_dropped_files(tg_gui_chat_window& window);
void tg_gui_window_continue_transfer(tg_gui_chat_window& window);
// While that waits for Telegram: what the user writes is seen, and he can scroll. All else has to wait, too.
void tg_gui_window_take_typing(tg_gui_chat_window& window);
// Escape and the close gadget end what is on its way. Gives what that was, for the log; null when there is nothing.
const char* tg_gui_window_cancel_transfer(tg_gui_chat_window& window);

// Photos: their files are kept below the user's limit, and what the screen misses is fetched and decoded.
void tg_gui_window_keep_photo_files(tg_gui_chat_window& window);
void tg_gui_window_show_photos(tg_gui_chat_window& window);
bool tg_gui_window_awaits_photos(const tg_gui_chat_window& window);
// Asks first.
void tg_gui_window_clear_photos(tg_gui_chat_window& window);

// The photo viewer, with what the user does there.
void tg_gui_window_take_viewer_messages(tg_gui_chat_window& window);
void tg_gui_window_show_viewer(tg_gui_chat_window& window);

void tg_gui_window_load_older(tg_gui_chat_window& window);
// What the session does by itself.
void tg_gui_window_poll_session(tg_gui_chat_window& window);
// The session is open, or will be as soon as that is possible.
bool tg_gui_goes_on(const tg_session& session);
// The session's tick, when so many milliseconds have passed since the end of the last one, or more without a link. True
// when something changed that the user sees.
bool tg_gui_tick_if_due(tg_session& session, std::int64_t usual, std::int64_t& last);

// The pictures in the sidebar.
void tg_gui_window_fetch_avatar(tg_gui_chat_window& window);
// Before a pass: the open chat's picture lies at a data centre that the program hasn't met yet.
void tg_gui_window_meet_datacentre(tg_gui_chat_window& window);

// The news of other chats: opening the one whose pop-up was clicked, and telling of them.
void tg_gui_window_open_told(tg_gui_chat_window& window);
void tg_gui_window_tell_news(tg_gui_chat_window& window);
// In front of all, with the keyboard.
void tg_gui_window_come_forward(tg_gui_chat_window& window);

// What scripts want of it.
void tg_gui_window_take_lines(tg_gui_chat_window& window);

// Passes of the loop, until the window has an end.
class tg_gui_timer;
class tg_gui_workbench_notices;
void tg_gui_window_run(tg_gui_chat_window& window, tg_gui_timer& timer, tg_gui_workbench_notices& notices);
