// Pinned messages.
#include <algorithm>

#include "methods.hpp"

namespace {

// Gives a function that makes the update afresh for each reader, with the ids he knows the posts
// by. The chat is held by reference and the posts by pointer, so both must outlive it.
telling pinned_messages(const chat& where, std::vector<const post*> posts, bool is_pinned)
{
    return [=, &where, posts = std::move(posts)](const view& seen) -> tl::value {
        tl::list ids;
        // A reader is not told of posts he can't read, so his list may be shorter than another's.
        for (const post* one : posts)
            if (seen.can_read(where, *one))
                ids.emplace_back(seen.number_of(where, *one).id);
        tl::object update("updatePinnedMessages", {{"pinned", is_pinned}, {"messages", ids}});
        if (where.is_channel()) {
            update.name = "updatePinnedChannelMessages";
            update.set("channel_id", where.id);
        } else {
            update.set("peer", seen.peer(where));
        }
        return update;
    };
}

// A pin belongs to a logbook, not to the post as a whole. That is how one side of a dialogue can
// have a post pinned while the other does not.
void set_pinned(post& which, logbook& log, bool is_pinned)
{
    if (is_pinned)
        which.pinned_in.insert(&log);
    else
        which.pinned_in.erase(&log);
}

// All see it, but for a dialogue where somebody pins for himself. They also get a message of it.
tl::value update_pinned_message(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& where = seen.chat_of(call["peer"]);
    post& which = seen.post_of(where, call["id"].number());
    // Any member may pin, except in a broadcast channel, where only its maker may.
    if (!where.has(who.user()) || (where.what == chat::kind::channel && where.maker() != &who.user()))
        throw refusal{400, "CHAT_ADMIN_REQUIRED"};
    const bool is_pinned = !call["unpin"].truth();
    const telling told = pinned_messages(where, {&which}, is_pinned);
    // Judged by the caller's own log alone: pinning what is pinned there, or unpinning what is
    // not, is refused.
    if (which.pinned_in.contains(&seen.log_of(where)) == is_pinned)
        throw refusal{400, "CHAT_NOT_MODIFIED"};
    // The flag counts only in a dialogue; elsewhere the pin goes to all logs.
    if (where.what == chat::kind::dialogue && call["pm_oneside"].truth()) {
        set_pinned(which, who.user().log, is_pinned);
        return who.report(told);
    }
    for (logbook* const log : where.logs())
        set_pinned(which, *log, is_pinned);
    // Noted before tell and publish, so that news_since starts at the events they add.
    const std::size_t begin = seen.log_of(where).events.size();
    who.all.tell(where, told, 1, &who.from);
    // Only pinning leaves a service message, which replies to the pinned post.
    if (is_pinned)
        who.all.publish(where,
                        {.from = &who.user(),
                         .reply_to = &which,
                         .action = tl::object("messageActionPinMessage"),
                         .is_silent = call["silent"].truth()},
                        &who.from);
    return who.news_since(seen.log_of(where), begin);
}

tl::value unpin_all(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& where = seen.chat_of(call["peer"]);
    std::vector<const post*> unpinned;
    // Clears the pins in every log, one-sided ones of the other person included.
    for (post& each : where.posts)
        if (!each.pinned_in.empty()) {
            each.pinned_in.clear();
            unpinned.push_back(&each);
        }
    // Taken before the vector is moved into the telling below. A count of 0 tells nobody.
    const auto count = static_cast<int>(unpinned.size());
    if (count != 0)
        who.all.tell(where, pinned_messages(where, std::move(unpinned), false), count, &who.from);
    return affected(who, "messages.affectedHistory", count);
}

constexpr method_entry entries[] = {
    {"messages.unpinAllMessages", unpin_all},
    {"messages.updatePinnedMessage", update_pinned_message},
};

}  // namespace

const method_table pin_methods = entries;
