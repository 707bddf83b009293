// From a message as the service sends it to the record that all views show. What the program
// doesn't understand never hides a message: from its text on, reading only stops early.
#pragma once

#include "tg_bot_keyboard.hpp"
#include "tg_entities.hpp"
#include "tg_message_record.hpp"
#include "tg_polls.hpp"
#include "tg_web_page.hpp"

// What only some need of a message, and the record that all views show doesn't have.
struct tg_message_details {
    tg_web_page preview;                    // of its link
    tg_poll_entry poll;                     // with the id 0 when it has none
    tg_bot_keyboard keyboard;               // with its id when it has one
    std::vector<tg_mention_name> mentions;  // the first twenty
    // What its author wrote, for whoever changes it. They are parts of the answer.
    std::string_view words;
    tg_message_entities entities;
};

// `chat` becomes the one that the message belongs to. The reader ends somewhere inside of the message.
[[nodiscard]] tg_mtproto_tl_status tg_read_common_message_text(tg_mtproto_tl_reader& in, tg_message_record& message,
                                                               tg_peer& chat, tg_message_details* details = nullptr);

// Whether the user was mentioned and hasn't looked yet.
bool tg_mtproto_message_mention_unread(const tg_message_record& message);

// --- for the readers of the two kinds of messages ---

struct tg_reply_header;
void tg_set_message_reply(tg_message_record& message, const tg_reply_header& reply);
