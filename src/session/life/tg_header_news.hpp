// What stands below the open chat's name: who is typing, or when somebody was there.
#pragma once

#include "tg_session.hpp"

// The lines also change as time passes.
void tg_refresh_header(tg_session& session);
// A bot that was never written to waits for its start.
void tg_refresh_bot_start(tg_session& session);
