#include "tg_session_mentions.hpp"

#include <algorithm>

const tg_known_person* tg_known_people::find(std::uint64_t id) const
{
    const auto found = std::ranges::find(people_, id, &tg_known_person::id);
    return found != people_.end() ? &*found : nullptr;
}

void tg_known_people::note(const tg_peer_cache_entry& person)
{
    constexpr std::size_t most = 96;
    if (person.peer.kind != tg_peer_kind::user || person.self || person.label().empty())
        return;
    auto known = std::ranges::find(people_, person.peer.id, &tg_known_person::id);
    if (known == people_.end()) {
        // At the top are those who wrote last, and at the end those who were just found: neither gives way.
        if (people_.size() == most)
            people_.erase(people_.end() - most_found);
        people_.emplace_back().id = person.peer.id;
        known = people_.end() - 1;
    }
    if (const std::optional hash = person.input_peer().access_hash)
        known->access_hash = hash;
    if (!person.title.empty())
        known->name = person.title;
    if (!person.username.empty())
        known->username = person.username;
}
