/*
 * Refreshes who is who in the open place: named users are copied first, then the reader runs, then
 * entries left without a kind get their old title and kind back.
 */
#include "tg_named_people.hpp"

#include <algorithm>

void tg_keep_given_names(tg_session& session, const std::function<void()>& read_people)
{
    // Copies, since the reader may change the cache. The place's own people come first and win
    // over the known chats.
    std::vector<tg_peer_cache_entry> given;
    for (const tg_peer_cache* const all : {&session.people, &session.known})
        for (const tg_peer_cache_entry& each : all->entries())
            if (each.peer.kind == tg_peer_kind::user && each.kind != tg_chat_kind::unknown && !each.title.empty())
                given.push_back(each);
    read_people();
    for (tg_peer_cache_entry& person : session.people.entries()) {
        const auto known = std::ranges::find(given, person.peer, &tg_peer_cache_entry::peer);
        if (person.kind != tg_chat_kind::unknown || known == given.end())
            continue;
        person.title = known->title;
        person.kind = known->kind;
    }
}

void tg_learn_people(tg_session& session, const tg_message_record& message, const tg_update_walk& among)
{
    // An empty peer counts as known, whereas a message with an action user has the lists read in
    // any case.
    const auto is_known = [&session](const tg_peer& who) { return !who || session.people.find(who) != nullptr; };
    if (is_known(message.from) && is_known(message.forward_from) && message.action_user == 0)
        return;
    tg_keep_given_names(session, [&] {
        session.people.add_new = true;
        tg_peer_cache_scan_chats(among.chats, session.people);
        tg_peer_cache_scan_users(among.users, session.people);
    });
}
