// Files and photos on their way to the open chat: one by one, or several as albums.
#pragma once

#include "tg_gui_chat_window.hpp"
#include "tg_transfers.hpp"

// The user is asked which ones.
void tg_gui_window_send_files(tg_gui_chat_window& window);
void tg_gui_window_send_photos(tg_gui_chat_window& window);
// That were dropped together. `count` is more than there are paths when some had no room.
void tg_gui_window_send_dropped(tg_gui_chat_window& window, std::vector<tg_gui_path> paths, std::size_t count);

// One has ended, and others may wait for that.
void tg_gui_upload_finished(tg_gui_program& program, const tg_ended_transfer& end);
// What was written below files that didn't go out is a draft again, in its chat.
void tg_gui_give_back_caption(tg_gui_program& program);
