// People, chats, and whole answers.
#include "objects.hpp"

#include <algorithm>

#include "tl_schema.hpp"

namespace {

// Both kinds of profile photo share these three fields, so the caller picks the constructor by
// name. The photo must have a picture of type "i", as what find_picture gives is dereferenced at
// once.
tl::value profile_photo(const char* kind, const stored_file& photo)
{
    return tl::object(
        kind, {{"photo_id", photo.id}, {"stripped_thumb", photo.find_picture("i")->bytes}, {"dc_id", photo.dc_id}});
}

// Of an updateNewMessage, where the short form has room for all of the message.
tl::value short_form(const tl::value& update)
{
    const tl::value& message = update["message"];
    const tl::value& peer = message["peer_id"];
    if (update.name() != "updateNewMessage" || message.name() != "message" || peer.name() == "peerChannel")
        return {};
    const bool is_dialogue = peer.name() == "peerUser";
    tl::object result(is_dialogue ? "updateShortMessage" : "updateShortChatMessage");
    // Every field that's present must exist in the short constructor, or the whole attempt is
    // given up and news falls back to the full form. A message with a photo ends so, since
    // updateShortMessage has no media, while plain text with entities gets through.
    for (const tl::field& each : message.get<tl::object>()->fields) {
        if (each.name == "peer_id" || each.name == "from_id" || each.content.is_absent())
            continue;
        const auto& fields = tl::telegram().find(result.name)->parameters;
        if (std::ranges::find(fields, each.name, &tl::parameter::name) == fields.end())
            return {};
        result.fields.push_back(each);
    }
    if (is_dialogue) {
        result.set("user_id", peer["user_id"]);
    } else {
        result.set("chat_id", peer["chat_id"]);
        result.set("from_id", message["from_id"]["user_id"]);
    }
    result.set("pts", update["pts"]);
    result.set("pts_count", update["pts_count"]);
    return result;
}

}  // namespace

// Flipping all bits gives a number that can't equal the access hash and needs no storing: a hash
// of 5 becomes -6.
std::int64_t picture_hash_of(std::int64_t id)
{
    return ~access_hash_of(id);
}

tl::object peer_user(const person& who)
{
    return tl::object("peerUser", {{"user_id", who.id}});
}

// Walks lists and objects to any depth and gathers ids by field name, so a from_id isn't matched
// itself, but the user_id of the peerUser within it is. The sets drop repeats, and what was in
// found before stays there.
void find_names(const tl::value& what, names& found)
{
    for (const tl::value& item : what.items())
        find_names(item, found);
    const tl::object* const object = what.get<tl::object>();
    if (object == nullptr)
        return;
    for (const tl::field& each : object->fields) {
        const std::int64_t id = each.content.number();
        // Of those who were added to a group, the message has bare ids.
        if (each.name == "users")
            for (const tl::value& user : each.content.items())
                if (user.number() != 0)
                    found.users.insert(user.number());
        // Zero means that there's no plain number here, so the field may hold an object or a list
        // to go into. This also keeps an id of 0 out of the sets.
        if (id == 0)
            find_names(each.content, found);
        else if (each.name == "user_id" || each.name == "inviter_id" || each.name == "via_bot_id")
            found.users.insert(id);
        else if (each.name == "chat_id")
            found.groups.insert(id);
        else if (each.name == "channel_id")
            found.channels.insert(id);
    }
}

// --- people and chats ---

bool view::knows(const person& other) const
{
    if (&other == &who_ || who_.contacts.contains(other.id))
        return true;
    // A dialogue alone isn't enough: it must still have a newest post for this person.
    const chat* const between = all_.find_dialogue(who_, other);
    return between != nullptr && newest_of(*between) != nullptr;
}

