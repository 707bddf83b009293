// One opening of the chat window, until it closes again.
#pragma once

#include "tg_gui_chat_window.hpp"

// Gives what comes next: `quit`, `park` or `reopen`. A window that can't open is parked, so that the user
// can try again.
tg_gui_window_end tg_gui_run_window_once(tg_gui_state& state, tg_gui_window_session& session);
