// Messages that wait for their date.
#include <algorithm>

#include "methods.hpp"
#include "text.hpp"

namespace {

using queue = std::vector<scheduled_post>;

tl::value scheduled_message(const view& seen, const chat& where, const scheduled_post& one)
{
    // Drawn like any message, and then given the id it has in the owner's queue, by which the
    // client names it until it is sent.
    tl::value result = seen.message(where, one.what);
    result.get<tl::object>()->set("id", one.id);
    return result;
}

tl::object new_scheduled(const view& seen, const chat& where, const scheduled_post& one)
{
    return tl::object("updateNewScheduledMessage", {{"message", scheduled_message(seen, where, one)}});
}

// To the owner's devices: these are gone, and became these others.
tl::object deleted(const view& seen, const chat& where, const tl::list& ids, const tl::list& sent)
{
    // Without sent messages the field is left out, which is how deleting differs from sending.
    tl::object update("updateDeleteScheduledMessages", {{"peer", seen.peer(where)}, {"messages", ids}});
    if (!sent.empty())
        update.set("sent_messages", sent);
    return update;
}

// Those that the call names, taken out of the queue.
queue take_named(queue& waiting, const tl::value& call)
{
    queue taken;
    for (const tl::value& id : call["id"].items()) {
        const auto found = std::ranges::find(waiting, id.number(), &scheduled_post::id);
        if (found == waiting.end())
            throw refusal{400, "MESSAGE_ID_INVALID"};
        // Moved out before the erase, which closes the gap and makes the iterator invalid.
        taken.push_back(std::move(*found));
        waiting.erase(found);
    }
    return taken;
}

// Tells the owner's devices but for one, and gives that one's update.
tl::object send_now(centre& all, person& owner, chat& where, queue posts, const session* from)
{
    // The two lists run side by side: the post at a position in the first has its new id at the
    // same position in the second.
    tl::list ids;
    tl::list sent;
    // The view is the owner's and not a caller's, because send_due gets here without any call.
    const view seen(all.people, owner);
    for (scheduled_post& next : posts) {
        ids.emplace_back(next.id);
        next.what.was_scheduled = true;
        // Published one at a time in the order of the queue given. Only publishing gives a post
        // its real place in the chat, so the new id is asked for afterwards.
        sent.emplace_back(seen.number_of(where, all.publish(where, std::move(next.what))).id);
    }
    const tl::object update = deleted(seen, where, ids, sent);
    // With no session given, as from send_due, there is no device to leave out.
    all.tell(
        owner, [update](const view&) { return update; }, 0, from);
    return update;
}

// --- methods ---

tl::value get_scheduled(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& where = seen.chat_of(call["peer"]);
    // A copy, so that the filter and the sort below leave the real queue alone.
    queue waiting = where.of(who.user()).scheduled;
    const tl::list& ids = call["id"].items();
    // Two methods share this handler: with ids it keeps only those named, and without them it
    // gives the whole queue.
    if (!ids.empty())
        std::erase_if(waiting, [&](const scheduled_post& one) {
            return std::ranges::none_of(ids, [&](const tl::value& id) { return id.number() == one.id; });
        });
    // Latest date first: 10, 30, 20 becomes 30, 20, 10. Posts of the same date keep the order they
    // were queued in.
    std::ranges::stable_sort(waiting, std::greater(), [](const scheduled_post& one) { return one.what.date; });
    tl::list messages;
    for (const scheduled_post& one : waiting)
        messages.push_back(scheduled_message(seen, where, one));
    return seen.with_names(tl::object("messages.messages", {{"messages", messages}}));
}

tl::value send_scheduled(caller& who, const tl::value& call)
{
    chat& where = who.sees().chat_of(call["peer"]);
    // The posts leave the queue before they are published, so that send_due can't find them there
    // again.
    queue posts = take_named(where.of(who.user()).scheduled, call);
    return who.sees().news({send_now(who.all, who.user(), where, std::move(posts), &who.from)}, who.all.log_date());
}

tl::value delete_scheduled(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& where = seen.chat_of(call["peer"]);
    // The returned posts are dropped, and that is the deletion.
    take_named(where.of(who.user()).scheduled, call);
    const tl::object update = deleted(seen, where, call["id"].items(), {});
    who.tell_own(update);
    return seen.news({update}, who.all.log_date());
}

constexpr method_entry entries[] = {
    {"messages.deleteScheduledMessages", delete_scheduled},
    {"messages.getScheduledHistory", get_scheduled},
    {"messages.getScheduledMessages", get_scheduled},
    {"messages.sendScheduledMessages", send_scheduled},
};

}  // namespace