tl::value view::user(const person& other) const
{
    tl::object result("user", {{"id", other.id},
                               {"access_hash", access_hash_of(other.id)},
                               {"first_name", other.first_name},
                               {"status", other.status}});
    if (other.is_deleted)
        return tl::object("user", {{"id", other.id}, {"access_hash", access_hash_of(other.id)}, {"deleted", true}});
    const bool is_contact = who_.contacts.contains(other.id);
    if (other.is_bot) {
        result.set("bot", true);
        result.set("bot_info_version", 1);
    }
    if (&other == &who_)
        result.set("self", true);
    if (is_contact)
        result.set("contact", true);
    if (is_contact && other.contacts.contains(who_.id))
        result.set("mutual_contact", true);
    if ((&other == &who_ || is_contact) && !other.phone.empty())
        result.set("phone", other.phone);
    const auto given = who_.names_for.find(other.id);
    // Once a name is given, its last half counts even when empty: then last_name is left out,
    // though the person has one.
    const std::string& last_name = given == who_.names_for.end() ? other.last_name : given->second.second;
    if (given != who_.names_for.end())
        result.set("first_name", given->second.first);
    if (!last_name.empty())
        result.set("last_name", last_name);
    if (!other.username.empty())
        result.set("username", other.username);
    if (other.photo != nullptr)
        result.set("photo", profile_photo("userProfilePhoto", *other.photo));
    return result;
}

// Starts from the full object and overwrites what mustn't pass. While full_people is withheld,
// contacts come through here as well, and they keep the contact flag and the phone that user()
// set.
tl::value view::stranger(const person& other) const
{
    tl::value result = user(other);
    if (other.is_deleted)
        return result;
    // What the caller calls him is left out, too.
    result.get<tl::object>()->set("first_name", other.first_name);
    // If only the given name had a last part, has() is true and the empty real one overwrites it.
    if (!other.last_name.empty() || result.has("last_name"))
        result.get<tl::object>()->set("last_name", other.last_name);
    result.get<tl::object>()->set("min", true);
    result.get<tl::object>()->set("apply_min_photo", true);
    result.get<tl::object>()->set("access_hash", picture_hash_of(other.id));
    return result;
}

// A dialogue gives each side the other one as its peer, so the result holds only for this viewer.
// Supergroups and channels share peerChannel.
tl::value view::peer(const chat& where) const
{
    if (where.what == chat::kind::dialogue)
        return peer_user(where.other_than(who_));
    if (where.what == chat::kind::group)
        return tl::object("peerChat", {{"chat_id", where.id}});
    return tl::object("peerChannel", {{"channel_id", where.id}});
}

tl::value view::input_peer(const chat& where) const
{
    tl::value result = peer(where);
    tl::object& input = *result.get<tl::object>();
    // Turns "peerUser" into "inputPeerUser": the small p goes, and the fields stay as they were.
    input.name = "inputP" + input.name.substr(1);
    // A basic group has no user_id, so its id comes out as 0 and it gets no access hash.
    const std::int64_t id = where.is_channel() ? where.id : result["user_id"].number();
    if (id != 0)
        input.set("access_hash", access_hash_of(id));
    return result;
}

tl::value view::chat_object(const chat& where) const
{
    // Tested first, so that someone banned learns the title but no member count, photo or date.
    if (where.banned.contains(&who_))
        return tl::object("channelForbidden", {{"megagroup", where.what == chat::kind::supergroup},
                                               {"broadcast", where.what == chat::kind::channel},
                                               {"id", where.id},
                                               {"access_hash", access_hash_of(where.id)},
                                               {"title", where.title}});
    const auto count = static_cast<int>(where.members.size());
    // The date is that of the first post, so a chat must have at least one before it's shown.
    tl::object result(where.is_channel() ? "channel" : "chat", {{"id", where.id},
                                                                {"title", where.title},
                                                                {"photo", tl::object("chatPhotoEmpty")},
                                                                {"participants_count", count},
                                                                {"date", where.posts.front().date}});
    if (where.photo != nullptr)
        result.set("photo", profile_photo("chatPhoto", *where.photo));
    if (where.maker() == &who_)
        result.set("creator", true);
    if (!where.has(who_))
        result.set("left", true);
    if (!where.denied.empty()) {
        tl::object rights("chatBannedRights", {{"until_date", 0}});
        // Each entry is used as the name of a flag, so it has to be spelt as in chatBannedRights.
        for (const std::string& right : where.denied)
            rights.set(right, true);
        result.set("default_banned_rights", rights);
    }
    if (!where.is_channel()) {
        result.set("version", 1);
        if (where.moved_to != nullptr) {
            result.set("deactivated", true);
            result.set("migrated_to",
                       tl::object("inputChannel", {{"channel_id", where.moved_to->id},
                                                   {"access_hash", access_hash_of(where.moved_to->id)}}));
        }
        return result;
    }
    result.set(where.what == chat::kind::channel ? "broadcast" : "megagroup", true);
    result.set("forum", where.is_forum());
    result.set("has_link", where.linked != nullptr);
    result.set("slowmode_enabled", where.slow_mode != 0);
    result.set("access_hash", access_hash_of(where.id));
    if (!where.username.empty())
        result.set("username", where.username);
    return result;
}

