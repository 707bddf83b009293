// The chat window from its first opening until the user quits. In between it may close and open any number
// of times: as an icon on the Workbench, on another screen, or because the Workbench had to go.
#pragma once

#include <string_view>

#include "tg_session.hpp"

// With the chats of a session, which may be closed: the demonstration window has no other. False when it can't
// open, and there is no icon either from which the user could try again.
[[nodiscard]] bool tg_gui_run_window(tg_gui_state& state, tg_session& session);

// --- before the first opening ---

// Runs once, after the window has painted itself, and may take long.
using tg_gui_startup_task = void (*)(tg_gui_state& state, tg_session& session);
void tg_gui_window_set_startup(tg_gui_startup_task task);
// Runs in the place of the session's ticks as long as it is closed, also behind an icon, until it has opened it. The
// user may be doing something else, so it's short.
void tg_gui_window_set_reconnect(tg_gui_startup_task task);
// For the task: how far it is. At any other time nothing happens.
void tg_gui_window_startup_status(std::string_view text);
// For both tasks: whether the user has clicked or pressed a key for what stands in the window, and nobody has taken it
// yet.
bool tg_gui_window_has_orders();
// Starts as an icon, unless there is a login to go through.
void tg_gui_window_start_iconified(bool wanted);
