// What stands below the open chat's name: who is typing, or when somebody was there.
#pragma once

#include "tg_session.hpp"

// True when one of the lines changed. They also change as time passes.
bool tg_refresh_header(tg_session& session);
// A bot that was never written to waits for its start. True when that changed.
bool tg_refresh_bot_start(tg_session& session);
