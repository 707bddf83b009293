// The topics of a forum.
#pragma once

#include <array>
#include <span>

#include "tg_api_objects.hpp"

struct tg_forum_topic {
    std::uint32_t id = 0;  // of the message that began it; 1 is the General topic
    std::uint32_t date = 0;
    std::uint32_t icon_colour = 0;  // red, green and blue
    std::uint32_t top_message = 0;  // the newest one
    std::uint32_t read_inbox_max_id = 0;
    std::uint32_t unread = 0;
    std::uint32_t unread_mentions = 0;
    bool pinned = false;
    bool closed = false;
    bool hidden = false;
    bool my = false;  // the user created it
    tg_utf8_text<385> title;
};

struct tg_forum_topic_list {
    std::array<tg_forum_topic, 128> topic_list{};
    std::uint32_t count = 0;
    std::uint32_t total = 0;  // in the forum
    bool truncated = false;   // more came than there is room for
    // Where the answer's messages begin in its body, with the vector that holds them; 0 when it has
    // none. From there on it reads like messages.messages.
    std::uint32_t messages_offset = 0;

    std::span<tg_forum_topic> topics() { return std::span(topic_list).first(count); }
    std::span<const tg_forum_topic> topics() const { return std::span(topic_list).first(count); }
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_forum_topics(const tg_mtproto_rpc_result& answer,
                                                                 tg_forum_topic_list& list);

// Whether a topic that the service tells nothing about is unread as a whole: it was begun while the
// user was in the forum, since `joined`, and never opened.
bool tg_mtproto_topic_all_unread(const tg_forum_topic& topic, std::uint32_t joined, bool has_left);
