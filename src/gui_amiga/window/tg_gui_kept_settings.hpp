// What the settings page changes, in the files from which the next start reads it.
#pragma once

#include "tg_gui_settings.hpp"
#include "tg_session.hpp"

void tg_gui_load_settings(tg_gui_state& state, tg_session& session);
// The file of one setting, which may hold others, too. When it can't be written, the old one stays: false.
[[nodiscard]] bool tg_gui_save_setting(const tg_gui_state& state, tg_gui_setting setting);
