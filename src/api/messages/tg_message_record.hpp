// One message as all views show it. It points nowhere: it outlives the answer that it was read
// from.
#pragma once

#include <cstdint>

#include "tg_message_extras.hpp"
#include "tg_peer.hpp"
#include "tg_reactions.hpp"
#include "tg_text.hpp"

// Bits of `tg_message_record::flags`, as the service sends them.
enum tg_message_flag : unsigned {
    tg_message_is_outgoing = 1,
    tg_message_is_mentioned = 4,
    tg_message_media_unread = 5,
    tg_message_is_post = 14,
    tg_message_has_edit_date = 15,
    tg_message_is_pinned = 24,
    tg_message_hides_edit = 21,
};

struct tg_message_record {
    std::uint32_t id = 0;
    std::uint32_t date = 0;  // seconds since 1970, UTC
    std::uint32_t flags = 0;
    tg_peer from;
    bool outgoing = false;
    bool has_text = false;  // also for every service message
    // UTF-8 with the markers of tg_markers.hpp, a line for the media and the labels of a
    // keyboard.
    tg_utf8_text<8192> text;
    std::size_t words = 0;  // how long it was as its author wrote it

    bool is_reply = false;
    std::uint32_t reply_to_id = 0;
    tg_utf8_text<96> reply_quote;
    bool quotes_elsewhere = false;  // a message of another chat, and whose
    tg_peer quoted;
    tg_utf8_text<40> quoted_name;
    std::uint32_t topic_id = 0;   // of a forum
    std::uint32_t thread_id = 0;  // or of comments: the first message there

    tg_message_extras extras;
    tg_document_ref document;
    tg_photo_ref photo;  // or the document's, or the link preview's

    // Of a service message; `action` is its constructor.
    std::uint32_t action = 0;
    std::uint64_t action_user = 0;
    std::uint32_t action_user_count = 0;
    std::uint32_t action_value = 0;
    std::uint32_t action_flags = 0;
    std::uint32_t action_reason = 0;

    tg_message_reactions reactions;
    bool reactions_read = false;  // whether they are all that there are

    bool forwarded = false;
    tg_peer forward_from;
    tg_utf8_text<40> forward_name;  // of somebody who hides the account
    bool edited = false;
};
