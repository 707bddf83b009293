// Pieces of a message that stand in objects of their own, as the service sends them.
#pragma once

#include "tg_api_objects.hpp"
#include "tg_entities.hpp"
#include "tg_peer.hpp"

// Where a forwarded message comes from: a peer, or the name of somebody who hides the account.
struct tg_forward_header {
    tg_peer from;
    tg_utf8_text<40> name;
};
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_forward_header& forward);

// What a message answers. In a forum every message answers its topic's first one.
struct tg_reply_header {
    std::uint32_t message_id = 0;
    std::uint32_t topic_id = 0;
    std::uint32_t thread_id = 0;  // the first message of the comments that it is among
    tg_utf8_text<96> quote;
    // Of another chat, and who wrote it there.
    bool is_elsewhere = false;
    tg_forward_header source;
};
// An answer to a story leaves all of it empty.
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_reply_header& reply);

struct tg_replies {
    bool are_comments = false;  // to a channel's post
    std::int32_t count = -1;
};
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_replies& replies);

// What the user has begun to write in a chat, on any device.
struct tg_draft_update {
    tg_peer peer;
    std::uint32_t topic_id = 0;
    std::uint32_t reply_to_id = 0;
    std::uint32_t date = 0;  // 0 for a draft with a medium
    // A part of the answer; empty for a draft that was deleted.
    std::string_view words;
    tg_message_entities entities;
};
// From behind the update's constructor.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_read_update_draft(tg_mtproto_tl_reader& in, tg_draft_update& draft);
