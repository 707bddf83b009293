// New messages in any chat, and what it takes to tell of them: the chat's row, its number and whether it's muted.
#pragma once

#include "tg_session.hpp"

void tg_tell_new_messages(tg_session& session);
void tg_tell_service_notices(tg_session& session);
// Chats that wrote and weren't in the list join it, and are told of then.
void tg_gui_session_apply_new_chats(tg_session& session);
