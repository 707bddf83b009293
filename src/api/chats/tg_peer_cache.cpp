/*
 * Keeps a fixed list of peers and completes its entries from the user and chat records in answers.
 * The scan functions read each record and hand it to the apply functions, which find or add the
 * entry, let it learn the record and then pass the picture to the avatar store. The cache's
 * `add_new` decides whether strangers get an entry, and an entry's `listed` whether it is
 * completed while `add_new` is off. Adding doesn't touch the user and chat totals, so `recount`
 * has to follow. A separate short list remembers which channels are forums.
 */
#include "tg_peer_cache.hpp"

#include <algorithm>

#include "tg_avatar_store.hpp"

namespace {

using status = tg_mtproto_tl_status;

template <class text>
void set_line(text& line, std::string_view content)
{
    line = content;
    line.replace_if(tg_is_tab_or_line_end, ' ');
}

// The entry that an answer's words about somebody go to, if any.
tg_peer_cache_entry* entry_for(tg_peer_cache& cache, const tg_peer& peer)
{
    // An entry that isn't listed is left alone while `add_new` is off, just like a peer that has
    // none.
    if (tg_peer_cache_entry* const known = cache.find(peer))
        return known->listed || cache.add_new ? known : nullptr;
    // Null as well when the cache is full, so callers have to check.
    tg_peer_cache_entry* const added = cache.add_new ? tg_peer_cache_add(cache, peer) : nullptr;
    // Marked here because `tg_peer_cache_add` leaves it unset; later answers can then complete the
    // entry with `add_new` off.
    if (added != nullptr)
        added->listed = true;
    return added;
}

template <class record>
bool apply(tg_peer_cache& cache, const tg_peer& peer, const record& told, bool is_photo_for_user = true)
{
    tg_peer_cache_entry* const entry = entry_for(cache, peer);
    // Whoever gets no entry gets no picture in the avatar store either.
    if (entry == nullptr)
        return false;
    entry->learn(told);
    // A picture that may differ from the one this user sees only fills a gap in the store and
    // doesn't replace what is there.
    if (is_photo_for_user || tg_mtproto_avatar_lookup(peer.id) == nullptr)
        tg_avatar_store_put(peer.id, told.photo);
    return true;
}

void set_hash(tg_peer_cache_entry& entry, const std::optional<std::uint64_t>& hash, bool is_min)
{
    // A full hash outlives any later `min` one. With A from a `min` record, then B from a full
    // one, then C from a `min` one, the entry holds A, then B, and keeps B.
    if (is_min && entry.access_hash && !entry.hash_is_min)
        return;
    entry.access_hash = hash;
    // Stays false without a hash, so the mark always belongs to a hash that is there.
    entry.hash_is_min = is_min && hash;
}

// A picture that isn't told again stays.
void set_photo(tg_profile_photo& known, const tg_profile_photo& told)
{
    // Id 0 means that the record told of no picture, which doesn't prove that there is none.
    if (told.id == 0)
        return;
    known.id = told.id;
    known.dc = told.dc;
    if (!told.stripped.empty())
        known.stripped = told.stripped;
}

}  // namespace

void tg_peer_cache_entry::learn(const tg_user_record& user)
{
    const bool is_min = user.is(tg_user_is_min);
    set_hash(*this, user.access_hash, is_min);
    self = user.is(tg_user_is_self);
    bot = user.is(tg_user_is_bot);
    has_ended = user.is(tg_user_is_deleted);
    // A `min` record can't tell a contact from a stranger, so the kind known before stays.
    if (!is_min)
        kind = user.is(tg_user_is_contact) ? tg_chat_kind::contact : tg_chat_kind::person;
    // What the user calls somebody comes only with the full record.
    if (!is_min || title.empty())
        title = tg_user_name(user);
    // Taken from `min` records too, and an empty username clears the old one.
    set_line(username, user.username);
    set_photo(photo, user.photo);
}

void tg_peer_cache_entry::learn(const tg_chat_record& chat)
{
    const bool is_channel = chat.peer.kind == tg_peer_kind::channel;
    // Only a channel's flags are asked for the `min` bit; a basic group's record always counts as
    // full.
    const bool is_min = is_channel && chat.is(tg_chat_is_min);
    set_hash(*this, chat.access_hash, is_min);
    if (is_channel && !is_min)
        kind = chat.is(tg_chat_is_broadcast) ? tg_chat_kind::channel : tg_chat_kind::group;
    has_ended = chat.has_ended();
    moved_to = chat.moved_to;
    // Neither a `min` record nor a closed chat replaces the rights that were learned before.
    if (!is_min && !chat.is_closed())
        rights = chat.rights();
    // A `min` one may be a forum without saying so.
    if (is_channel && !chat.is_closed() && (chat.is(tg_chat_is_forum) || !is_min))
        is_forum = chat.is(tg_chat_is_forum);
    set_line(title, chat.title);
    set_line(username, chat.username);
    set_photo(photo, chat.photo);
}

tg_input_peer tg_peer_cache_entry::input_peer() const
{
    // The user's own peer is addressed by its kind alone, so it needs neither id nor hash.
    if (self)
        return {{tg_peer_kind::self}, {}};
    return {peer, hash_is_min ? std::nullopt : access_hash};
}

