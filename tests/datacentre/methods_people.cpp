// People, and what others can learn of them.
#include "methods.hpp"
#include "text.hpp"

namespace {

// Users come back in the order of the ids asked for, and an id given twice gives its user twice.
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
    person& found = seen.person_of(call["id"]);
    // The notification settings are the caller's own, taken from his dialogue with this person.
    tl::object full("userFull",
                    {{"id", found.id},
                     {"settings", tl::object("peerSettings")},
                     {"notify_settings", seen.dialog(who.all.people.dialogue(who.user(), found))["notify_settings"]}});
    // Tells whether the caller has blocked this person, not the other way round.
    if (who.user().blocked.contains(&found))
        full.set("blocked", true);
    if (!found.about.empty())
        full.set("about", found.about);
    return tl::object("users.userFull", {{"full_user", full}, {"users", tl::list{seen.user(found)}}});
}

// Equal sizes rule out a name that is only part of the username: "ann" has 3 characters and "anna"
// has 4. An empty name matches nobody, or it would find those without a username.
bool is_called(const std::string& username, const std::string& name)
{
    return !name.empty() && username.size() == name.size() && holds(username, name);
}

tl::value resolve_username(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const std::string& name = call["username"].text();
    // People are searched before chats, so a person wins if both have the name.
    for (const person& one : who.all.people.people())
        if (is_called(one.username, name))
            return tl::object("contacts.resolvedPeer", {{"peer", tl::object("peerUser", {{"user_id", one.id}})},
                                                        {"users", tl::list{seen.user(one)}}});
    for (const chat& one : who.all.people.chats())
        if (is_called(one.username, name))
            return tl::object("contacts.resolvedPeer",
                              {{"peer", seen.peer(one)}, {"chats", tl::list{seen.chat_object(one)}}});
    // An empty name also gets here, as is_called turns it down in both loops.
    throw refusal{400, name.empty() ? "USERNAME_INVALID" : "USERNAME_NOT_OCCUPIED"};
}

constexpr method_entry entries[] = {
    {"contacts.resolveUsername", resolve_username},
    {"users.getFullUser", get_full_user},
    {"users.getUsers", get_users},
};

}  // namespace

const method_table people_methods = entries;
