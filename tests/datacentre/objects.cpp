#include "objects.hpp"

#include <algorithm>
#include <set>

#include "methods.hpp"

namespace {

tl::value peer_user(std::int64_t id)
{
    return tl::object("peerUser", {{"user_id", id}});
}

// Absent when the message replies to none.
tl::value reply_header(const post& what)
{
    if (what.reply_to == 0)
        return {};
    return tl::object("messageReplyHeader", {{"reply_to_msg_id", what.reply_to}});
}

}  // namespace

chat& view::chat_of(const tl::value& input_peer)
{
    const std::string& kind = input_peer.name();
    const std::int64_t hash = input_peer["access_hash"].number();
    if (kind == "inputPeerSelf")
        return all_.dialogue(who_.id, who_.id);
    if (kind == "inputPeerUser") {
        const person* other = all_.find_person(input_peer["user_id"].number());
        if (other != nullptr && (hash == access_hash_of(other->id) || other == &who_))
            return all_.dialogue(who_.id, other->id);
    }
    const bool is_channel = kind == "inputPeerChannel";
    chat* found = all_.find_chat(input_peer[is_channel ? "channel_id" : "chat_id"].number());
    if (found == nullptr || found->is_channel() != is_channel || (is_channel && hash != access_hash_of(found->id)))
        throw refusal{400, is_channel ? "CHANNEL_INVALID" : "PEER_ID_INVALID"};
    if (!found->has(who_.id) && found->username.empty())
        throw refusal{400, "CHANNEL_PRIVATE"};
    return *found;
}

const person* view::person_of(const tl::value& input_user)
{
    if (input_user.name() == "inputUserSelf")
        return &who_;
    const person* found = all_.find_person(input_user["user_id"].number());
    if (found == nullptr || found == &who_)
        return found;
    if (input_user.name() == "inputUserFromMessage")
        return chat_of(input_user["peer"]).has(found->id) ? found : nullptr;
    return input_user["access_hash"].number() == access_hash_of(found->id) ? found : nullptr;
}

tl::value view::user(const person& other) const
{
    tl::object result("user", {{"id", other.id},
                               {"access_hash", access_hash_of(other.id)},
                               {"first_name", std::string(other.first_name)},
                               {"phone", std::string(other.phone)},
                               {"status", tl::object("userStatusRecently")}});
    if (&other == &who_)
        result.set("self", true);
    else
        result.set("contact", true);
    if (!other.last_name.empty())
        result.set("last_name", std::string(other.last_name));
    if (!other.username.empty())
        result.set("username", std::string(other.username));
    return result;
}

tl::value view::peer(const chat& where) const
{
    if (where.what == chat::kind::dialogue)
        return peer_user(where.other_than(who_.id));
    if (where.what == chat::kind::group)
        return tl::object("peerChat", {{"chat_id", where.id}});
    return tl::object("peerChannel", {{"channel_id", where.id}});
}

tl::value view::chat_object(const chat& where) const
{
    const auto count = static_cast<int>(where.members.size());
    tl::object result(where.is_channel() ? "channel" : "chat", {{"id", where.id},
                                                                {"title", where.title},
                                                                {"photo", tl::object("chatPhotoEmpty")},
                                                                {"participants_count", count},
                                                                {"date", where.posts.front().date}});
    if (where.members.front() == who_.id)
        result.set("creator", true);
    if (!where.has(who_.id))
        result.set("left", true);
    if (!where.is_channel()) {
        result.set("version", 1);
        return result;
    }
    result.set(where.what == chat::kind::channel ? "broadcast" : "megagroup", true);
    result.set("access_hash", access_hash_of(where.id));
    if (!where.username.empty())
        result.set("username", where.username);
    return result;
}