const method_table scheduling_methods = entries;

// Each post is answered with two updates: one that ties its random_id to its id in the queue, and
// one with the message.
tl::value schedule(caller& who, chat& where, std::vector<post> posts, std::int32_t date)
{
    const view seen = who.sees();
    membership& own = where.of(who.user());
    tl::list numbers;
    tl::list updates;
    for (post& next : posts) {
        // A repeated random_id finds the post already waiting, so a call sent twice queues nothing
        // new and gets the same id again. The waiting post keeps its earlier date.
        auto known = std::ranges::find_if(
            own.scheduled, [&](const scheduled_post& one) { return one.what.random_id == next.random_id; });
        if (known == own.scheduled.end()) {
            next.date = date;
            // The counter belongs to this membership and only goes up, so an id isn't used again
            // after its post has left the queue.
            own.scheduled.push_back({++own.last_scheduled, std::move(next)});
            // Adding to the vector can move its elements, so the iterator must be taken anew.
            known = own.scheduled.end() - 1;
            who.tell_own(new_scheduled(seen, where, *known));
        }
        numbers.push_back(tl::object("updateMessageID", {{"id", known->id}, {"random_id", known->what.random_id}}));
        updates.push_back(new_scheduled(seen, where, *known));
    }
    who.all.expect_due(date);
    // All the ids go before the messages, so that the client can match a message to what it sent.
    numbers.insert(numbers.end(), updates.begin(), updates.end());
    return seen.news(numbers, who.all.log_date());
}

tl::value edit_scheduled(caller& who, chat& where, const tl::value& call)
{
    const view seen = who.sees();
    queue& waiting = where.of(who.user()).scheduled;
    const auto found = std::ranges::find(waiting, call["id"].number(), &scheduled_post::id);
    if (found == waiting.end())
        throw refusal{400, "MESSAGE_ID_INVALID"};
    // Without a new text only the date changes. The text is checked before anything is written, so
    // one that is refused leaves the post as it was.
    if (call.has("message")) {
        check_text(call["message"].text(), found->what.file != nullptr);
        found->what.entities = entities_of(seen, call["message"].text(), call["entities"]);
        found->what.text = call["message"].text();
    }
    found->what.date = static_cast<std::int32_t>(call["schedule_date"].number());
    // The new date may be earlier than those already expected, so it has to be announced again.
    who.all.expect_due(found->what.date);
    const tl::object update = new_scheduled(seen, where, *found);
    who.tell_own(update);
    return seen.news({update}, who.all.log_date());
}

// Goes through every member's queue in every chat, since each member has one of his own.
void send_due(centre& all)
{
    // Read once, as the copying and the erasing below must agree on what is due. At 100, posts
    // dated 90 and 100 are sent and one dated 110 stays.
    const auto now = static_cast<std::int32_t>(all.now());
    for (chat& where : all.people.chats())
        for (person* const owner : where.members) {
            queue& waiting = where.of(*owner).scheduled;
            queue due;
            for (scheduled_post& one : waiting)
                if (one.what.date <= now)
                    due.push_back(one);
                else
                    all.expect_due(one.what.date);
            // Erased before anything is sent, so the queue no longer holds the due posts while
            // they are published.
            std::erase_if(waiting, [&](const scheduled_post& one) { return one.what.date <= now; });
            if (!due.empty())
                send_now(all, *owner, where, std::move(due), nullptr);
        }
}
