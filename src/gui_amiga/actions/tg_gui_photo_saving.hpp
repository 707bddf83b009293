// "Save photo as...": a photo as a file of the user's. It is fetched first where it has to be, while he does something
// else.
#pragma once

#include "tg_gui_chat_window.hpp"

void tg_gui_window_save_photo(tg_gui_chat_window& window, std::uint64_t photo_id);
// A step of each pass.
void tg_gui_window_continue_saving(tg_gui_chat_window& window);
// False when no photo is on its way.
bool tg_gui_window_cancel_saving(tg_gui_chat_window& window);
