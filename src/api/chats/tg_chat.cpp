#include "tg_chat.hpp"

using status = tg_mtproto_tl_status;

namespace {

// What a chat begins with, up to its names.
status take_names(tg_mtproto_tl_reader& in, tg_chat_record& chat)
{
    const std::uint32_t& flags = chat.flags;
    switch (chat.constructor) {
        case tg_id::chat:
            chat.peer.kind = tg_peer_kind::chat;
            return tg_mtproto_tl_read(in, chat.flags, chat.peer.id, chat.title);
        case tg_id::chatEmpty:
            chat.peer.kind = tg_peer_kind::chat;
            return tg_mtproto_tl_read(in, chat.peer.id);
        case tg_id::chatForbidden:
            chat.peer.kind = tg_peer_kind::chat;
            return tg_mtproto_tl_read(in, chat.peer.id, chat.title);
        case tg_id::channel:
            chat.peer.kind = tg_peer_kind::channel;
            return tg_mtproto_tl_read(in, chat.flags, tg_tl_skip<std::uint32_t>(), chat.peer.id,
                                      tg_tl_if(flags, 13, chat.access_hash), chat.title,
                                      tg_tl_if(flags, 6, chat.username));
        case tg_id::channelForbidden:
            chat.peer.kind = tg_peer_kind::channel;
            return tg_mtproto_tl_read(in, chat.flags, chat.peer.id, chat.access_hash, chat.title);
        default:
            return status::invalid_data;
    }
}

void take_new_group(tg_mtproto_tl_reader& in, tg_chat_record& chat)
{
    constexpr unsigned has_new_group = 6;
    const tg_tl_skip<std::uint32_t> unwanted;
    if (!tg_tl_has(chat.flags, has_new_group) ||
        tg_mtproto_tl_read(in, unwanted, unwanted, unwanted, tg_tl_is{tg_id::inputChannel}, chat.moved_to) !=
            status::ok)
        chat.moved_to = 0;
}

}  // namespace

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_chat_record& chat)
{
    chat = {};
    status read = tg_mtproto_tl_read(in, chat.constructor);
    if (read == status::ok)
        read = take_names(in, chat);
    if (read != status::ok || chat.is_closed())
        return read;
    if (tg_mtproto_tl_read(in, chat.photo) != status::ok)
        chat.photo = {};
    else if (chat.constructor == tg_id::channel)
        (void)tg_mtproto_tl_read(in, chat.date);
    else
        take_new_group(in, chat);
    return read;
}

bool tg_mtproto_find_channel(const tg_mtproto_rpc_result& answer, std::uint64_t id, tg_chat_record& chat)
{
    tg_api_visitor channels(answer, {tg_id::channel});
    for (tg_api_found found; channels.next(found);)
        if (tg_mtproto_tl_read(found.in, chat) == status::ok && chat.peer.id == id)
            return true;
    return false;
}
