// Chats that the user doesn't want to see any more: hidden ones, which stay as they are at Telegram, and those that he
// leaves.
#pragma once

#include "tg_session.hpp"

// False when it couldn't be noted.
bool tg_gui_session_remove_chat(tg_session& session, const tg_peer& chat);
// Shows the chat again where it lives, in the list or in the archive.
void tg_gui_session_unhide_chat(tg_session& session, const tg_peer& chat);

// Leaves a group or a channel, and deletes a private chat's history: `for_both`, or here alone.
[[nodiscard]] tg_outcome tg_gui_session_leave_chat(tg_session& session, const tg_peer& chat, bool for_both);