tl::value view::media(const stored_file& file) const
{
    tl::object content(file.is_photo ? "photo" : "document", {{"id", file.id},
                                                              {"access_hash", access_hash_of(file.id)},
                                                              {"file_reference", all_.files().reference_of(file)},
                                                              {"dc_id", file.dc_id}});
    if (file.is_photo) {
        content.set("sizes",
                    tl::list{tl::object("photoSize", {{"type", "x"}, {"w", 640}, {"h", 480}, {"size", file.size}})});
        return tl::object("messageMediaPhoto", {{"photo", content}});
    }
    content.set("mime_type", file.mime_type);
    content.set("size", file.size);
    content.set("attributes", tl::list{tl::object("documentAttributeFilename", {{"file_name", file.name}})});
    return tl::object("messageMediaDocument", {{"document", content}});
}

tl::value view::message(const chat& where, const post& what) const
{
    tl::object result("message",
                      {{"id", what.id}, {"peer_id", peer(where)}, {"date", what.date}, {"message", what.text}});
    if (where.what == chat::kind::channel)
        result.set("post", true);
    else if (where.what != chat::kind::dialogue || what.from == who_.id)
        result.set("from_id", peer_user(what.from));
    // One's own notes count as received.
    if (what.from == who_.id && where.members.size() > 1 && where.what != chat::kind::channel)
        result.set("out", true);
    result.set("reply_to", reply_header(what));
    result.set("entities", what.entities);
    if (what.file != nullptr)
        result.set("media", media(*what.file));
    return result;
}

tl::value view::news(const chat& where, const post& what) const
{
    // The short forms have no room for a file.
    if (where.is_channel() || what.file != nullptr)
        return tl::object(
            "updates",
            {{"updates", tl::list{tl::object(where.is_channel() ? "updateNewChannelMessage" : "updateNewMessage",
                                             {{"message", message(where, what)},
                                              {"pts", all_.pts(where.is_channel() ? where.id : who_.id)},
                                              {"pts_count", 1}})}},
             {"users", people_in({&where})},
             {"chats", chats_in({&where})},
             {"date", what.date}});
    tl::object result("updateShortMessage", {{"out", what.from == who_.id},
                                             {"id", what.id},
                                             {"message", what.text},
                                             {"pts", all_.pts(who_.id)},
                                             {"pts_count", 1},
                                             {"date", what.date},
                                             {"reply_to", reply_header(what)},
                                             {"entities", what.entities}});
    if (where.what == chat::kind::dialogue) {
        result.set("user_id", where.other_than(who_.id));
    } else {
        result.name = "updateShortChatMessage";
        result.set("from_id", what.from);
        result.set("chat_id", where.id);
    }
    return result;
}

tl::value view::dialog(const chat& where) const
{
    const int top = where.posts.back().id;
    int read_by_others = 0;
    for (const auto& [member, id] : where.read_up_to)
        if (member != who_.id)
            read_by_others = std::max(read_by_others, id);
    const auto read = where.read_up_to.find(who_.id);
    tl::object result("dialog", {{"peer", peer(where)},
                                 {"top_message", top},
                                 {"read_inbox_max_id", read == where.read_up_to.end() ? 0 : read->second},
                                 {"read_outbox_max_id", read_by_others},
                                 {"unread_count", where.unread_by(who_.id)},
                                 {"notify_settings", tl::object("peerNotifySettings")}});
    if (where.is_channel())
        result.set("pts", all_.pts(where.id));
    return result;
}

tl::list view::people_in(const std::vector<const chat*>& chats) const
{
    std::set<std::int64_t> ids;
    for (const chat* where : chats)
        if (where->what != chat::kind::channel)
            ids.insert(where->members.begin(), where->members.end());
    tl::list users;
    for (const std::int64_t id : ids)
        users.push_back(user(*all_.find_person(id)));
    return users;
}

tl::list view::chats_in(const std::vector<const chat*>& chats) const
{
    tl::list result;
    for (const chat* where : chats)
        if (where->what != chat::kind::dialogue)
            result.push_back(chat_object(*where));
    return result;
}
