// People, and what others can learn of them.
#include "methods.hpp"
#include "text.hpp"

namespace {

tl::value get_users(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    tl::list users;
    for (const tl::value& id : call["id"].items())
        users.push_back(seen.user(seen.person_of(id)));
    return users;
}

tl::value get_full_user(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const person& found = seen.person_of(call["id"]);
    tl::object full("userFull", {{"id", found.id},
                                 {"settings", tl::object("peerSettings")},
                                 {"notify_settings", tl::object("peerNotifySettings")}});
    if (!found.about.empty())
        full.set("about", found.about);
    return tl::object("users.userFull", {{"full_user", full}, {"users", tl::list{seen.user(found)}}});
}

tl::value resolve_username(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const std::string& name = call["username"].text();
    for (const person& one : who.all.people.people())
        if (one.username == name && !name.empty())
            return tl::object("contacts.resolvedPeer", {{"peer", tl::object("peerUser", {{"user_id", one.id}})},
                                                        {"users", tl::list{seen.user(one)}}});
    for (const chat& one : who.all.people.chats())
        if (one.username == name && !name.empty())
            return tl::object("contacts.resolvedPeer",
                              {{"peer", seen.peer(one)}, {"chats", tl::list{seen.chat_object(one)}}});
    throw refusal{400, name.empty() ? "USERNAME_INVALID" : "USERNAME_NOT_OCCUPIED"};
}

tl::value get_contacts(caller& who, const tl::value&)
{
    const view seen = who.sees();
    tl::list contacts;
    tl::list users;
    for (const person& one : who.all.people.people()) {
        if (!who.user().contacts.contains(one.id))
            continue;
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
    for (const person& one : who.all.people.people())
        if (&one != &who.user() && !who.user().contacts.contains(one.id) && !one.username.empty() &&
            (holds(one.first_name, words) || holds(one.username, words))) {
            found.push_back(tl::object("peerUser", {{"user_id", one.id}}));
            users.push_back(seen.user(one));
        }
    for (const chat& one : who.all.people.chats())
        if (!one.username.empty() && (holds(one.title, words) || holds(one.username, words))) {
            found.push_back(seen.peer(one));
            chats.push_back(seen.chat_object(one));
        }
    return tl::object("contacts.found", {{"results", found}, {"users", users}, {"chats", chats}});
}

constexpr method_entry entries[] = {
    {"contacts.getContacts", get_contacts}, {"contacts.resolveUsername", resolve_username},
    {"contacts.search", search_contacts},   {"users.getFullUser", get_full_user},
    {"users.getUsers", get_users},
};

}  // namespace

const method_table people_methods = entries;
