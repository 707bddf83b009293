// The chats and people that the program knows by name, with what it takes to write to them. Commands
// call them by their place in the list.
#pragma once

#include <array>
#include <span>

#include "tg_chat.hpp"
#include "tg_notify.hpp"

// As the stored list and the commands know them.
enum class tg_chat_kind : std::uint32_t { unknown = 0, contact = 1, person = 2, channel = 3, group = 4 };

struct tg_peer_cache_entry {
    tg_peer peer;
    std::optional<std::uint64_t> access_hash;
    // A hash that came beside other things only serves to fetch pictures.
    bool hash_is_min = false;
    std::uint32_t top_message = 0;
    std::uint32_t unread = 0;
    bool self = false;
    bool bot = false;
    bool listed = false;  // by the answer itself, and not only told of beside it
    tg_chat_kind kind = tg_chat_kind::unknown;
    std::uint32_t folder = 0;  // 1 is the archive
    // Both without tabs and line ends.
    tg_utf8_text<128> title;
    tg_utf8_text<96> username;
    tg_profile_photo photo;
    // What answers tell beside it, and the stored list doesn't have.
    std::optional<tg_notify_settings> notify;
    std::optional<bool> is_forum;
    bool has_ended = false;      // for the user, see `tg_chat_record`; or the person's account was deleted
    std::uint64_t moved_to = 0;  // a channel's id
    std::optional<tg_chat_rights> rights;

    // Takes over what an answer tells of the peer, who stays the same.
    void learn(const tg_user_record& user);
    void learn(const tg_chat_record& chat);
    // For a request, where a hash that came beside other things is as good as none.
    tg_input_peer input_peer() const;
    // Whether it is a chat that the user can go to. Saved Messages have a place of their own.
    bool can_be_opened() const { return !self && input_peer().is_reachable(); }
    // What to call it: the title, else the username.
    std::string_view label() const { return title.empty() ? username.view() : title.view(); }
};

// Some 60 KB, for the module that owns it.
struct tg_peer_cache {
    std::array<tg_peer_cache_entry, 128> entry_list{};
    std::uint32_t count = 0;
    std::uint32_t total_dialogs = 0;  // at the service
    std::uint32_t users = 0;
    std::uint32_t chats = 0;
    bool full = false;     // somebody was left out
    bool add_new = false;  // whether whoever an answer tells of is taken in, or only completed

    std::span<tg_peer_cache_entry> entries() { return std::span(entry_list).first(count); }
    std::span<const tg_peer_cache_entry> entries() const { return std::span(entry_list).first(count); }
    const tg_peer_cache_entry* find(const tg_peer& peer) const;
    tg_peer_cache_entry* find(const tg_peer& peer);
    void clear();
    // Counts the users and the chats among the entries.
    void recount();
};

// The entry of this peer, new or not; null when there is no room.
tg_peer_cache_entry* tg_peer_cache_add(tg_peer_cache& cache, const tg_peer& peer);
// A place, as far as there is room, for somebody of whom an answer is still to tell.
void tg_peer_cache_expect(tg_peer_cache& cache, const tg_peer& peer);
// What an answer tells of somebody beside its own list. Both are false when the peer isn't listed
// and isn't to be added.
bool tg_peer_cache_apply_user(tg_peer_cache& cache, const tg_user_record& user);
bool tg_peer_cache_apply_chat(tg_peer_cache& cache, const tg_chat_record& chat);

// All users or all chats that an answer tells of. Gives how many users were applied.
std::uint32_t tg_peer_cache_scan_users(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache);
void tg_peer_cache_scan_chats(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache);

// "user", "chat", "channel", as the stored list has them; "unknown" for no peer.
const char* tg_mtproto_peer_constructor_name(tg_peer_kind kind);
tg_peer_kind tg_mtproto_peer_constructor_from_name(std::string_view name);

// --- channels that are forums ---

// The last ones that were told of.
struct tg_known_forums {
    std::array<std::uint64_t, 48> ids{};
    std::size_t count = 0;
};
void tg_mtproto_channel_note_forum(tg_known_forums& forums, std::uint64_t channel_id, bool is_forum);
bool tg_mtproto_channel_is_forum(const tg_known_forums& forums, std::uint64_t channel_id);
