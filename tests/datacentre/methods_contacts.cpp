// Whom somebody has in his address book, and whom he doesn't want to hear.
#include <algorithm>

#include "methods.hpp"
#include "text.hpp"

namespace {

// Reads and changes the caller's own record: the contacts set, the names he gave people, and the
// people he blocked. The lookups only read it and answer with lists of people. Adding and deleting
// write the record first and then call changed, which builds the answer from the record as it
// stands by then, so that order matters. Blocking and unblocking share set_blocked, and the table
// at the end ties each handler to its call.
tl::value get_contacts(caller& who, const tl::value&)
{
    const view seen = who.sees();
    tl::list contacts;
    tl::list users;
    for (const person& one : who.all.people.people()) {
        if (!who.user().contacts.contains(one.id))
            continue;
        // Here mutual is seen from the other side: it is true when the listed person has the
        // caller among his contacts.
        contacts.push_back(
            tl::object("contact", {{"user_id", one.id}, {"mutual", one.contacts.contains(who.user().id)}}));
        users.push_back(seen.user(one));
    }
    return tl::object("contacts.contacts", {{"contacts", contacts}, {"users", users}});
}

// Those whom the caller doesn't have yet.
tl::value search_contacts(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const std::string& words = call["q"].text();
    if (characters_in(words) < 3)
        throw refusal{400, "QUERY_TOO_SHORT"};
    tl::list found;
    tl::list users;
    tl::list chats;
    // A username is required even when the first name matches, so people without one can't be
    // found here.
    for (const person& one : who.all.people.people())
        if (&one != &who.user() && !who.user().contacts.contains(one.id) && !one.username.empty() &&
            (holds(one.first_name, words) || holds(one.username, words))) {
            found.push_back(peer_user(one));
            users.push_back(seen.user(one));
        }
    for (const chat& one : who.all.people.chats())
        if (!one.username.empty() && (holds(one.title, words) || holds(one.username, words))) {
            found.push_back(seen.peer(one));
            chats.push_back(seen.chat_object(one));
        }
    return tl::object("contacts.found", {{"results", found}, {"users", users}, {"chats", chats}});
}

// How a person looks from now on; other devices hear it too.
tl::value changed(caller& who, const tl::list& people)
{
    const view seen = who.sees();
    tl::list updates;
    tl::list users;
    for (const tl::value& input : people) {
        const person& one = seen.person_of(input);
        // Read after the caller's contacts were changed: after an addition this is true and
        // add_contact goes out as false, after a deletion the reverse.
        const bool is_contact = who.user().contacts.contains(one.id);
        updates.push_back(tl::object(
            "updatePeerSettings",
            {{"peer", peer_user(one)}, {"settings", tl::object("peerSettings", {{"add_contact", !is_contact}})}}));
        users.push_back(seen.user(one));
        // Each update goes out by itself here, while the answer carries them together in one list.
        who.tell_own(updates.back());
    }
    return tl::object("updates", {{"updates", updates}, {"users", users}, {"date", who.all.log_date()}});
}

tl::value add_contact(caller& who, const tl::value& call)
{
    const person& one = who.sees().person_of(call["id"]);
    if (call["first_name"].text().empty())
        throw refusal{400, "CONTACT_NAME_EMPTY"};
    who.user().contacts.insert(one.id);
    // Written even if the person was a contact already, so adding him again renames him.
    who.user().names_for[one.id] = {call["first_name"].text(), call["last_name"].text()};
    return changed(who, {call["id"]});
}

tl::value delete_contacts(caller& who, const tl::value& call)
{
    // Everybody is removed before changed runs, so that one answer covers the whole list. Erasing
    // somebody who is no contact changes nothing.
    for (const tl::value& input : call["id"].items()) {
        const std::int64_t id = who.sees().person_of(input).id;
        who.user().contacts.erase(id);
        who.user().names_for.erase(id);
    }
    return changed(who, call["id"].items());
}

// --- blocking ---

tl::value set_blocked(caller& who, const tl::value& call, bool is_blocked)
{
    const person& one = who.sees().person_of(call["id"]);
    // The set keeps pointers, which get_blocked follows later, so a person must keep his address
    // while he is in it.
    if (is_blocked)
        who.user().blocked.insert(&one);
    else
        who.user().blocked.erase(&one);
    who.tell_own(tl::object("updatePeerBlocked", {{"blocked", is_blocked}, {"peer_id", peer_user(one)}}));
    return true;
}

tl::value block(caller& who, const tl::value& call)
{
    return set_blocked(who, call, true);
}

tl::value unblock(caller& who, const tl::value& call)
{
    return set_blocked(who, call, false);
}

tl::value get_blocked(caller& who, const tl::value&)
{
    tl::list blocked;
    // The set holds no time of blocking, so each entry carries the time of this call.
    for (const person* one : who.user().blocked)
        blocked.push_back(tl::object("peerBlocked", {{"peer_id", peer_user(*one)}, {"date", who.all.now()}}));
    return who.sees().with_names(tl::object("contacts.blocked", {{"blocked", blocked}}));
}

constexpr method_entry entries[] = {
    {"contacts.addContact", add_contact},
    {"contacts.block", block},
    {"contacts.deleteContacts", delete_contacts},
    {"contacts.getBlocked", get_blocked},
    {"contacts.getContacts", get_contacts},
    {"contacts.search", search_contacts},
    {"contacts.unblock", unblock},
};

}  // namespace

const method_table contact_methods = entries;
