// New messages in any chat, and what it takes to tell of them: the chat's row, its number and whether it's muted. Each
// step is true when something changed that the user sees.
#pragma once

#include "tg_session.hpp"

// The top of the chat list, where something may have come that nobody told of.
bool tg_reread_chats(tg_session& session);
bool tg_tell_new_messages(tg_session& session);
// Chats that wrote and weren't in the list join it, and are told of then.
bool tg_gui_session_apply_new_chats(tg_session& session);
