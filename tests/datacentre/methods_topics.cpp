// The topics of a forum.
#include <algorithm>
#include <functional>

#include "methods.hpp"

namespace {

// Each handler here gets its chat this way, so a group without topics is refused before anything
// else of the call is looked at.
chat& forum_of(const view& seen, const tl::value& call)
{
    chat& where = seen.chat_of(call["channel"]);
    if (!where.is_forum())
        throw refusal{400, "CHANNEL_FORUM_MISSING"};
    return where;
}

// Keeps the order of posts_of, so the front is the topic's latest post. Both the sorting and
// top_message build on that.
std::vector<const post*> posts_in(const view& seen, const chat& forum, const topic& which)
{
    std::vector<const post*> posts = seen.posts_of(forum);
    std::erase_if(posts, [&](const post* p) { return forum.topic_of(*p) != which.id; });
    return posts;
}

// The posts must be those of this topic and must not be empty, since the front one is read for
// top_message. get_forum_topics drops empty topics before it calls this.
tl::value topic_object(const view& seen, const chat& forum, const topic& which, const std::vector<const post*>& posts)
{
    // A member has one mark for the topic and one for the forum as a whole, and the further one
    // counts: with 4 here and 9 there, the answer names the message at place 9.
    const corner& own = forum.of(seen.who()).in(which.id);
    // Looks for the furthest that anybody else has read. If the others stand at 3, 8 and 5 it
    // becomes 8, and the viewer's own mark is left out, since reading one's own messages says
    // nothing about others.
    std::size_t read_by_others = 0;
    for (const auto& [member, theirs] : forum.memberships)
        if (member != &seen.who())
            read_by_others = std::max(read_by_others, theirs.in(which.id).read);
    return tl::object(
        "forumTopic",
        {{"my", which.maker == &seen.who()},
         {"closed", which.is_closed},
         {"hidden", which.is_hidden},
         {"id", which.id},
         {"date", which.date},
         {"title", which.title},
         {"icon_color", 0x6FB9F0},
         {"top_message", seen.number_of(forum, *posts.front()).id},
         {"read_inbox_max_id", seen.id_at(forum, std::max(own.read, forum.of(seen.who()).read))},
         {"read_outbox_max_id", seen.id_at(forum, read_by_others)},
         {"unread_count", std::ranges::count_if(posts, [&](const post* p) { return seen.is_unread(forum, *p); })},
         {"unread_mentions_count", std::ranges::count_if(posts, [&](const post* p) { return seen.is_called_by(*p); })},
         {"from_id", tl::object("peerUser", {{"user_id", which.maker->id}})},
         {"notify_settings", own.notify},
         {"draft", own.draft}});
}

// The latest first; a page begins behind the topic that the call names.
tl::value get_forum_topics(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& forum = forum_of(seen, call);
    // Keeps a topic's posts beside it, as they're needed three times: to drop empty topics, to
    // sort, and to build the answer.
    struct entry {
        const topic* which;
        std::vector<const post*> posts;
    };
    std::vector<entry> all;
    for (const topic& each : forum.topics)
        all.push_back({&each, posts_in(seen, forum, each)});
    // Goes before the sorting, which reads the front post of every entry.
    std::erase_if(all, [](const entry& e) { return e.posts.empty(); });
    // By the place of the latest post, downwards: topics whose latest posts stand at 12, 40 and 7
    // come out as 40, 12, 7.
    std::ranges::sort(all, std::greater(), [](const entry& e) { return e.posts.front()->place; });
    // Taken before the page is cut, so the client hears of the whole number and not of this
    // page's.
    const std::size_t count = all.size();
    // Drops the named topic and all before it: of 9, 4 and 2, an offset of 4 leaves 2. A topic
    // that isn't in the list leaves an empty page.
    if (const std::int64_t last = call["offset_topic"].number(); last != 0) {
        const auto found = std::ranges::find_if(all, [&](const entry& e) { return e.which->id == last; });
        all.erase(all.begin(), found == all.end() ? found : found + 1);
    }
    std::size_t size = static_cast<std::size_t>(page_size(call));
    // Gives out about half of what would fit, so that a client meets a page shorter than it asked
    // for while more topics follow. With a size of 20 and 7 topics left it's 3. At least one is
    // given, or a client that goes on from the last topic would get nowhere.
    if (who.all.people.withheld.contains("topics"))
        size = std::max<std::size_t>(1, std::min(size, all.size()) / 2);
    // The smaller of the two, since resize would otherwise fill the page up with entries that have
    // no topic.
    all.resize(std::min(all.size(), size));

    tl::list topics;
    tl::list messages;
    for (const entry& each : all) {
        topics.push_back(topic_object(seen, forum, *each.which, each.posts));
        messages.push_back(seen.message(forum, *each.posts.front()));
    }
    return seen.with_names(
        tl::object("messages.forumTopics",
                   {{"count", count}, {"topics", topics}, {"messages", messages}, {"pts", forum.log.pts}}));
}

tl::value create_forum_topic(caller& who, const tl::value& call)
{
    chat& forum = forum_of(who.sees(), call);
    const std::string& title = call["title"].text();
    if (title.empty())
        throw refusal{400, "TOPIC_TITLE_EMPTY"};
    const std::int64_t random_id = call["random_id"].number();
    // Stands before the topic is made, so a repeated call gets the first receipt again and doesn't
    // leave a second topic behind.
    if (tl::value first = sent_before(who, forum, random_id); !first.is_absent())
        return first;
    check_right(who.user(), forum);
    // The topic takes the number after the last one in the forum's log, which is meant for the
    // message written right below. Nothing may be written into this forum between the two.
    forum.topics.push_back({forum.log.last_id + 1, title, &who.user(), static_cast<std::int32_t>(who.all.now())});
    return write_post(who, forum,
                      {.from = &who.user(),
                       .random_id = random_id,
                       .action = tl::object("messageActionTopicCreate", {{"title", title}})});
}

tl::value edit_forum_topic(caller& who, const tl::value& call)
{
    chat& forum = forum_of(who.sees(), call);
    topic* const which = forum.find_topic(call["topic_id"].number());
    if (which == nullptr)
        throw refusal{400, "TOPIC_ID_INVALID"};
    // Either the topic's maker or the forum's may change it; being a member isn't enough.
    if (which->maker != &who.user() && forum.maker() != &who.user())
        throw refusal{403, "CHAT_ADMIN_REQUIRED"};
    // A copy, since the changes are made in place and compared afterwards.
    const topic before = *which;
    tl::object action("messageActionTopicEdit");
    for (const char* const name : {"title", "closed", "hidden"})
        action.set(name, call[name]);
    if (call.has("title"))
        which->title = call["title"].text();
    if (call.has("closed"))
        which->is_closed = call["closed"].truth();
    if (call.has("hidden"))
        which->is_hidden = call["hidden"].truth();
    // Compares values and not fields: closing a closed topic is refused, though the call has the
    // field. By then nothing differs from before, so there's nothing to take back.
    if (which->title == before.title && which->is_closed == before.is_closed && which->is_hidden == before.is_hidden)
        throw refusal{400, "TOPIC_NOT_MODIFIED"};
    // Topic 1 is written as thread 0, just as take_reply does it; topic 5 stays 5.
    return write_post(who, forum, {.from = &who.user(), .thread = which->id == 1 ? 0 : which->id, .action = action});
}

constexpr method_entry entries[] = {
    {"channels.createForumTopic", create_forum_topic},
    {"channels.editForumTopic", edit_forum_topic},
    {"channels.getForumTopics", get_forum_topics},
};

}  // namespace

const method_table topic_methods = entries;
