// New messages in any chat, as far as the chat list and a notification need them.
#pragma once

#include "tg_message_record.hpp"
#include "tg_session.hpp"

void tg_note_new_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                         const tg_update_walk& among);
// The short form in which Telegram pushes a plain text. False for any other object.
bool tg_note_short_message(tg_session& session, tg_bytes_in object);

// Something is different in a chat, above all how much is unread, and it didn't say what: it is read again, or the list
// that it stands in.
void tg_note_stale_chat(tg_session& session, const tg_peer& chat);
