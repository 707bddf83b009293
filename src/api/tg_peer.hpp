// Who: a user, a basic group or a channel (supergroups are channels too). What is told about
// somebody is kept under this record, and compared by it.
//
//   tg_mtproto_tl_read(in, flags, tg_tl_if(flags, 8, message.from))
//   tg_mtproto_tl_write(out, tg_id::messages_getHistory, chat, ...)
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "tg_api_ids.hpp"
#include "tg_mtproto_tl.hpp"

// The numbers are those of the service's own objects, and stand in files.
enum class tg_peer_kind : std::uint32_t {
    none = 0,
    user = tg_id::peerUser,
    chat = tg_id::peerChat,
    channel = tg_id::peerChannel,
    self = tg_id::inputPeerSelf  // the account itself, in requests only
};

struct tg_peer {
    tg_peer_kind kind = tg_peer_kind::none;
    std::uint64_t id = 0;

    explicit operator bool() const { return kind != tg_peer_kind::none; }
    bool is_group() const { return kind == tg_peer_kind::chat || kind == tg_peer_kind::channel; }
    bool operator==(const tg_peer&) const = default;
};

// Whom or what a request is about. Users and channels are only let near with their access
// hash; a basic group has none.
struct tg_input_peer : tg_peer {
    std::optional<std::uint64_t> access_hash = {};

    // Whether a request can name it.
    bool is_reachable() const
    {
        return kind == tg_peer_kind::self || kind == tg_peer_kind::chat || (*this && access_hash);
    }
};

// For the methods that take only channels, or only users.
struct tg_input_channel {
    std::uint64_t id;
    std::uint64_t access_hash;

    bool operator==(const tg_input_channel&) const = default;
};
struct tg_input_user {
    std::uint64_t id;
    std::uint64_t access_hash;
    // Without the hash, a message that he has to do with tells who he is.
    tg_input_peer seen_in = {};
    std::uint32_t seen_message = 0;
};

// The peer's id and access hash alone; a hash of 0 when there is none.
constexpr tg_input_channel tg_channel_of(const tg_input_peer& peer)
{
    return {peer.id, peer.access_hash.value_or(0)};
}

// Where the next page of a list begins; no peer stands for its start.
struct tg_offset_peer {
    const tg_input_peer& peer;
};

// Ids of messages in one request: at least one, and none is 0.
struct tg_message_ids {
    std::span<const std::uint32_t> ids = {};
};

// A text without entities.
struct tg_text_with_entities {
    std::string_view text = {};
};

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_peer& peer);

// `invalid_argument` for no peer, and for a user or channel without its access hash.
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_peer& peer);
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_channel& channel);
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_user& user);
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_offset_peer& offset);
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_message_ids& messages);
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_text_with_entities& text);
