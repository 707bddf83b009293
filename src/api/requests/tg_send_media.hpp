// What stands around a medium in every request that sends one.
#pragma once

#include "tg_send_requests.hpp"

// The message that is answered. In a topic every message answers another one, if need be the
// topic's first.
struct tg_input_reply {
    std::uint32_t reply_to = 0;
    std::uint32_t topic = 0;
    std::string_view quote = {};
    // A draft names its topic also when it answers the topic's first message.
    bool is_draft = false;

    explicit operator bool() const { return reply_to != 0 || is_in_topic(); }
    bool is_in_topic() const { return topic > 1; }
};
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_reply& reply);

template <class... values>
tg_mtproto_tl_status tg_write_send_media(tg_mtproto_tl_writer& out, const tg_media_target& target,
                                         const values&... media)
{
    const tg_input_reply reply{.topic = target.topic};
    const bool has_reply{reply};
    const tg_send_entities& entities = target.caption.entities;
    const bool has_entities = !entities.empty();
    return tg_mtproto_tl_write(out, tg_id::messages_sendMedia, tg_tl_flag(0, has_reply) | tg_tl_flag(3, has_entities),
                               target.peer, tg_tl_when(has_reply, reply), media..., target.caption.text,
                               target.random_id, tg_tl_when(has_entities, entities));
}
