// What the session does by itself, beside the user.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_poll_session(tg_gui_chat_window& window);
// The session is open, or will be as soon as that is possible.
bool tg_gui_goes_on(const tg_session& session);
// The session's tick, when so many milliseconds have passed since the end of the last one, or more without a link.
void tg_gui_tick_if_due(tg_session& session, std::int64_t usual, std::int64_t& last);
