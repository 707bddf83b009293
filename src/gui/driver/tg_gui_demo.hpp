// A window to look at without an account: a few chats, and an open one with a message of each kind.
#pragma once

#include "tg_gui_state.hpp"

void tg_gui_demo_state(tg_gui_state& state);
