// Groups and channels: what they are called, who is there, joining and leaving.
#include <algorithm>

#include "methods.hpp"
#include "text.hpp"

namespace {

tl::value allowed_reactions(const chat& where)
{
    // An empty list of reactions means that every one is allowed, so a chat has no way here to
    // allow none at all.
    if (where.reactions.empty())
        return tl::object("chatReactionsAll");
    tl::list some;
    for (const std::string& emoji : where.reactions)
        some.push_back(tl::object("reactionEmoji", {{"emoticon", emoji}}));
    return tl::object("chatReactionsSome", {{"reactions", some}});
}

// Absent when nothing is pinned.
tl::value latest_pin(const view& seen, const chat& where)
{
    // A pin belongs to a message log, not to the post alone, so the test asks for the log through
    // which this viewer reads the chat. The first hit is the latest pin because posts_of runs from
    // the newest post to the oldest.
    for (const post* each : seen.posts_of(where))
        if (each->pinned_in.contains(&seen.log_of(where)))
            return seen.number_of(where, *each).id;
    return {};
}

tl::value get_full_chat(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    // A basic group arrives as a bare chat_id. It is wrapped as an inputPeerChat so that chat_of
    // can resolve it like any other peer.
    const chat& group = seen.chat_of(tl::object("inputPeerChat", {{"chat_id", call["chat_id"]}}));
    tl::list members;
    for (const person* member : group.members) {
        tl::object entry("chatParticipant", {{"user_id", member->id}});
        // The maker has neither an inviter nor a date. Everybody else counts as invited by him on
        // the day of the first post, since no date of joining is kept; the group must therefore
        // have at least one post.
        if (member == group.maker())
            entry.name = "chatParticipantCreator";
        else
            entry.fields.insert(entry.fields.end(),
                                {{"inviter_id", group.maker()->id}, {"date", group.posts.front().date}});
        members.push_back(entry);
    }
    tl::object full("chatFull",
                    {{"id", group.id},
                     {"participants", tl::object("chatParticipants",
                                                 {{"chat_id", group.id}, {"participants", members}, {"version", 1}})},
                     {"notify_settings", group.of(who.user()).notify},
                     {"pinned_msg_id", latest_pin(seen, group)},
                     {"available_reactions", allowed_reactions(group)}});
    // Folder 0 is told by leaving the field out.
    if (const int folder = group.of(who.user()).folder; folder != 0)
        full.set("folder_id", folder);
    return seen.with_names(tl::object("messages.chatFull", {{"full_chat", full}}));
}

std::int64_t online_in(const chat& where)
{
    return std::ranges::count_if(where.members,
                                 [](const person* member) { return member->status.name() == "userStatusOnline"; });
}

tl::value get_full_channel(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& channel = seen.chat_of(call["channel"]);
    const tl::value dialog = seen.dialog(channel);
    // The view of the participants follows the kind alone: it is on for a supergroup and off for a
    // channel, where get_participants turns away all but the maker.
    tl::object full("channelFull", {{"id", channel.id},
                                    {"participants_count", channel.members.size()},
                                    {"online_count", online_in(channel)},
                                    {"can_view_participants", channel.what == chat::kind::supergroup},
                                    {"chat_photo", tl::object("photoEmpty")},
                                    {"pinned_msg_id", latest_pin(seen, channel)},
                                    {"available_reactions", allowed_reactions(channel)}});
    if (channel.linked != nullptr)
        full.set("linked_chat_id", channel.linked->id);
    // Searches backwards for the caller's own latest post, comparing addresses of persons. The end
    // means that he has never written here.
    const auto last = std::ranges::find(channel.posts.rbegin(), channel.posts.rend(), &who.user(), &post::from);
    if (channel.slow_mode != 0)
        full.set("slowmode_seconds", channel.slow_mode);
    // With a slow mode of 10 seconds and a last post at 1000, the next may go out at 1010. The
    // date is sent even if it has already passed.
    if (channel.slow_mode != 0 && last != channel.posts.rend())
        full.set("slowmode_next_send_date", last->date + channel.slow_mode);
    // The reading state is taken over from the dialog instead of being worked out again, so that
    // this answer and a list of dialogs can't disagree.
    for (const char* const name :
         {"read_inbox_max_id", "read_outbox_max_id", "unread_count", "notify_settings", "folder_id", "pts"})
        full.set(name, dialog[name]);
    tl::object answer = seen.with_names(tl::object("messages.chatFull", {{"full_chat", full}}));
    answer.set("chats", tl::list{seen.chat_object(channel)});
    return answer;
}

// The order of the tests matters: a maker who looks at himself comes out as the creator, not as
// "self".
tl::value participant(const view& seen, const chat& channel, const person& member)
{
    const tl::value user_id(member.id);
    if (&member == channel.maker())
        return tl::object("channelParticipantCreator",
                          {{"user_id", user_id}, {"admin_rights", tl::object("chatAdminRights")}});
    // The first post's date stands in for the day of joining, so a channel without posts must not
    // get here.
    const std::int32_t date = channel.posts.front().date;
    if (&member == &seen.who())
        return tl::object("channelParticipantSelf",
                          {{"user_id", user_id}, {"inviter_id", channel.maker()->id}, {"date", date}});
    return tl::object("channelParticipant", {{"user_id", user_id}, {"date", date}});
}

tl::value get_participants(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& channel = seen.chat_of(call["channel"]);
    // In a broadcast channel only the maker may see who is there; in a supergroup this test stops
    // nobody.
    if (channel.what == chat::kind::channel && channel.maker() != &who.user())
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    const std::string& words = call["filter"]["q"].text();
    std::vector<const person*> found;
    // First and last name are joined by a space before the search, so the words may run across
    // both. The username is searched by itself.
    for (const person* member : channel.members)
        if (holds(member->first_name + ' ' + member->last_name, words) || holds(member->username, words))
            found.push_back(member);
    // Counted before the page is cut, so the caller learns the total: with 5 found, an offset of 4
    // and a page of 3, one person is returned and the count is 5.
    const std::size_t count = found.size();
    // An offset behind the end is pulled back to the end and gives an empty page. So does a
    // negative one, which turns into a huge number when cast.
    const auto offset = std::min(static_cast<std::size_t>(call["offset"].number()), count);
    found.erase(found.begin(), found.begin() + static_cast<std::ptrdiff_t>(offset));
    // The minimum keeps resize from growing the list, which would add null pointers for the loop
    // below to dereference.
    found.resize(std::min(found.size(), static_cast<std::size_t>(page_size(call))));
    tl::list members;
    tl::list users;
    for (const person* member : found) {
        members.push_back(participant(seen, channel, *member));
        users.push_back(seen.user(*member));
    }
    return tl::object("channels.channelParticipants", {{"count", count}, {"participants", members}, {"users", users}});
}

tl::value get_onlines(caller& who, const tl::value& call)
{
    return tl::object("chatOnlines", {{"onlines", online_in(who.sees().chat_of(call["peer"]))}});
}

// --- joining ---

void join(person& who, chat& where)
{
    where.members.push_back(&who);
    // What was written before isn't news.
    where.of(who).read = where.posts.size();
}

// What each of them hears beside the message that says so.
void tell_of_channel(caller& who, person& member, const chat& channel)
{
    const tl::object update("updateChannel", {{"channel_id", channel.id}});
    // The function carries its own copy of the update, so it holds no reference to this call's
    // variables, however late it runs.
    who.all.tell(member, [update](const view&) { return update; });
}

tl::value join_channel(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& channel = seen.chat_of(call["channel"]);
    if (channel.has(who.user()))
        throw refusal{400, "USER_ALREADY_PARTICIPANT"};
    // Somebody banned can't come back by himself; only being added by a member, in add_user, lifts
    // the ban.
    if (channel.banned.contains(&who.user()))
        throw refusal{400, "CHANNEL_PRIVATE"};
    join(who.user(), channel);
    tell_of_channel(who, who.user(), channel);
    // Joining a broadcast channel writes no message there, so the bare update is the whole answer.
    // In a supergroup the message about the newcomer is written and its updates are returned.
    if (channel.what == chat::kind::channel)
        return seen.news({tl::object("updateChannel", {{"channel_id", channel.id}})}, who.all.log_date());
    return write_post(
        who, channel,
        {.from = &who.user(), .action = tl::object("messageActionChatAddUser", {{"users", tl::list{who.user().id}}})});
}

// Shared by basic groups and channels. Any member may add somebody, not just the maker, and adding
// also takes the person off the list of the banned.
tl::value add_user(caller& who, chat& where, person& added)
{
    if (!where.has(who.user()))
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    if (where.has(added))
        throw refusal{400, "USER_ALREADY_PARTICIPANT"};
    where.banned.erase(&added);
    // Has to come before the message below: join marks as read what exists so far. With 5 posts
    // the mark stands at 5, and the message that announces him is the sixth.
    join(added, where);
    // In a basic group the message alone tells him; a channel also needs its own update.
    if (where.is_channel())
        tell_of_channel(who, added, where);
    const tl::value updates = write_post(
        who, where,
        {.from = &who.user(), .action = tl::object("messageActionChatAddUser", {{"users", tl::list{added.id}}})});
    return tl::object("messages.invitedUsers", {{"updates", updates}});
}

tl::value add_chat_user(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    return add_user(who, seen.chat_of(tl::object("inputPeerChat", {{"chat_id", call["chat_id"]}})),
                    seen.person_of(call["user_id"]));
}

tl::value invite_to_channel(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    // Exactly one person per call is supported. The test also protects the front() below from an
    // empty list.
    if (call["users"].items().size() != 1)
        throw refusal{501, "NOT_IMPLEMENTED"};
    return add_user(who, seen.chat_of(call["channel"]), seen.person_of(call["users"].items().front()));
}

// --- the title ---

tl::value rename(caller& who, chat& where, const std::string& title)
{
    // Any member may rename a basic group, but only the maker a channel or supergroup.
    if (!where.has(who.user()) || (where.is_channel() && where.maker() != &who.user()))
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    if (title.empty())
        throw refusal{400, "CHAT_TITLE_EMPTY"};
    // The exchange stores the new title and hands back the old one. If both are equal, nothing has
    // really changed, so the refusal leaves the chat as it was.
    if (std::exchange(where.title, title) == title)
        throw refusal{400, "CHAT_NOT_MODIFIED"};
    return write_post(who, where,
                      {.from = &who.user(), .action = tl::object("messageActionChatEditTitle", {{"title", title}})});
}

tl::value edit_chat_title(caller& who, const tl::value& call)
{
    return rename(who, who.sees().chat_of(tl::object("inputPeerChat", {{"chat_id", call["chat_id"]}})),
                  call["title"].text());
}

tl::value edit_title(caller& who, const tl::value& call)
{
    return rename(who, who.sees().chat_of(call["channel"]), call["title"].text());
}

// --- leaving ---

void check_member(const person& who, const chat& where)
{
    if (!where.has(who))
        throw refusal{400, "USER_NOT_PARTICIPANT"};
}

void leave(person& who, chat& where)
{
    std::erase(where.members, &who);
    // The pin sits in the list of the folder where this person keeps the chat. Without this step
    // his pinned chats would still name one that he has left; if it isn't pinned, nothing happens.
    std::erase(who.pins[where.of(who).folder], &where);
}

tl::value leave_channel(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& channel = seen.chat_of(call["channel"]);
    check_member(who.user(), channel);
    // Unlike delete_chat_user, this writes no message in the chat; the others aren't told.
    leave(who.user(), channel);
    const tl::object update("updateChannel", {{"channel_id", channel.id}});
    who.tell_own(update);
    return seen.news({update}, who.all.log_date());
}

// The others see it as the last that he did there.
tl::value delete_chat_user(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& group = seen.chat_of(tl::object("inputPeerChat", {{"chat_id", call["chat_id"]}}));
    person& leaver = seen.person_of(call["user_id"]);
    check_member(leaver, group);
    // Everybody may take himself out; taking out somebody else is for the maker.
    if (&leaver != &who.user() && group.maker() != &who.user())
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    // Written while the leaver is still among the members. Only then is he removed, which is why
    // the names are put on the answer once more at the end.
    const tl::value answer = write_post(
        who, group,
        {.from = &who.user(), .action = tl::object("messageActionChatDeleteUser", {{"user_id", leaver.id}})});
    leave(leaver, group);
    // With the group as it is without him.
    return seen.with_names(*answer.get<tl::object>());
}

// Who may not even read there is out.
tl::value edit_banned(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& channel = seen.chat_of(call["channel"]);
    person& member = seen.person_of(call["participant"]);
    // A banned person is no longer a member, so a second call for him is refused here.
    check_member(member, channel);
    if (channel.maker() != &who.user())
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    const tl::object update("updateChannel", {{"channel_id", channel.id}});
    // Of all the rights only view_messages has an effect. With others set, the member stays and
    // the caller still gets his update.
    if (call["banned_rights"]["view_messages"].truth()) {
        // Leaving goes with the ban, so nobody is both a member and banned. join_channel and
        // add_user keep to the same rule from their side.
        leave(member, channel);
        channel.banned.insert(&member);
        tell_of_channel(who, member, channel);
    }
    return seen.news({update}, who.all.log_date());
}

tl::value toggle_slow_mode(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& group = seen.chat_of(call["channel"]);
    if (group.maker() != &who.user())
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    // Zero switches it off: get_full_channel then leaves out both slow mode fields.
    group.slow_mode = static_cast<int>(call["seconds"].number());
    const tl::object update("updateChannel", {{"channel_id", group.id}});
    return seen.news({update}, who.all.log_date());
}

// Without topics, its messages stand in one row.
tl::value toggle_forum(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& group = seen.chat_of(call["channel"]);
    if (group.maker() != &who.user())
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    if (group.is_forum() == call["enabled"].truth())
        throw refusal{400, "CHAT_NOT_MODIFIED"};
    // The switch is made through the topics alone. Turning it off drops them all, and turning it
    // on again starts with just the topic "General", number 1.
    if (group.is_forum())
        group.topics.clear();
    else
        group.topics.push_back({1, "General", &who.user(), static_cast<std::int32_t>(who.all.now())});
    const tl::object update("updateChannel", {{"channel_id", group.id}});
    for (person* const member : group.members)
        who.all.tell(*member, [update](const view&) { return update; });
    return seen.news({update}, who.all.log_date());
}

tl::value edit_default_rights(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& group = seen.chat_of(call["peer"]);
    if (group.maker() != &who.user())
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    // The call gives the whole set, not a change to it. If send_docs was denied and the call now
    // bans only send_media, send_docs is allowed again.
    group.denied.clear();
    for (const char* const right : {"send_messages", "send_media", "send_photos", "send_docs"})
        if (call["banned_rights"][right].truth())
            group.denied.insert(right);
    // Passes on the rights as they came, including those that the loop above doesn't keep.
    const tl::object update(
        "updateChatDefaultBannedRights",
        {{"peer", seen.peer(group)}, {"default_banned_rights", call["banned_rights"]}, {"version", 1}});
    for (person* const member : group.members)
        who.all.tell(*member, [update](const view&) { return update; });
    return seen.news({update}, who.all.log_date());
}

// The group stays as it was, with a last word in it; all of its people go on in the new one.
tl::value migrate_chat(caller& who, const tl::value& call)
{
    // The new id is derived from the old one: group 12 becomes supergroup 7012. No other chat may
    // already have that number.
    constexpr std::int64_t first_moved = 7000;
    const view seen = who.sees();
    chat& group = seen.chat_of(tl::object("inputPeerChat", {{"chat_id", call["chat_id"]}}));
    // A group moves only once; after that moved_to is set and every further try is refused.
    if (group.maker() != &who.user() || group.moved_to != nullptr)
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    // Only the title and members are carried over; settings such as slow mode or denied rights
    // start from their defaults. Both group and the address of the new chat are used afterwards,
    // so the container must keep references valid when it grows.
    chat& fresh = who.all.people.chats().emplace_back(chat{
        .what = chat::kind::supergroup, .id = first_moved + group.id, .title = group.title, .members = group.members});
    // First, since a chat without a message has no date.
    tl::value result = write_post(
        who, fresh,
        {.from = &who.user(),
         .action = tl::object("messageActionChannelMigrateFrom", {{"title", group.title}, {"chat_id", group.id}})});
    group.moved_to = &fresh;
    const tl::object update("updateChannel", {{"channel_id", fresh.id}});
    for (person* const member : fresh.members)
        who.all.tell(*member, [update](const view&) { return update; });
    // The answer to this last message is dropped; the caller gets the one from the new supergroup.
    write_post(who, group,
               {.from = &who.user(), .action = tl::object("messageActionChatMigrateTo", {{"channel_id", fresh.id}})});
    return result;
}

// The handlers can't be named from outside this namespace, so a new one is reached only after it
// is entered here.
constexpr method_entry entries[] = {
    {"channels.editBanned", edit_banned},
    {"channels.editTitle", edit_title},
    {"channels.getFullChannel", get_full_channel},
    {"channels.getParticipants", get_participants},
    {"channels.inviteToChannel", invite_to_channel},
    {"channels.joinChannel", join_channel},
    {"channels.leaveChannel", leave_channel},
    {"channels.toggleForum", toggle_forum},
    {"channels.toggleSlowMode", toggle_slow_mode},
    {"messages.addChatUser", add_chat_user},
    {"messages.deleteChatUser", delete_chat_user},
    {"messages.editChatDefaultBannedRights", edit_default_rights},
    {"messages.editChatTitle", edit_chat_title},
    {"messages.getFullChat", get_full_chat},
    {"messages.getOnlines", get_onlines},
    {"messages.migrateChat", migrate_chat},
};

}  // namespace

const method_table group_methods = entries;
