#include "tg_peer.hpp"

#include <algorithm>

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_peer& peer)
{
    std::uint32_t constructor = 0;
    std::uint64_t id = 0;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read(in, constructor, id);
    if (status != tg_mtproto_tl_status::ok)
        return status;
    const auto kind = static_cast<tg_peer_kind>(constructor);
    if (kind != tg_peer_kind::user && kind != tg_peer_kind::chat && kind != tg_peer_kind::channel)
        return tg_mtproto_tl_status::invalid_data;
    peer = {kind, id};
    return status;
}

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_peer& peer)
{
    switch (peer.kind) {
        case tg_peer_kind::self:
            return tg_mtproto_tl_write(out, tg_id::inputPeerSelf);
        case tg_peer_kind::chat:
            return tg_mtproto_tl_write(out, tg_id::inputPeerChat, peer.id);
        case tg_peer_kind::user:
            if (peer.access_hash)
                return tg_mtproto_tl_write(out, tg_id::inputPeerUser, peer.id, *peer.access_hash);
            break;
        case tg_peer_kind::channel:
            if (peer.access_hash)
                return tg_mtproto_tl_write(out, tg_id::inputPeerChannel, peer.id, *peer.access_hash);
            break;
        case tg_peer_kind::none:
            break;
    }
    return tg_mtproto_tl_status::invalid_argument;
}

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_channel& channel)
{
    return tg_mtproto_tl_write(out, tg_id::inputChannel, channel.id, channel.access_hash);
}

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_user& user)
{
    if (user.seen_message != 0)
        return tg_mtproto_tl_write(out, tg_id::inputUserFromMessage, user.seen_in, user.seen_message, user.id);
    return tg_mtproto_tl_write(out, tg_id::inputUser, user.id, user.access_hash);
}

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_offset_peer& offset)
{
    return offset.peer ? tg_tl_put(out, offset.peer) : tg_mtproto_tl_write(out, tg_id::inputPeerEmpty);
}

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_message_ids& messages)
{
    const auto is_no_id = [](std::uint32_t id) { return static_cast<std::int32_t>(id) <= 0; };
    if (messages.ids.empty() || std::ranges::any_of(messages.ids, is_no_id))
        return tg_mtproto_tl_status::invalid_argument;
    return tg_tl_put(out, tg_tl_list<std::uint32_t>{messages.ids});
}

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_text_with_entities& text)
{
    return tg_mtproto_tl_write(out, tg_id::textWithEntities, text.text, tg_tl_list<std::uint32_t>{});
}
