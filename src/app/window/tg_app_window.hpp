// The ways into the chat window. Each runs until the user quits, and gives the exit status.
#pragma once

#include "tg_session.hpp"

// Chats and messages to look at, without an account.
int tg_app_gui_test();

struct tg_app_live_start {
    tg_session_files files;
    bool with_debug_log = false;
    bool iconified = false;
};
// The account's chats.
int tg_app_gui_live(const tg_app_live_start& start);

// The chats of the cached list, which can't be opened; `refreshed` asks Telegram for them first.
int tg_app_gui_chats(const tg_session_files& files, bool refreshed);
// Opens a session without a window, and closes it after a while.
int tg_app_gui_session_tick(const tg_session_files& files);
