// What the account missed while nobody listened.
#pragma once

#include "tg_session.hpp"

// Notes it as if it had been pushed. Channels only say that there is something, and somebody who was away for long
// hears no more than that.
tg_outcome tg_gui_session_catch_up(tg_session& session);
