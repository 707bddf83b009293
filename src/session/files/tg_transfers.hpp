// Files on their way, in either direction: one at a time, in short steps.
#pragma once

#include "tg_session.hpp"

bool tg_gui_session_transfer_busy(const tg_session& session);
void tg_gui_session_transfer_step(tg_session& session);
// The next step is the last one then.
void tg_gui_session_transfer_cancel(tg_session& session);
// At once, and nothing stays of it.
void tg_gui_session_transfer_end(tg_session& session);
