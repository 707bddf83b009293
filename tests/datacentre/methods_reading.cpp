// What somebody has read, and what others see him do.
#include <algorithm>

#include "methods.hpp"

namespace {

// The same for whoever is told, who may have other ids.
telling read_update(const char* name, const chat& where, std::size_t place)
{
    // The place is a position in the chat, the same for all, and becomes an id only here, in the
    // numbering of whoever is told. The name is kept as a bare pointer, so it must outlive the
    // function; the callers pass literals.
    return [=, &where](const view& seen) -> tl::value {
        tl::object update(name, {{"max_id", seen.id_at(where, place)}});
        if (where.is_channel())
            update.set("channel_id", where.id);
        else
            update.set("peer", seen.peer(where));
        // Updates for the writers end here. What follows concerns the reader's own unread
        // messages, folder and channel state, and goes only with the Inbox names.
        if (!update.name.ends_with("Inbox"))
            return update;
        update.set("still_unread_count", seen.unread_in(where));
        if (where.is_channel())
            update.set("pts", where.log.pts);
        if (const int folder = where.of(seen.who()).folder; folder != 0)
            update.set("folder_id", folder);
        return update;
    };
}

// False when all of it was read before.
bool read_up_to(caller& who, chat& where, std::int64_t max_id)
{
    const view seen = who.sees();
    // The id is in the caller's numbering, while the read mark is a place in the chat.
    const std::size_t place = seen.place_of(where, max_id);
    std::size_t& read = where.of(who.user()).read;
    // The mark only moves forward. With a mark of 5, a place of 3 or 5 changes nothing and tells
    // nobody, and a place of 8 goes on.
    if (place <= read)
        return false;
    // Gathered while the old mark is still there, since only writers of the newly read posts are
    // told.
    const std::set<person*> writers = writers_between(seen, where, read, place);
    // A reference into the membership, so this stores the new mark. It comes before the telling
    // because the update asks for the unread count when it is made.
    read = place;
    // Channels don't count who has read what.
    const int count = where.is_channel() ? 0 : 1;
    who.all.tell(who.user(),
                 read_update(where.is_channel() ? "updateReadChannelInbox" : "updateReadHistoryInbox", where, place),
                 count, &who.from);
    // In a broadcast channel the writers hear nothing. Other chats for which is_channel holds get
    // here too, which is why the name is chosen once more below.
    if (where.what != chat::kind::channel)
        for (person* const writer : writers)
            who.all.tell(
                *writer,
                read_update(where.is_channel() ? "updateReadChannelOutbox" : "updateReadHistoryOutbox", where, place),
                count);
    return true;
}

tl::value read_history(caller& who, const tl::value& call)
{
    chat& where = who.sees().chat_of(call["peer"]);
    // Channels go through read_channel, which answers with a plain true instead of a count.
    if (where.is_channel())
        throw refusal{400, "PEER_ID_INVALID"};
    // The same count that read_up_to told the caller's other sessions: 1 when the mark moved, 0
    // when all was read before.
    const bool is_news = read_up_to(who, where, call["max_id"].number());
    return affected(who, "messages.affectedMessages", is_news ? 1 : 0);
}

tl::value read_channel(caller& who, const tl::value& call)
{
    read_up_to(who, who.sees().chat_of(call["channel"]), call["max_id"].number());
    return true;
}

// --- mentions ---

tl::value read_message_contents(caller& who, const tl::value& call)
{
    // The ids are looked up in the caller's own log, so the call needs no peer. Ids not found
    // there are skipped.
    const auto& messages = who.user().log.messages;
    for (const tl::value& id : call["id"].items())
        if (const auto found = messages.find(static_cast<int>(id.number())); found != messages.end())
            found->second.what->heard_by.insert(&who.user());
    // The ids are copied into the function as the call gave them, those that were not found
    // included.
    who.report([ids = call["id"]](const view&) {
        return tl::object("updateReadMessagesContents", {{"messages", ids}});
    });
    return affected(who, "messages.affectedMessages", 1);
}

tl::value read_channel_contents(caller& who, const tl::value& call)
{
    // Here the ids mean something only within the channel, so they are looked up through it and
    // not in the caller's log.
    const view seen = who.sees();
    const chat& where = seen.chat_of(call["channel"]);
    for (const tl::value& id : call["id"].items())
        if (post* const found = seen.find_post(where, id.number()))
            found->heard_by.insert(&who.user());
    who.tell_own(tl::object("updateChannelReadMessagesContents", {{"channel_id", where.id}, {"messages", call["id"]}}));
    return true;
}

tl::value read_mentions(caller& who, const tl::value& call)
{
    chat& where = who.sees().chat_of(call["peer"]);
    const auto topic = call["top_msg_id"].number();
    // A topic of 0 takes the whole chat, another one only the posts that is_in counts to it.
    // Adding the caller to heard_by twice does no harm, as it is a set.
    for (post& each : where.posts)
        if (topic == 0 || is_in(where, topic, each))
            each.heard_by.insert(&who.user());
    return affected(who, "messages.affectedHistory", 0);
}

// Of a small group, who has read a message of the caller's.
tl::value get_read_participants(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& where = seen.chat_of(call["peer"]);
    const post& what = seen.post_of(where, call["msg_id"].number());
    // Dialogues and broadcast channels are refused, which leaves the kinds of group.
    if (where.what == chat::kind::dialogue || where.what == chat::kind::channel)
        throw refusal{400, "PEER_ID_INVALID"};
    tl::list readers;
    // The author is left out of his own readers. The date given is the time of the call, not the
    // time of reading.
    for (const person* member : where.members)
        if (member != what.from && where.of(*member).read >= what.place)
            readers.push_back(tl::object("readParticipantDate", {{"user_id", member->id}, {"date", who.all.now()}}));
    return readers;
}

// --- what others see at once ---

// Everybody who has a reason to know.
tl::value update_status(caller& who, const tl::value& call)
{
    constexpr int minutes_online = 5;
    person& user = who.user();
    // Read once, so that the stored status and the update agree. Online lasts 5 * 60 = 300 seconds
    // from now unless it is renewed.
    const std::uint32_t now = who.all.now();
    if (call["offline"].truth())
        user.status = tl::object("userStatusOffline", {{"was_online", now}});
    else
        user.status = tl::object("userStatusOnline", {{"expires", now + minutes_online * 60}});
    const tl::object update("updateUserStatus", {{"user_id", user.id}, {"status", user.status}});
    // Whether somebody is told depends on his own view knowing this user, not on whom this user
    // knows. The caller himself is passed over.
    for (person& other : who.all.people.people())
        if (&other != &user && view(who.all.people, other).knows(user))
            who.all.mention(other, update);
    return true;
}

tl::value set_typing(caller& who, const tl::value& call)
{
    const chat& where = who.sees().chat_of(call["peer"]);
    check_right(who.user(), where);
    const tl::object from("peerUser", {{"user_id", who.user().id}});
    // The form for a dialogue, replaced below for channels and groups, whose updates must also say
    // which chat it is.
    tl::object update("updateUserTyping", {{"user_id", who.user().id}, {"action", call["action"]}});
    if (where.is_channel())
        update = tl::object("updateChannelUserTyping", {{"channel_id", where.id},
                                                        {"top_msg_id", call["top_msg_id"]},
                                                        {"from_id", from},
                                                        {"action", call["action"]}});
    else if (where.what == chat::kind::group)
        update =
            tl::object("updateChatUserTyping", {{"chat_id", where.id}, {"from_id", from}, {"action", call["action"]}});
    // The same update serves every member, as it holds no message ids of the reader's own.
    for (person* const member : where.members)
        if (member != &who.user())
            who.all.mention(*member, update);
    return true;
}

constexpr method_entry entries[] = {
    {"account.updateStatus", update_status},
    {"channels.readHistory", read_channel},
    {"channels.readMessageContents", read_channel_contents},
    {"messages.getMessageReadParticipants", get_read_participants},
    {"messages.readHistory", read_history},
    {"messages.readMentions", read_mentions},
    {"messages.readMessageContents", read_message_contents},
    {"messages.setTyping", set_typing},
};

}  // namespace

const method_table reading_methods = entries;

// Takes places from begin up to but not including end: 2 and 5 give the posts at 2, 3 and 4. End
// must not exceed the number of posts, since the places aren't checked. Being a set, it names a
// writer of several posts once, and the reader himself is left out.
std::set<person*> writers_between(const view& seen, const chat& where, std::size_t begin, std::size_t end)
{
    std::set<person*> writers;
    for (std::size_t place = begin; place < end; ++place)
        if (where.posts[place].from != &seen.who())
            writers.insert(where.posts[place].from);
    return writers;
}
