// New messages in any chat, as far as a notification needs them.
#pragma once

#include "tg_message_record.hpp"
#include "tg_session.hpp"

// The answer tells who `users` are, where it has them.
void tg_note_new_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                         const tg_mtproto_rpc_result& users);
// The short form in which Telegram pushes a plain text. False for any other object.
bool tg_note_short_message(tg_session& session, tg_bytes_in object);
