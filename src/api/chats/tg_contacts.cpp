/*
 * Fills a peer cache from three kinds of answers: a resolved username, a search and the contact
 * list. Each parser clears the cache before it looks at the answer, so nothing of an earlier one
 * survives a failure. The first two add the peers that the answer lists, and then scan its chats
 * and users for the rest. The contact list is only counted; its entries are built from the
 * answer's users and put in order by name.
 */
#include "tg_contacts.hpp"

#include <algorithm>

#include "tg_charset.hpp"

namespace {

using status = tg_mtproto_tl_status;

// Somebody whom the answer itself names.
auto take_listed(tg_peer_cache& cache)
{
    // The status is that of the reading alone. A peer that gets no entry is passed over, and the
    // reader still stands behind it, ready for the next.
    return [&cache](tg_mtproto_tl_reader& in) {
        tg_peer peer;
        const status read = tg_mtproto_tl_read(in, peer);
        tg_peer_cache_entry* const entry = read == status::ok ? tg_peer_cache_add(cache, peer) : nullptr;
        if (entry != nullptr)
            entry->listed = true;
        return read;
    };
}

// What the answer tells of those whom it names.
void complete(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache)
{
    tg_peer_cache_scan_chats(answer, cache);
    tg_peer_cache_scan_users(answer, cache);
    cache.recount();
    cache.total_dialogs = cache.count;
}

// Bytes are compared as unsigned, so that letters beyond ASCII come after "z" on every platform;
// with a signed `char` they would come before "a".
bool tg_contacts_before(const tg_peer_cache_entry& one, const tg_peer_cache_entry& other)
{
    const auto is_less = [](char x, char y) {
        return static_cast<unsigned char>(tg_ascii_lower(x)) < static_cast<unsigned char>(tg_ascii_lower(y));
    };
    return std::ranges::lexicographical_compare(one.label(), other.label(), is_less);
}

// Whoever comes last by name is left out when there is no room.
void insert_by_name(tg_peer_cache& cache, const tg_peer_cache_entry& contact)
{
    const std::span known = cache.entries();
    // Works only while the entries are in this same order. Equal names stay in the order in which
    // they came.
    const auto place = std::ranges::upper_bound(known, contact, tg_contacts_before);
    const bool has_room = cache.count < cache.entry_list.size();
    if (!has_room && place == known.end())
        return;
    auto* const at = cache.entry_list.data() + (place - known.begin());
    auto* const end = cache.entry_list.data() + cache.count;
    // Moved from the back, since the two ranges overlap. In a full cache of 3 with the place at 1,
    // entry 1 goes to 2 and the old entry 2 is lost, so `count` stays 3.
    std::move_backward(at, has_room ? end : end - 1, has_room ? end + 1 : end);
    *at = contact;
    cache.count += has_room ? 1U : 0U;
}

}  // namespace

tg_mtproto_tl_status tg_mtproto_parse_resolved_peer_cache(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache)
{
    cache.clear();
    tg_mtproto_tl_reader in{answer.body};
    if (answer.result_constructor != tg_id::contacts_resolvedPeer)
        return status::invalid_data;
    const status read = take_listed(cache)(in);
    if (read == status::ok)
        complete(answer, cache);
    return read;
}

tg_mtproto_tl_status tg_mtproto_parse_contacts_search_peer_cache(const tg_mtproto_rpc_result& answer,
                                                                 tg_peer_cache& cache)
{
    cache.clear();
    const tg_tl_each peers(take_listed(cache));
    const status read = tg_read_answer(answer, tg_id::contacts_found, peers, peers);
    if (read == status::ok)
        complete(answer, cache);
    return read;
}

tg_mtproto_tl_status tg_mtproto_parse_contacts_peer_cache(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache)
{
    cache.clear();
    // Success with a cleared cache: a caller that wants to keep the former contacts has to look at
    // the constructor first.
    if (answer.result_constructor == tg_id::contacts_contactsNotModified)
        return status::ok;
    std::uint32_t contacts = 0;
    const auto count_one = [&contacts](tg_mtproto_tl_reader& in) {
        ++contacts;
        return tg_mtproto_tl_read(in, tg_tl_is{tg_id::contact}, tg_tl_skip<std::uint64_t>(), tg_tl_skip<bool>());
    };
    const status read =
        tg_read_answer(answer, tg_id::contacts_contacts, tg_tl_each(count_one), tg_tl_skip<std::uint32_t>());
    if (read != status::ok)
        return read;

    tg_api_visitor users(answer, {tg_id::user});
    tg_user_record user;
    for (tg_api_found found; users.next(found);) {
        if (tg_mtproto_tl_read(found.in, user) != status::ok || user.is(tg_user_is_self) || !user.access_hash)
            continue;
        tg_peer_cache_entry contact;
        contact.peer = {tg_peer_kind::user, user.id};
        contact.listed = true;
        contact.learn(user);
        // `insert_by_name` doesn't look for duplicates, so this has to.
        if (cache.find(contact.peer) == nullptr)
            insert_by_name(cache, contact);
    }
    cache.recount();
    cache.total_dialogs = contacts;
    // Also true when somebody was skipped above: of 200 contacts with one lacking an access hash,
    // at most 199 are held.
    cache.full = cache.count < contacts;
    return read;
}
