// Chats that the user has pinned to the top of the list, in his order.
#pragma once

#include "tg_session.hpp"

[[nodiscard]] tg_outcome tg_gui_session_fetch_pins(tg_session& session);
// `refused` with "PINNED" in the reason when there are too many.
[[nodiscard]] tg_outcome tg_gui_session_set_pinned(tg_session& session, const tg_peer& chat, bool is_pinned);

// --- a new order, while the user drags a chat ---

// Puts a pinned chat into another one's place: here at first. False when one of them isn't pinned.
bool tg_gui_session_move_pin(tg_session& session, const tg_peer& chat, const tg_peer& to);
// Tells Telegram. What it doesn't take is as it was before.
[[nodiscard]] tg_outcome tg_gui_session_send_pins(tg_session& session);
