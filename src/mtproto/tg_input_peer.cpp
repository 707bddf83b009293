/*
 * Writes the peers, channels, users and plain texts that requests share, each as its constructor
 * followed by its fields. The overloads of tg_tl_put let tg_mtproto_tl_write take these values
 * like numbers.
 */
#include "tg_input_peer.hpp"

namespace {

// Apart from the one for self, these differ from the values of tg_peer_kind, so a kind can't be
// written in place of its constructor.
constexpr std::uint32_t input_peer_self = 0x7da07ec9;
constexpr std::uint32_t input_peer_user = 0xdde8a54c;
constexpr std::uint32_t input_peer_chat = 0x35a95cb9;
constexpr std::uint32_t input_peer_channel = 0x27bcbbfc;
constexpr std::uint32_t input_channel = 0xf35aec28;
constexpr std::uint32_t input_user = 0xf21158c6;
constexpr std::uint32_t text_with_entities = 0x751f3146;

}  // namespace

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_peer& peer)
{
    switch (peer.kind) {
        case tg_peer_kind::self:
            return tg_mtproto_tl_write(out, input_peer_self);
        case tg_peer_kind::chat:
            return tg_mtproto_tl_write(out, input_peer_chat, peer.id);
        case tg_peer_kind::user:
            // What counts is whether a hash is there, not its value: a hash of 0 is written too.
            // Without one, the switch is left before anything is written, and the caller gets
            // invalid_argument.
            if (peer.access_hash)
                return tg_mtproto_tl_write(out, input_peer_user, peer.id, *peer.access_hash);
            break;
        case tg_peer_kind::channel:
            if (peer.access_hash)
                return tg_mtproto_tl_write(out, input_peer_channel, peer.id, *peer.access_hash);
            break;
        case tg_peer_kind::none:
            break;
    }
    return tg_mtproto_tl_status::invalid_argument;
}

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_channel& channel)
{
    return tg_mtproto_tl_write(out, input_channel, channel.id, channel.access_hash);
}

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_user& user)
{
    return tg_mtproto_tl_write(out, input_user, user.id, user.access_hash);
}

tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_text_with_entities& text)
{
    // The empty list has to follow the text, because the object has a field for entities even when
    // there are none.
    return tg_mtproto_tl_write(out, text_with_entities, text.text, tg_tl_list<std::uint32_t>{});
}
