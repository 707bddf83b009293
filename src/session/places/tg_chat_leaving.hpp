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

// --- what was left or deleted on another device ---

// What Telegram's list says of a chat. The row is empty where it isn't in there any more, also when Telegram refuses to
// speak of it.
[[nodiscard]] tg_outcome tg_ask_listed(tg_session& session, const tg_input_peer& chat, tg_dialog_row& row);
// Channels of which Telegram said that something has changed.
void tg_look_at_channels(tg_session& session);
// `listed` is all of the main list. Chats that are neither there nor in the archive go, if Telegram had them before.
void tg_forget_gone_chats(tg_session& session, std::span<const tg_peer> listed);
// Those that a console's list still has for its user: first whether they are really gone, which may take a while.
void tg_ask_about_noted_chats(tg_session& session);
void tg_forget_noted_chats(tg_session& session);
