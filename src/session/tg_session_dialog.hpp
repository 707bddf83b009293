// What Telegram's chat list says of one chat: how far the others have read, what is unread, how it is muted.
#pragma once

#include "tg_dialogs.hpp"
#include "tg_session.hpp"

// The chat's newest message and its notification settings are kept by the way. A chat that isn't in the list leaves
// the row empty.
[[nodiscard]] tg_outcome tg_gui_session_ask_dialog(tg_session& session, const tg_input_peer& chat, tg_dialog_row& row);
