#include "objects.hpp"

#include <algorithm>

#include "methods.hpp"
#include "tl_schema.hpp"

namespace {

tl::value peer_user(const person& who)
{
    return tl::object("peerUser", {{"user_id", who.id}});
}

// A stranger's hash is good for his picture alone.
std::int64_t picture_hash_of(std::int64_t id)
{
    return ~access_hash_of(id);
}

struct names {
    std::set<std::int64_t> users = {};
    std::set<std::int64_t> groups = {};
    std::set<std::int64_t> channels = {};
};

// Wherever they stand in an object.
void find_names(const tl::value& what, names& found)
{
    for (const tl::value& item : what.items())
        find_names(item, found);
    const tl::object* const object = what.get<tl::object>();
    if (object == nullptr)
        return;
    for (const tl::field& each : object->fields) {
        const std::int64_t id = each.content.number();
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

// Of an updateNewMessage, where the short form has room for all of the message.
tl::value short_form(const tl::value& update)
{
    const tl::value& message = update["message"];
    const tl::value& peer = message["peer_id"];
    if (update.name() != "updateNewMessage" || message.name() != "message" || peer.name() == "peerChannel")
        return {};
    const bool is_dialogue = peer.name() == "peerUser";
    tl::object result(is_dialogue ? "updateShortMessage" : "updateShortChatMessage");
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

// --- whom a call names ---

chat& view::chat_of(const tl::value& input) const
{
    const std::string& kind = input.name();
    if (kind == "inputPeerSelf" || kind == "inputPeerUser" || kind == "inputPeerUserFromMessage")
        return all_.dialogue(who_, person_of(input));
    const bool is_channel = kind != "inputPeerChat";
    const std::int64_t id = input[is_channel ? "channel_id" : "chat_id"].number();
    chat* const found = all_.find_chat(is_channel, id);
    const bool is_shown = input.has("msg_id") && find_post(chat_of(input["peer"]), input["msg_id"].number()) != nullptr;
    if (found == nullptr || (is_channel && !is_shown && input["access_hash"].number() != access_hash_of(id)))
        throw refusal{400, is_channel ? "CHANNEL_INVALID" : "PEER_ID_INVALID"};
    if (!found->has(who_) && found->username.empty())
        throw refusal{is_channel ? 406 : 400, is_channel ? "CHANNEL_PRIVATE" : "PEER_ID_INVALID"};
    return *found;
}

person& view::person_of(const tl::value& input) const
{
    if (input.name() == "inputUserSelf" || input.name() == "inputPeerSelf")
        return who_;
    const std::int64_t id = input["user_id"].number();
    person* const found = all_.find_person(id);
    bool is_known = found == &who_ || input["access_hash"].number() == access_hash_of(id);
    // Whose hash isn't known can be named by a message that has to do with him.
    if (input.has("msg_id")) {
        const chat& where = chat_of(input["peer"]);
        names found_there;
        find_names(message(where, post_of(where, input["msg_id"].number())), found_there);
        is_known = found_there.users.contains(id);
    }
    if (found == nullptr || !is_known)
        throw refusal{400, input.name().starts_with("inputPeer") ? "PEER_ID_INVALID" : "USER_ID_INVALID"};
    return *found;
}

post& view::post_of(const chat& where, std::int64_t id, const char* refused) const
{
    post* const found = find_post(where, id);
    if (found == nullptr)
        throw refusal{400, refused};
    return *found;
}

// --- what this person can read ---

post* view::find_post(const chat& where, std::int64_t id) const
{
    const auto& messages = log_of(where).messages;
    const auto found = messages.find(static_cast<int>(id));
    return found == messages.end() || found->second.where != &where ? nullptr : found->second.what;
}

message_number view::number_of(const chat& where, const post& what) const
{
    const auto found = what.numbers.find(&log_of(where));
    return found == what.numbers.end() ? message_number{} : found->second;
}

bool view::can_read(const chat& where, const post& what) const
{
    return log_of(where).messages.contains(number_of(where, what).id);
}

std::vector<const post*> view::posts_of(const chat& where) const
{
    std::vector<const post*> posts;
    for (auto next = where.posts.rbegin(); next != where.posts.rend(); ++next)
        if (can_read(where, *next))
            posts.push_back(&*next);
    return posts;
}

const post* view::newest_of(const chat& where) const
{
    const auto found =
        std::find_if(where.posts.rbegin(), where.posts.rend(), [&](const post& p) { return can_read(where, p); });
    return found == where.posts.rend() ? nullptr : &*found;
}

bool view::is_unread(const chat& where, const post& what) const
{
    const membership& own = where.of(who_);
    return what.place > std::max(own.read, own.in(where.topic_of(what)).read) && what.from != &who_ &&
           can_read(where, what);
}

int view::unread_in(const chat& where) const
{
    return static_cast<int>(std::ranges::count_if(where.posts, [&](const post& p) { return is_unread(where, p); }));
}

bool view::is_called_by(const post& what) const
{
    return what.mentioned.contains(&who_) && !what.heard_by.contains(&who_);
}

std::size_t view::place_of(const chat& where, std::int64_t id) const
{
    const auto found = std::find_if(where.posts.rbegin(), where.posts.rend(), [&](const post& p) {
        return can_read(where, p) && (id == 0 || number_of(where, p).id <= id);
    });
    return found == where.posts.rend() ? 0 : found->place;
}

int view::id_at(const chat& where, std::size_t place) const
{
    while (place > 0 && !can_read(where, where.posts[place - 1]))
        --place;
    return place == 0 ? 0 : number_of(where, where.posts[place - 1]).id;
}

// --- people and chats ---

bool view::knows(const person& other) const
{
    if (&other == &who_ || who_.contacts.contains(other.id))
        return true;
    const chat* const between = all_.find_dialogue(who_, other);
    return between != nullptr && newest_of(*between) != nullptr;
}

tl::value view::user(const person& other) const
{
    tl::object result("user", {{"id", other.id},
                               {"access_hash", access_hash_of(other.id)},
                               {"first_name", other.first_name},
                               {"status", other.status}});
    const bool is_contact = who_.contacts.contains(other.id);
    if (&other == &who_)
        result.set("self", true);
    if (is_contact)
        result.set("contact", true);
    if (is_contact && other.contacts.contains(who_.id))
        result.set("mutual_contact", true);
    if (&other == &who_ || is_contact)
        result.set("phone", other.phone);
    if (!other.last_name.empty())
        result.set("last_name", other.last_name);
    if (!other.username.empty())
        result.set("username", other.username);
    return result;
}

tl::value view::stranger(const person& other) const
{
    tl::value result = user(other);
    result.get<tl::object>()->set("min", true);
    result.get<tl::object>()->set("access_hash", picture_hash_of(other.id));
    return result;
}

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
    input.name = "inputP" + input.name.substr(1);
    const std::int64_t id = where.is_channel() ? where.id : result["user_id"].number();
    if (id != 0)
        input.set("access_hash", access_hash_of(id));
    return result;
}

tl::value view::chat_object(const chat& where) const
{
    const auto count = static_cast<int>(where.members.size());
    tl::object result(where.is_channel() ? "channel" : "chat", {{"id", where.id},
                                                                {"title", where.title},
                                                                {"photo", tl::object("chatPhotoEmpty")},
                                                                {"participants_count", count},
                                                                {"date", where.posts.front().date}});
    if (where.maker() == &who_)
        result.set("creator", true);
    if (!where.has(who_))
        result.set("left", true);
    if (!where.is_channel()) {
        result.set("version", 1);
        return result;
    }
    result.set(where.what == chat::kind::channel ? "broadcast" : "megagroup", true);
    result.set("forum", where.is_forum());
    result.set("access_hash", access_hash_of(where.id));
    if (!where.username.empty())
        result.set("username", where.username);
    return result;
}

tl::value view::dialog(const chat& where) const
{
    const membership& own = where.of(who_);
    std::size_t read_by_others = where.members.size() == 1 ? where.posts.size() : 0;
    for (const auto& [member, theirs] : where.memberships)
        if (member != &who_)
            read_by_others = std::max(read_by_others, theirs.read);
    const auto mentions = std::ranges::count_if(where.posts, [&](const post& p) { return is_called_by(p); });
    tl::object result("dialog", {{"peer", peer(where)},
                                 {"top_message", id_at(where, where.posts.size())},
                                 {"read_inbox_max_id", id_at(where, own.read)},
                                 {"read_outbox_max_id", id_at(where, read_by_others)},
                                 {"unread_count", unread_in(where)},
                                 {"unread_mentions_count", mentions},
                                 {"notify_settings", own.notify},
                                 {"unread_mark", own.is_marked_unread},
                                 {"draft", own.draft}});
    const auto pins = who_.pins.find(own.folder);
    if (pins != who_.pins.end() && std::ranges::find(pins->second, &where) != pins->second.end())
        result.set("pinned", true);
    if (own.folder != 0)
        result.set("folder_id", own.folder);
    if (where.is_channel())
        result.set("pts", where.log.pts);
    return result;
}

// --- messages ---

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

tl::value view::reply_header(const chat& where, const post& what) const
{
    if (what.reply_to == nullptr && what.thread == 0)
        return {};
    const int reply_to = what.reply_to == nullptr ? what.thread : number_of(where, *what.reply_to).id;
    tl::object header("messageReplyHeader", {{"reply_to_msg_id", reply_to}});
    if (what.thread != 0 && what.thread != reply_to)
        header.set("reply_to_top_id", what.thread);
    if (what.thread != 0 && where.is_forum())
        header.set("forum_topic", true);
    if (!what.quote.empty()) {
        header.set("quote", true);
        header.set("quote_text", what.quote);
    }
    return header;
}

tl::value view::message(const chat& where, const post& what) const
{
    const bool is_service = !what.action.is_absent();
    tl::object result(is_service ? "messageService" : "message", {{"id", number_of(where, what).id},
                                                                  {"peer_id", peer(where)},
                                                                  {"date", what.date},
                                                                  {"reply_to", reply_header(where, what)}});
    if (where.what == chat::kind::channel)
        result.set("post", true);
    else if (where.what != chat::kind::dialogue || what.from == &who_)
        result.set("from_id", peer_user(*what.from));
    // One's own notes count as received.
    if (what.from == &who_ && where.members.size() > 1 && where.what != chat::kind::channel)
        result.set("out", true);
    if (what.mentioned.contains(&who_)) {
        result.set("mentioned", true);
        result.set("media_unread", is_called_by(what));
    }
    if (is_service) {
        result.set("action", what.action);
        return result;
    }
    result.set("message", what.text);
    result.set("entities", what.entities);
    if (what.file != nullptr)
        result.set("media", media(*what.file));
    if (what.edit_date != 0)
        result.set("edit_date", what.edit_date);
    if (where.what == chat::kind::channel) {
        result.set("views", what.views);
        result.set("forwards", 0);
    }
    return result;
}

// --- whole answers ---

tl::object view::with_names(tl::object answer) const
{
    names found;
    find_names(answer, found);
    tl::list chats;
    for (const std::int64_t id : found.groups)
        if (const chat* const group = all_.find_chat(false, id))
            chats.push_back(chat_object(*group));
    for (const std::int64_t id : found.channels)
        if (const chat* const channel = all_.find_chat(true, id))
            chats.push_back(chat_object(*channel));
    tl::list users;
    for (const std::int64_t id : found.users)
        if (const person* const one = all_.find_person(id))
            users.push_back(knows(*one) ? user(*one) : stranger(*one));
    answer.set("chats", std::move(chats));
    answer.set("users", std::move(users));
    return answer;
}

tl::value view::update(const event& what) const
{
    tl::value result = what.told(*this);
    if (tl::object* const told = result.get<tl::object>(); told != nullptr && what.count != 0) {
        told->set("pts", what.pts);
        told->set("pts_count", what.count);
    }
    return result;
}

tl::value view::news(tl::list updates, std::int32_t date, int seq) const
{
    if (updates.size() == 1)
        if (tl::value brief = short_form(updates.front()); !brief.is_absent())
            return brief;
    return with_names(tl::object("updates", {{"updates", std::move(updates)}, {"date", date}, {"seq", seq}}));
}

telling new_message(chat& where, const post& what)
{
    return [&where, &what](const view& seen) -> tl::value {
        if (!seen.can_read(where, what))
            return {};
        return tl::object(where.is_channel() ? "updateNewChannelMessage" : "updateNewMessage",
                          {{"message", seen.message(where, what)}});
    };
}

telling edited_message(chat& where, const post& what)
{
    return [&where, &what](const view& seen) -> tl::value {
        if (!seen.can_read(where, what))
            return {};
        return tl::object(where.is_channel() ? "updateEditChannelMessage" : "updateEditMessage",
                          {{"message", seen.message(where, what)}});
    };
}

telling moved_to_folders(std::vector<chat*> chats)
{
    return [chats = std::move(chats)](const view& seen) -> tl::value {
        tl::list peers;
        for (const chat* where : chats)
            peers.push_back(
                tl::object("folderPeer", {{"peer", seen.peer(*where)}, {"folder_id", where->of(seen.who()).folder}}));
        return tl::object("updateFolderPeers", {{"folder_peers", peers}});
    };
}
