// Messages that tell what happened in a chat: somebody joined, a call ended, the title changed.
#pragma once

#include "tg_message_record.hpp"

// Bits of `action_value` when a topic was edited.
enum tg_topic_edit : std::uint32_t {
    tg_topic_was_closed = 1,
    tg_topic_was_reopened = 2,
    tg_topic_was_hidden = 4,
    tg_topic_was_shown = 8,
};

// From behind the constructor. `chat` is the one that the message belongs to. The reactions are only
// read behind the commoner actions; `reactions_read` says whether they were.
[[nodiscard]] tg_mtproto_tl_status tg_read_service_message(tg_mtproto_tl_reader& in, tg_message_record& message,
                                                           tg_peer& chat);

// Who takes part, in UTF-8. An empty name is that of somebody unknown.
struct tg_service_names {
    std::string_view actor;   // the message's sender
    bool is_you = false;      // the sender is the user
    std::string_view target;  // the first user whom the action names
};
// What happened, in a line of UTF-8 in the user's language.
tg_utf8_text<256> tg_mtproto_service_text(const tg_message_record& message, const tg_service_names& names);

// "12:05", or with hours "1:02:05".
tg_plain_text<12> tg_service_duration(std::uint32_t seconds);
