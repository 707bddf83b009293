// What the session knows of the open forum's topics.
#pragma once

#include "tg_forum_topics.hpp"
#include "tg_session_news.hpp"

// Named by its first message, as all are. Every forum has it.
inline constexpr std::uint32_t tg_general_topic = 1;

// How many messages of a topic are unread where Telegram doesn't say it: they are counted, and that holds until the
// next message.
struct tg_counted_topic {
    tg_message_place topic;
    std::uint32_t top_message = 0;
    std::uint32_t unread = 0;
};

// The newest message of each topic that has one, as its row shows it.
struct tg_topic_message {
    std::uint32_t topic = 0;
    std::uint32_t id = 0;
    std::uint32_t date = 0;
    bool own = false;
    bool service = false;
    tg_utf8_text<64> sender_name = {};
    tg_utf8_text<128> text = {};
};

using tg_topic_messages = std::array<tg_topic_message, 128>;

struct tg_session_topics {
    tg_forum_topic_list list;
    tg_topic_messages messages;       // in the list's order
    std::uint32_t joined_logged = 0;  // when the user came to the forum, as the debug log knows it
};
