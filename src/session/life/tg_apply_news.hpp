// Applies what updates have told: the one place where they reach the lists and the window. Between requests, so
// that it may send some itself.
#pragma once

#include "tg_session.hpp"

void tg_gui_session_apply_pushes(tg_session& session);
