// Comments, topics, and the answers to a message.
#include <algorithm>

#include "methods.hpp"

namespace {

// Takes what the viewer can see of the chat and drops what lies outside the thread. The order
// stays as posts_of gives it, with the latest in front, and get_discussion_message relies on that
// for its max_id.
std::vector<const post*> posts_in(const view& seen, const thread& which)
{
    std::vector<const post*> posts = seen.posts_of(*which.where);
    std::erase_if(posts, [&](const post* p) { return !is_in(*which.where, which.first, *p); });
    return posts;
}

tl::value get_replies(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const thread which = find_thread(seen, call);
    return page_answer(seen, *which.where, posts_in(seen, which), call);
}

// The message at the root of it all, as it stands in the group.
tl::value get_discussion_message(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const thread which = find_thread(seen, call);
    const std::vector<const post*> posts = posts_in(seen, which);
    // Reading is kept as a place in the chat, for each member and thread, and not as a message id.
    // id_at turns it into the id that this viewer knows.
    const std::size_t read = which.where->of(who.user()).in(which.first).read;
    tl::object result("messages.discussionMessage",
                      {{"messages", tl::list{seen.message(*which.where, seen.post_of(*which.where, which.first))}},
                       {"unread_count", std::ranges::count_if(posts, [&](const post* p) {
                            return p->place > read && p->from != &who.user();
                        })}});
    // The front is the latest answer. Without answers there's no such id, and the field stays out.
    if (!posts.empty())
        result.set("max_id", seen.number_of(*which.where, *posts.front()).id);
    // Place 0 means that nothing was read yet, so there's no id to name.
    if (read != 0)
        result.set("read_inbox_max_id", seen.id_at(*which.where, read));
    return seen.with_names(result);
}

tl::value read_discussion(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const thread which = find_thread(seen, call);
    chat& where = *which.where;
    const std::size_t place = seen.place_of(where, call["read_max_id"].number());
    // A reference into the member's own record, so that the assignment below is what stores the
    // new mark.
    std::size_t& read = where.of(who.user()).in(which.first).read;
    // The mark moves forward alone. With 7 read, a call for place 5 or 7 is answered with true,
    // changes nothing and tells nobody.
    if (place <= read)
        return true;
    // Has to come before the mark moves: read is a reference, and after the assignment both ends
    // of the range would be the same.
    const std::set<person*> writers = writers_between(seen, where, read, place);
    read = place;
    tl::object update(
        "updateReadChannelDiscussionOutbox",
        {{"channel_id", where.id}, {"top_msg_id", which.first}, {"read_max_id", seen.id_at(where, place)}});
    // The lambda holds a copy of the update, so the new name and fields that it gets below don't
    // reach the writers.
    for (person* const writer : writers)
        who.all.tell(*writer, [update](const view&) { return update; });
    update.name = "updateReadChannelDiscussionInbox";
    // Set if the call named the channel's post and not the group's message. The reader's other
    // clients then also learn which post in the channel it belongs to.
    if (which.of_channel != nullptr) {
        update.set("broadcast_id", where.linked->id);
        update.set("broadcast_post", seen.number_of(*where.linked, *which.of_channel).id);
    }
    who.tell_own(update);
    return true;
}

constexpr method_entry entries[] = {
    {"messages.getDiscussionMessage", get_discussion_message},
    {"messages.getReplies", get_replies},
    {"messages.readDiscussion", read_discussion},
};

}  // namespace

const method_table thread_methods = entries;

// In a group the named message is itself the root, and its id is the thread. In a channel the
// thread lives in the linked group, under the id of the post's copy there, and the channel's post
// is handed on as the third field. Callers must therefore use the chat in the result, not the one
// that the call named.
thread find_thread(const view& seen, const tl::value& call)
{
    chat& where = seen.chat_of(call["peer"]);
    const post& first = seen.post_of(where, call["msg_id"].number());
    if (where.what != chat::kind::channel)
        return {&where, static_cast<int>(call["msg_id"].number())};
    // A channel's post without a copy in the group has no comments to show.
    if (first.discussion == nullptr)
        throw refusal{400, "MSG_ID_INVALID"};
    return {where.linked, seen.number_of(*where.linked, *first.discussion).id, &first};
}

// A topic begins with the message that made it.
bool is_in(const chat& where, std::int64_t thread, const post& one)
{
    // Outside forums a post carries the id of its root. take_reply gives that number to the
    // answers, so a root with thread 0 isn't counted among its own answers. In a forum topic_of
    // decides.
    return thread == (where.is_forum() ? where.topic_of(one) : one.thread);
}
