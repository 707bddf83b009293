// The program as an icon on the Workbench, between two openings of its window.
#pragma once

#include "tg_gui_program.hpp"

// Until the user wants the window back; false when the program is to end instead, also when there can be no
// icon. Files on their way go on.
[[nodiscard]] bool tg_gui_window_iconify_wait(tg_gui_state& state, tg_session& session,
                                              tg_gui_transfer_notes& transfer);
