// One opening of the chat window, until it closes again.
#pragma once

#include "tg_gui_chat_window.hpp"

// Gives what comes next: `quit`, `park`, `reopen` or `fail`.
tg_gui_window_end tg_gui_run_window_once(tg_gui_state& state, tg_session& session, tg_gui_photo_disk_cache& photo_files,
                                         tg_gui_transfer_notes& transfer);

// What the next opening shows first, if the chat is known.
void tg_gui_window_show_first(const tg_gui_told_place& place);
