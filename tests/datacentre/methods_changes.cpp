// What becomes of messages after they were sent, and of those that never were: drafts.
#include <algorithm>

#include "methods.hpp"
#include "text.hpp"

namespace {

// The media of an edit can only end a poll.
tl::value close_poll(caller& who, chat& where, post& old, const tl::value& media)
{
    // A post without votes has no poll, and media that doesn't say closed would be some other
    // edit; both are refused.
    if (old.votes == nullptr || !media["poll"]["closed"].truth())
        throw refusal{400, "MEDIA_INVALID"};
    if (old.votes->content["closed"].truth())
        throw refusal{400, "MESSAGE_POLL_CLOSED"};
    // Changed in place before the report, so that the update made from the post shows the poll as
    // closed.
    old.votes->content.get<tl::object>()->set("closed", true);
    return who.report(where, edited_message(where, old));
}

tl::value edit_message(caller& who, const tl::value& call)
{
    constexpr int time_limit = 172800;  // as help.getConfig says
    const view seen = who.sees();
    chat& where = seen.chat_of(call["peer"]);
    if (call.has("schedule_date"))
        return edit_scheduled(who, where, call);
    post& old = seen.post_of(where, call["id"].number());
    const bool is_note = where.what == chat::kind::dialogue && where.members.size() == 1;
    if (old.from != &who.user())
        throw refusal{403, "MESSAGE_AUTHOR_REQUIRED"};
    // 172800 seconds are 48 hours: an edit at exactly that age still passes, one second later it
    // doesn't. Notes to oneself have no limit.
    if (!is_note && who.all.now() - static_cast<std::uint32_t>(old.date) > time_limit)
        throw refusal{400, "MESSAGE_EDIT_TIME_EXPIRED"};
    if (call.has("media"))
        return close_poll(who, where, old, call["media"]);
    const std::string& text = call["message"].text();
    check_text(text, old.file != nullptr);
    const tl::value entities = entities_of(seen, text, call["entities"]);
    // Markup from anybody but a bot is ignored, not refused.
    const tl::value buttons = who.user().is_bot ? call["reply_markup"] : tl::value();
    // Entities and buttons are compared as printed text. Making a word bold without touching the
    // text therefore counts as a change.
    if (text == old.text && tl::print(entities) == tl::print(old.entities) &&
        tl::print(buttons) == tl::print(old.buttons))
        throw refusal{400, "MESSAGE_NOT_MODIFIED"};
    old.text = text;
    old.entities = entities;
    old.buttons = buttons;
    old.edit_date = static_cast<std::int32_t>(who.all.now());
    return who.report(where, edited_message(where, old));
}

// From one log. Gives how many it had.
int erase(caller& who, chat& where, logbook& log, person* reader, const std::vector<const post*>& posts)
{
    // Each log has its own id for a post, looked up in numbers. Only what the log still held is
    // listed and counted, so three posts of which one is gone already give a count of 2, and a
    // post given twice counts once.
    tl::list ids;
    for (const post* one : posts)
        if (const auto number = one->numbers.find(&log); number != one->numbers.end())
            if (log.messages.erase(number->second.id) != 0)
                ids.emplace_back(number->second.id);
    const auto count = static_cast<int>(ids.size());
    if (count == 0)
        return 0;
    tl::object update("updateDeleteMessages", {{"messages", ids}});
    // No reader means that the log is the channel's: the update then names the channel and goes to
    // everybody there instead of to one person.
    if (reader == nullptr) {
        update.name = "updateDeleteChannelMessages";
        update.set("channel_id", where.id);
    }
    const telling told = [update](const view&) { return update; };
    if (reader == nullptr)
        who.all.tell(where, told, count, &who.from);
    else
        who.all.tell(*reader, told, count, &who.from);
    return count;
}

// Gives how many the caller had.
int erase_for(caller& who, chat& where, const std::vector<const post*>& posts, bool everybody)
{
    // The others' copies go first and their counts are dropped; the last call gives the caller's
    // own count, which his answer needs.
    if (everybody)
        for (person* const member : where.members)
            if (member != &who.user())
                erase(who, where, member->log, member, posts);
    return erase(who, where, who.user().log, &who.user(), posts);
}

// The ids say by themselves which chats they belong to.
tl::value delete_messages(caller& who, const tl::value& call)
{
    // All posts are gathered by chat before the first is erased, since erasing changes the very
    // map that is searched here. Ids that it doesn't hold are passed over.
    std::map<chat*, std::vector<const post*>> chats;
    const auto& messages = who.user().log.messages;
    for (const tl::value& id : call["id"].items())
        if (const auto found = messages.find(static_cast<int>(id.number())); found != messages.end())
            chats[found->second.where].push_back(found->second.what);
    int count = 0;
    for (const auto& [where, posts] : chats)
        count += erase_for(who, *where, posts, call["revoke"].truth());
    return affected(who, "messages.affectedMessages", count);
}

tl::value delete_channel_messages(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& where = seen.chat_of(call["channel"]);
    std::vector<const post*> posts;
    for (const tl::value& id : call["id"].items())
        if (const post* const found = seen.find_post(where, id.number()))
            posts.push_back(found);
    // Checked for the whole list before anything is erased: one post by somebody else refuses the
    // entire call, unless the caller made the channel.
    if (where.maker() != &who.user() &&
        std::ranges::any_of(posts, [&](const post* p) { return p->from != &who.user(); }))
        throw refusal{403, "MESSAGE_DELETE_FORBIDDEN"};
    const int count = erase(who, where, where.log, nullptr, posts);
    // The channel's log serves everybody in it, so pts comes from there and not from the caller's
    // account, where affected() would take it.
    return tl::object("messages.affectedMessages", {{"pts", where.log.pts}, {"pts_count", count}});
}

// As many at once as the service likes. The offset says whether there is more.
tl::value delete_history(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& where = seen.chat_of(call["peer"]);
    if (where.is_channel())
        throw refusal{400, "PEER_ID_INVALID"};
    std::vector<const post*> posts = seen.posts_of(where);
    const std::int64_t max_id = call["max_id"].number();
    // A max_id of 0 sets no bound; otherwise the message with that very id goes too.
    std::erase_if(posts, [&](const post* p) { return max_id != 0 && seen.number_of(where, *p).id > max_id; });
    const auto most = static_cast<std::size_t>(who.all.longest_slice);
    // With 250 posts and a slice of 100, rest is 150 and 100 posts are erased now. The caller can
    // ask again until the offset is 0.
    const std::size_t rest = posts.size() - std::min(posts.size(), most);
    posts.resize(posts.size() - rest);
    const int count = erase_for(who, where, posts, call["revoke"].truth());
    // With just_clear the pin stays; otherwise it goes already with the first slice.
    if (!call["just_clear"].truth())
        std::erase(who.user().pins[where.of(who.user()).folder], &where);
    tl::value result = affected(who, "messages.affectedHistory", count);
    result.get<tl::object>()->set("offset", rest);
    return result;
}

// --- drafts ---

int topic_of_draft(const chat& where, const tl::value& reply)
{
    return where.is_forum() ? static_cast<int>(reply["top_msg_id"].number()) : 0;
}

tl::object draft_update(const view& seen, const chat& where, int topic)
{
    // Read from where it is stored, not passed in, so a new draft must be stored before this is
    // called. An absent one is sent as draftMessageEmpty, which tells a device to drop its own.
    const tl::value& draft = where.of(seen.who()).in(topic).draft;
    tl::object update("updateDraftMessage",
                      {{"peer", seen.peer(where)},
                       {"draft", draft.is_absent() ? tl::value(tl::object("draftMessageEmpty")) : draft}});
    if (topic != 0)
        update.set("top_msg_id", topic);
    return update;
}

// One without text that answers nobody takes the draft away. In a topic, each has a reply.
tl::value save_draft(caller& who, const tl::value& call)
{
    chat& where = who.sees().chat_of(call["peer"]);
    const tl::value& reply = call["reply_to"];
    const int topic = topic_of_draft(where, reply);
    // In topic 12 a reply to message 12 only names the topic and isn't an answer; a reply to 15
    // is. Outside a forum the topic is 0, so a reply to any real message counts.
    const bool answers = !reply.is_absent() && reply["reply_to_msg_id"].number() != topic;
    tl::object draft("draftMessage", {{"date", who.all.now()}});
    for (const char* const name : {"reply_to", "message", "no_webpage"})
        draft.set(name, call[name]);
    if (call.has("entities"))
        draft.set("entities", entities_of(who.sees(), call["message"].text(), call["entities"]));
    set_draft(who, where, topic, call["message"].text().empty() && !answers ? tl::value() : tl::value(draft));
    return true;
}

tl::value get_all_drafts(caller& who, const tl::value&)
{
    const view seen = who.sees();
    tl::list updates;
    for (const chat& where : who.all.people.chats()) {
        // The chat's own draft is kept apart from those of its topics, so both places are looked
        // through; topic 0 stands for the chat itself.
        const membership& own = where.of(who.user());
        if (!own.draft.is_absent())
            updates.push_back(draft_update(seen, where, 0));
        for (const auto& [topic, corner] : own.topics)
            if (!corner.draft.is_absent())
                updates.push_back(draft_update(seen, where, topic));
    }
    return seen.with_names(tl::object("updates", {{"updates", updates}, {"date", who.all.log_date()}}));
}

constexpr method_entry entries[] = {
    {"channels.deleteMessages", delete_channel_messages},
    {"messages.deleteHistory", delete_history},
    {"messages.deleteMessages", delete_messages},
    {"messages.editMessage", edit_message},
    {"messages.getAllDrafts", get_all_drafts},
    {"messages.saveDraft", save_draft},
};

}  // namespace

const method_table changing_methods = entries;

void set_draft(caller& who, chat& where, int topic, const tl::value& draft)
{
    // A reference into the membership, so that the assignment below stores the draft. No draft
    // before and none now is no news, and his devices aren't told.
    tl::value& own = where.of(who.user()).in(topic).draft;
    if (own.is_absent() && draft.is_absent())
        return;
    own = draft;
    who.tell_own(draft_update(who.sees(), where, topic));
}
