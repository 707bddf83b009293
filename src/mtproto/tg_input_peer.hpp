// Telegram's objects that many requests have in common, as values for `tg_mtproto_tl_write`:
//
//   tg_mtproto_tl_write(out, messages_get_history, chat, ...)
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_mtproto_tl.hpp"

enum class tg_peer_kind : std::uint32_t {
    none = 0,
    user = 0x59511722,
    chat = 0x36c6019a,
    channel = 0xa2a5371e,
    self = 0x7da07ec9  // the account itself
};

// Whom or what a request is about. Users and channels are only let near with their access
// hash; a basic group has none.
struct tg_input_peer {
    tg_peer_kind kind = tg_peer_kind::none;
    std::uint64_t id = 0;
    std::optional<std::uint64_t> access_hash;
};

// For the methods that take only channels, or only users.
struct tg_input_channel {
    std::uint64_t id;
    std::uint64_t access_hash;
};
struct tg_input_user {
    std::uint64_t id;
    std::uint64_t access_hash;
};

inline constexpr std::uint32_t tg_input_user_self = 0xf7c1b13f;
// Stands for no peer to begin at.
inline constexpr std::uint32_t tg_input_peer_empty = 0x7f3b18ea;

// A text without entities.
struct tg_text_with_entities {
    std::string_view text;
};

// `invalid_argument` for no peer, and for a user or channel without its access hash.
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_peer& peer);
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_channel& channel);
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_input_user& user);
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const tg_text_with_entities& text);
