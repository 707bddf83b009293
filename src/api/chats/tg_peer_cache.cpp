#include "tg_peer_cache.hpp"

#include <algorithm>

#include "tg_avatar_store.hpp"

namespace {

using status = tg_mtproto_tl_status;

// The last ones that were told of.
struct {
    std::array<std::uint64_t, 48> ids{};
    std::size_t count = 0;
} forums;

template <class text>
void set_line(text& line, std::string_view content)
{
    line = content;
    line.replace_if(tg_is_tab_or_line_end, ' ');
}

// The entry that an answer's words about somebody go to, if any.
tg_peer_cache_entry* entry_for(tg_peer_cache& cache, const tg_peer& peer)
{
    if (tg_peer_cache_entry* const known = cache.find(peer))
        return known->listed || cache.add_new ? known : nullptr;
    tg_peer_cache_entry* const added = cache.add_new ? tg_peer_cache_add(cache, peer) : nullptr;
    if (added != nullptr)
        added->listed = true;
    return added;
}

void set_hash(tg_peer_cache_entry& entry, const std::optional<std::uint64_t>& hash, bool is_min)
{
    if (is_min && entry.access_hash && !entry.hash_is_min)
        return;
    entry.access_hash = hash;
    entry.hash_is_min = is_min && hash;
}

void set_photo(tg_peer_cache_entry& entry, const tg_profile_photo& photo)
{
    if (photo.id == 0)
        return;
    entry.photo.id = photo.id;
    entry.photo.dc = photo.dc;
    if (photo.stripped.empty())
        return;
    entry.photo.stripped = photo.stripped;
    tg_avatar_store_put(entry.peer.id, photo);
}

struct chat_record {
    std::uint32_t flags = 0;
    tg_peer peer;
    std::optional<std::uint64_t> access_hash;
    tg_utf8_text<128> title;
    tg_utf8_text<96> username;
    tg_profile_photo photo;
    bool is_min = false;
    tg_chat_kind kind = tg_chat_kind::unknown;
};

status take_channel(tg_mtproto_tl_reader& in, chat_record& chat)
{
    constexpr unsigned is_broadcast = 5;
    constexpr unsigned is_min = 12;
    constexpr unsigned is_forum = 30;
    const std::uint32_t& flags = chat.flags;
    const status read =
        tg_mtproto_tl_read(in, chat.flags, tg_tl_skip<std::uint32_t>(), chat.peer.id,
                           tg_tl_if(flags, 13, chat.access_hash), chat.title, tg_tl_if(flags, 6, chat.username));
    if (read != status::ok)
        return read;
    chat.is_min = tg_tl_has(flags, is_min);
    if (!chat.is_min)
        chat.kind = tg_tl_has(flags, is_broadcast) ? tg_chat_kind::channel : tg_chat_kind::group;
    if (!chat.is_min || tg_tl_has(flags, is_forum))
        tg_mtproto_channel_note_forum(chat.peer.id, tg_tl_has(flags, is_forum));
    return read;
}

}  // namespace

tg_input_peer tg_peer_cache_entry::input_peer() const
{
    if (self)
        return {{tg_peer_kind::self}, {}};
    return {peer, hash_is_min ? std::nullopt : access_hash};
}

const tg_peer_cache_entry* tg_peer_cache::find(const tg_peer& peer) const
{
    const std::span known = entries();
    const auto found = std::ranges::find(known, peer, &tg_peer_cache_entry::peer);
    return found != known.end() ? &*found : nullptr;
}

tg_peer_cache_entry* tg_peer_cache::find(const tg_peer& peer)
{
    return const_cast<tg_peer_cache_entry*>(std::as_const(*this).find(peer));
}

void tg_peer_cache::clear()
{
    count = total_dialogs = users = chats = 0;
    full = add_new = false;
}

tg_peer_cache_entry* tg_peer_cache_add(tg_peer_cache& cache, const tg_peer& peer)
{
    if (tg_peer_cache_entry* const known = cache.find(peer))
        return known;
    if (cache.count == cache.entry_list.size()) {
        cache.full = true;
        return nullptr;
    }
    tg_peer_cache_entry& added = cache.entry_list[cache.count++];
    added = {};
    added.peer = peer;
    return &added;
}