const tg_peer_cache_entry* tg_peer_cache::find(const tg_peer& peer) const
{
    // Only the first `count` places are searched; those behind may still hold entries from before
    // a `clear`.
    const std::span known = entries();
    const auto found = std::ranges::find(known, peer, &tg_peer_cache_entry::peer);
    return found != known.end() ? &*found : nullptr;
}

tg_peer_cache_entry* tg_peer_cache::find(const tg_peer& peer)
{
    // Without `as_const` this would call itself for ever. Casting the const away is allowed
    // because the cache itself isn't const here.
    return const_cast<tg_peer_cache_entry*>(std::as_const(*this).find(peer));
}

void tg_peer_cache::clear()
{
    // The entries stay in the array and are merely out of reach; `tg_peer_cache_add` wipes a place
    // before using it again.
    count = total_dialogs = users = chats = 0;
    // Whoever wants new peers taken in has to set `add_new` again after clearing.
    full = add_new = false;
}

void tg_peer_cache::recount()
{
    const auto is_user = [](const tg_peer_cache_entry& each) { return each.peer.kind == tg_peer_kind::user; };
    users = static_cast<std::uint32_t>(std::ranges::count_if(entries(), is_user));
    // Whatever isn't a user counts as a chat, channels included.
    chats = count - users;
}

tg_peer_cache_entry* tg_peer_cache_add(tg_peer_cache& cache, const tg_peer& peer)
{
    // Looked up before the check for room, so known peers are still found in a full cache.
    if (tg_peer_cache_entry* const known = cache.find(peer))
        return known;
    // With 128 places, the 129th peer gets null and sets `full`, which stays set until `clear`.
    if (cache.count == cache.entry_list.size()) {
        cache.full = true;
        return nullptr;
    }
    tg_peer_cache_entry& added = cache.entry_list[cache.count++];
    added = {};
    added.peer = peer;
    return &added;
}

void tg_peer_cache_expect(tg_peer_cache& cache, const tg_peer& peer)
{
    // An empty peer takes no place. An entry that exists already becomes listed too, so that the
    // record to come can complete it.
    if (tg_peer_cache_entry* const entry = peer ? tg_peer_cache_add(cache, peer) : nullptr)
        entry->listed = true;
}

bool tg_peer_cache_apply_user(tg_peer_cache& cache, const tg_user_record& user)
{
    // Somebody's friends may see another picture than everybody in a group.
    const bool is_photo_for_user = !user.is(tg_user_is_min) || user.is(tg_user_has_same_photo_for_all);
    return apply(cache, {tg_peer_kind::user, user.id}, user, is_photo_for_user);
}

bool tg_peer_cache_apply_chat(tg_peer_cache& cache, const tg_chat_record& chat)
{
    return apply(cache, chat.peer, chat);
}

std::uint32_t tg_peer_cache_scan_users(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache)
{
    // Counts records, not entries: a user told of twice counts twice.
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
    // Of one that is closed to the user there is still a title.
    tg_api_visitor chats(answer, {tg_id::chat, tg_id::channel, tg_id::chatForbidden, tg_id::channelForbidden});
    tg_chat_record chat;
    for (tg_api_found found; chats.next(found);)
        if (tg_mtproto_tl_read(found.in, chat) == status::ok)
            tg_peer_cache_apply_chat(cache, chat);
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
    // Goes through the names of the function above, so both directions agree. "unknown" isn't
    // among them and gives `none`, like any other word.
    for (const tg_peer_kind kind : {tg_peer_kind::user, tg_peer_kind::chat, tg_peer_kind::channel})
        if (name == tg_mtproto_peer_constructor_name(kind))
            return kind;
    return tg_peer_kind::none;
}

void tg_mtproto_channel_note_forum(tg_known_forums& forums, std::uint64_t channel_id, bool is_forum)
{
    const std::span ids = std::span(forums.ids).first(forums.count);
    const auto known = std::ranges::find(ids, channel_id);
    // Nothing to do for id 0 or when the list says the same already. Behind this line, a channel
    // that is no forum is surely in the list, so `known` can be removed.
    if (channel_id == 0 || is_forum == (known != ids.end()))
        return;
    // The oldest one goes when there is no room.
    const bool is_full = forums.count == forums.ids.size();
    if (!is_forum || is_full) {
        // With 48 ids and a new forum, the first id leaves, the other 47 move down one place, and
        // the new id goes to index 47. The order is thus that of noting, and noting a forum again
        // doesn't renew its place.
        const auto leaves = is_forum ? ids.begin() : known;
        std::copy(leaves + 1, ids.end(), leaves);
        --forums.count;
    }
    if (is_forum)
        forums.ids[forums.count++] = channel_id;
}

bool tg_mtproto_channel_is_forum(const tg_known_forums& forums, std::uint64_t channel_id)
{
    // Ids behind `count` are leftovers of removed ones and must not be found.
    const std::span ids = std::span(forums.ids).first(forums.count);
    return std::ranges::find(ids, channel_id) != ids.end();
}
