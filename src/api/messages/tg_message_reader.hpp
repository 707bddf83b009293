// From a message as the service sends it to the record that all views show. What the program
// doesn't understand never hides a message: from its text on, reading only stops early.
#pragma once

#include "tg_message_record.hpp"
#include "tg_web_page.hpp"

// `chat` becomes the one that the message belongs to; `preview` that of its link. The reader ends
// somewhere inside of the message.
[[nodiscard]] tg_mtproto_tl_status tg_read_common_message_text(tg_mtproto_tl_reader& in, tg_message_record& message,
                                                               tg_peer& chat, tg_web_page* preview = nullptr);

// Whether the user was mentioned and hasn't looked yet.
bool tg_mtproto_message_mention_unread(const tg_message_record& message);

// --- for the readers of the two kinds of messages ---

struct tg_reply_header;
void tg_set_message_reply(tg_message_record& message, const tg_reply_header& reply);