bool tg_peer_cache_apply_user(tg_peer_cache& cache, const tg_user_record& user)
{
    tg_peer_cache_entry* const entry = entry_for(cache, {tg_peer_kind::user, user.id});
    if (entry == nullptr)
        return false;
    const bool is_min = user.is(tg_user_is_min);
    set_hash(*entry, user.access_hash, is_min);
    entry->self = user.is(tg_user_is_self);
    entry->bot = user.is(tg_user_is_bot);
    if (!is_min)
        entry->kind = user.is(tg_user_is_contact) ? tg_chat_kind::contact : tg_chat_kind::person;
    set_line(entry->title, tg_user_name(user));
    set_line(entry->username, user.username);
    set_photo(*entry, user.photo);
    return true;
}

bool tg_read_chat_leading_from_reader(tg_mtproto_tl_reader& in, tg_peer_cache& cache)
{
    std::uint32_t constructor = 0;
    chat_record chat;
    status read = tg_mtproto_tl_read(in, constructor);
    if (read == status::ok && constructor == tg_id::chat) {
        chat.peer.kind = tg_peer_kind::chat;
        read = tg_mtproto_tl_read(in, chat.flags, chat.peer.id, chat.title);
    } else if (read == status::ok && constructor == tg_id::channel) {
        chat.peer.kind = tg_peer_kind::channel;
        read = take_channel(in, chat);
    }
    tg_peer_cache_entry* const entry = read == status::ok && chat.peer ? entry_for(cache, chat.peer) : nullptr;
    if (entry == nullptr)
        return false;
    set_hash(*entry, chat.access_hash, chat.is_min);
    set_line(entry->title, chat.title);
    set_line(entry->username, chat.username);
    if (chat.kind != tg_chat_kind::unknown)
        entry->kind = chat.kind;
    if (tg_mtproto_tl_read(in, chat.photo) == status::ok)
        set_photo(*entry, chat.photo);
    return true;
}

std::uint32_t tg_peer_cache_scan_users(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache)
{
    std::uint32_t applied = 0;
    tg_api_visitor users(answer, {tg_id::user});
    tg_user_record user;
    for (tg_api_found found; users.next(found);)
        if (tg_mtproto_tl_read(found.in, user) == status::ok && tg_peer_cache_apply_user(cache, user))
            ++applied;
    return applied;
}

void tg_peer_cache_scan_chats(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache)
{
    tg_api_visitor chats(answer, {tg_id::chat, tg_id::channel});
    for (tg_api_found found; chats.next(found);)
        (void)tg_read_chat_leading_from_reader(found.in, cache);
}

void tg_mtproto_parse_message_peers(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache)
{
    cache.clear();
    cache.add_new = true;
    tg_peer_cache_scan_chats(answer, cache);
    tg_peer_cache_scan_users(answer, cache);
}

const char* tg_mtproto_peer_constructor_name(tg_peer_kind kind)
{
    switch (kind) {
        case tg_peer_kind::user:
            return "user";
        case tg_peer_kind::chat:
            return "chat";
        case tg_peer_kind::channel:
            return "channel";
        default:
            return "unknown";
    }
}

tg_peer_kind tg_mtproto_peer_constructor_from_name(std::string_view name)
{
    for (const tg_peer_kind kind : {tg_peer_kind::user, tg_peer_kind::chat, tg_peer_kind::channel})
        if (name == tg_mtproto_peer_constructor_name(kind))
            return kind;
    return tg_peer_kind::none;
}

void tg_mtproto_channel_note_forum(std::uint64_t channel_id, bool is_forum)
{
    const std::span ids = std::span(forums.ids).first(forums.count);
    const auto known = std::ranges::find(ids, channel_id);
    if (channel_id == 0 || is_forum == (known != ids.end()))
        return;
    // The oldest one goes when there is no room.
    const bool is_full = forums.count == forums.ids.size();
    if (!is_forum || is_full) {
        const auto leaves = is_forum ? ids.begin() : known;
        std::copy(leaves + 1, ids.end(), leaves);
        --forums.count;
    }
    if (is_forum)
        forums.ids[forums.count++] = channel_id;
}

bool tg_mtproto_channel_is_forum(std::uint64_t channel_id)
{
    const std::span ids = std::span(forums.ids).first(forums.count);
    return std::ranges::find(ids, channel_id) != ids.end();
}
