// What Telegram's chat list says of one chat: how far the others have read, what is unread, how it is muted.
#pragma once

#include "tg_dialogs.hpp"
#include "tg_session.hpp"

// Takes in the chat's newest message, and how much is unread up to there. A message that nobody has told the user yet
// is news. Where more is known by now than when Telegram answered, it's asked about the chat once more.
void tg_take_unread(tg_session& session, const tg_peer& chat, std::uint32_t newest, std::uint32_t unread);

// All that it says is kept by the way. A chat that isn't in the list leaves the row empty.
[[nodiscard]] tg_outcome tg_gui_session_ask_dialog(tg_session& session, const tg_input_peer& chat, tg_dialog_row& row);