tl::value view::dialog(const chat& where) const
{
    const membership& own = where.of(who_);
    // Read marks are places in the list of posts. Alone in a chat there's nobody to wait for, so
    // with 5 posts all 5 count as read; otherwise the farthest reader decides, and marks of 3 and
    // 7 give 7.
    std::size_t read_by_others = where.members.size() == 1 ? where.posts.size() : 0;
    for (const auto& [member, theirs] : where.memberships)
        if (member != &who_)
            read_by_others = std::max(read_by_others, theirs.read);
    const auto mentions =
        std::ranges::count_if(where.posts, [&](const post& p) { return is_called_by(p) && can_read(where, p); });
    tl::object result("dialog", {{"peer", peer(where)},
                                 {"top_message", id_at(where, where.posts.size())},
                                 {"read_inbox_max_id", id_at(where, own.read)},
                                 {"read_outbox_max_id", id_at(where, read_by_others)},
                                 {"unread_count", unread_in(where)},
                                 {"unread_mentions_count", mentions},
                                 {"notify_settings", own.notify},
                                 {"unread_mark", own.is_marked_unread},
                                 {"draft", own.draft}});
    // Pins are kept by folder, so only those of the folder where the chat now lies count.
    const auto pins = who_.pins.find(own.folder);
    if (pins != who_.pins.end() && std::ranges::find(pins->second, &where) != pins->second.end())
        result.set("pinned", true);
    if (own.folder != 0)
        result.set("folder_id", own.folder);
    if (where.is_channel())
        result.set("pts", where.log.pts);
    return result;
}

// --- whole answers ---

tl::object view::with_names(tl::object answer) const
{
    // The answer is searched before chats and users are added, and just once: a channel named only
    // in the migrated_to of a group isn't looked up.
    names found;
    find_names(answer, found);
    tl::list chats;
    // Groups and channels are looked up separately, so the same number may stand in both sets. An
    // id that finds no chat is passed over.
    for (const std::int64_t id : found.groups)
        if (const chat* const group = all_.find_chat(false, id))
            chats.push_back(chat_object(*group));
    for (const std::int64_t id : found.channels)
        if (const chat* const channel = all_.find_chat(true, id))
            chats.push_back(chat_object(*channel));
    tl::list users;
    for (const std::int64_t id : found.users)
        if (const person* const one = all_.find_person(id))
            users.push_back(one == &who_ || (knows(*one) && !all_.withheld.contains("full_people")) ? user(*one)
                                                                                                    : stranger(*one));
    answer.set("chats", std::move(chats));
    answer.set("users", std::move(users));
    return answer;
}

tl::value view::update(const event& what) const
{
    tl::value result = what.told(*this);
    // An event with a count of 0 goes out without pts, and one that tells this viewer nothing
    // stays absent.
    if (tl::object* const told = result.get<tl::object>(); told != nullptr && what.count != 0) {
        told->set("pts", what.pts);
        told->set("pts_count", what.count);
    }
    return result;
}

tl::value view::news(tl::list updates, std::int32_t date, int seq) const
{
    // Only a lone update can be shortened, and the short form brings neither users nor seq.
    // short_form just reads, so the list is still whole when it's moved below.
    if (updates.size() == 1)
        if (tl::value brief = short_form(updates.front()); !brief.is_absent())
            return brief;
    return with_names(tl::object("updates", {{"updates", std::move(updates)}, {"date", date}, {"seq", seq}}));
}
