// A basic group or a channel as an answer tells of one. Supergroups are channels too.
#pragma once

#include "tg_peer.hpp"
#include "tg_user.hpp"

// Bits of `tg_chat_record::flags`, as the service sends them.
enum tg_chat_flag : unsigned {
    tg_chat_is_own = 0,  // the user made it
    tg_chat_was_left = 2,
    tg_group_has_moved = 5,  // a basic group that became a supergroup
    // The others are those of channels only.
    tg_chat_is_broadcast = 5,
    tg_chat_is_min = 12,    // told beside other things; see `tg_user_is_min`
    tg_chat_has_link = 20,  // of a group: it has the comments on a channel
    tg_chat_is_slow = 22,   // each of its people may write only now and then
    tg_chat_join_to_write = 28,
    tg_chat_is_forum = 30,
};

// What the user may do among others.
struct tg_chat_rights {
    // As the service counts what it forbids.
    enum ban : unsigned { writing = 1, media = 2, photos = 19, files = 24 };

    std::uint32_t bans = 0;
    bool is_broadcast = false;
    bool is_admin = false;
    bool is_slowed = false;  // see `tg_mtproto_slow_mode_end`
    // Also what he hasn't written: in a channel, nobody's name stands over a post.
    bool can_edit = false;
    bool can_delete = false;

    bool forbids(ban what) const { return tg_tl_has(bans, what); }
};

struct tg_chat_record {
    std::uint32_t constructor = 0;
    std::uint32_t flags = 0;
    std::uint32_t flags2 = 0;
    tg_peer peer;
    std::optional<std::uint64_t> access_hash;
    tg_utf8_text<128> title;
    tg_utf8_text<96> username;
    tg_profile_photo photo;
    std::uint32_t date = 0;      // since when the user is in the channel
    std::uint64_t moved_to = 0;  // the supergroup that the basic group became
    std::uint32_t admin_rights = 0;
    std::uint32_t bans = 0;  // the user's own, and everybody's

    bool is(tg_chat_flag flag) const { return tg_tl_has(flags, flag); }
    // Not of a `min` one.
    tg_chat_rights rights() const;
    // Whoever left or was removed is only told the title.
    bool is_closed() const { return constructor != tg_id::chat && constructor != tg_id::channel; }
    // Nothing new comes from there. A public channel can be read by everybody.
    bool has_ended() const
    {
        return is_closed() || (peer.kind == tg_peer_kind::chat && (is(tg_chat_was_left) || is(tg_group_has_moved)));
    }
};

// Up to the usernames. Without its picture, a chat still counts.
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_chat_record& chat);

// The channel with an id among those that an answer tells of. False when there is none.
[[nodiscard]] bool tg_mtproto_find_channel(const tg_mtproto_rpc_result& answer, std::uint64_t id, tg_chat_record& chat);

// What an answer calls whoever wrote a message: a person or a channel. Empty for a stranger.
tg_utf8_text<192> tg_told_name(const tg_mtproto_rpc_result& answer, const tg_peer& writer);

// From an answer about one channel: when the user may write there again, in slow mode; 0 when he may at once.
std::uint32_t tg_mtproto_slow_mode_end(const tg_mtproto_rpc_result& answer);
