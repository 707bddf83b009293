// Writing into chats: texts, files, albums and forwarded messages, at once or later.
#include <algorithm>

#include "methods.hpp"
#include "text.hpp"

namespace {

// Fills in whom a post answers, its thread and its quote. It throws before anything is published,
// and the thread has to be known before check_right is asked.
void take_reply(const view& seen, const chat& where, const tl::value& reply, post& next)
{
    if (reply.is_absent())
        return;
    const char* const refused = "REPLY_MESSAGE_ID_INVALID";
    const std::int64_t id = reply["reply_to_msg_id"].number();
    const post& target = seen.post_of(where, id, refused);
    // Whoever writes into a topic replies to the message that made it.
    const bool is_topic = where.find_topic(id) != nullptr;
    // The message that made a topic is no answer's target, just the way to name the topic.
    if (!is_topic)
        next.reply_to = &target;
    // In a forum the thread is the topic, with topic 1 written as 0. In other channels and
    // supergroups it's the root: an answer to message 12, itself without a thread, gets 12, and an
    // answer to message 15 in thread 12 gets 12 as well. Elsewhere it stays 0.
    if (where.is_forum())
        next.thread = where.topic_of(target) == 1 ? 0 : where.topic_of(target);
    else if (where.is_channel())
        next.thread = target.thread != 0 ? target.thread : static_cast<int>(id);
    // Compared with the thread worked out above, not taken over from the call, so a client can't
    // put an answer into a thread that its target isn't part of.
    if (reply.has("top_msg_id") && reply["top_msg_id"].number() != next.thread)
        throw refusal{400, refused};
    next.quote = reply["quote_text"].text();
    next.quote_entities = reply["quote_entities"];
    // A quote must stand in the target word for word. An empty one is found in any text, so
    // answers without a quote pass.
    if (target.text.find(next.quote) == std::string::npos)
        throw refusal{400, "QUOTE_TEXT_INVALID"};
}

// Groups tell people when somebody names them or answers them.
void find_mentioned(world& all, const chat& where, post& next)
{
    if (where.what == chat::kind::dialogue || where.what == chat::kind::channel)
        return;
    // A name in the entities goes by id and may be somebody outside the group, while the search
    // for "@" and the username covers members alone.
    for (const tl::value& each : next.entities.items())
        if (each.name() == "messageEntityMentionName")
            next.mentioned.insert(all.find_person(each["user_id"].number()));
    for (const person* member : where.members)
        if (!member->username.empty() && holds(next.text, '@' + member->username))
            next.mentioned.insert(member);
    // A comment on a channel's post answers nobody.
    if (next.reply_to != nullptr && (where.linked == nullptr || next.reply_to->origin.where != where.linked))
        next.mentioned.insert(next.reply_to->from);
    // Comes last, since each of the ways above may have put in the writer, who may well answer
    // himself.
    next.mentioned.erase(next.from);
}

// --- what the writer hears of it ---

// The short form has neither the text nor the chat.
tl::value receipt(caller& who, chat& where, const std::vector<const post*>& written)
{
    // A view made after the writing, so that it can number the new posts. The list must hold at
    // least one post.
    const view seen = who.sees();
    const post& first = *written.front();
    const message_number number = seen.number_of(where, first);
    // The short form can't tell a client of a file, a poll, an action or a source, so a post with
    // one of these is told in full.
    const bool is_plain = first.file == nullptr && first.votes == nullptr && first.media.is_absent() &&
                          first.action.is_absent() && first.origin.what == nullptr;
    if (!where.is_channel() && written.size() == 1 && is_plain)
        return tl::object("updateShortSentMessage", {{"out", true},
                                                     {"id", number.id},
                                                     {"pts", number.pts},
                                                     {"pts_count", 1},
                                                     {"date", first.date},
                                                     {"entities", first.entities}});
    // The ids go first: by them a client matches what it has sent with the messages that follow.
    tl::list updates;
    for (const post* one : written)
        if (one->random_id != 0)
            updates.push_back(
                tl::object("updateMessageID", {{"id", seen.number_of(where, *one).id}, {"random_id", one->random_id}}));
    // Built from the posts themselves, each with its own pts, so a repeated call is told the pts
    // of the first time.
    for (const post* one : written)
        updates.push_back(seen.update({new_message(where, *one), 1, seen.number_of(where, *one).pts}));
    return seen.news(updates, who.all.log_date());
}

// The number counts for one writer in one chat; the same one from somebody else, or in another
// chat, is a different message. Zero is refused because posts written without a number carry it,
// and it would match any of those.
const post* find_sent(const person& writer, const chat& where, std::int64_t random_id)
{
    if (random_id == 0)
        throw refusal{400, "RANDOM_ID_EMPTY"};
    const auto first =
        std::ranges::find_if(where.posts, [&](const post& p) { return p.from == &writer && p.random_id == random_id; });
    return first == where.posts.end() ? nullptr : &*first;
}

// Each once, however often it's sent.
tl::value send(caller& who, chat& where, std::vector<post> posts, const tl::value& call)
{
    constexpr std::uint32_t soonest = 10;  // seconds; what is planned for earlier goes at once
    // At a time of 1000, a date of 1010 is planned and 1009 is sent at once.
    if (call["schedule_date"].number() >= who.all.now() + soonest)
        return schedule(who, where, std::move(posts), static_cast<std::int32_t>(call["schedule_date"].number()));
    std::vector<const post*> written;
    for (post& next : posts) {
        next.is_silent = call["silent"].truth();
        // Looked up post by post, so if part of an album was written before, the rest is written
        // now and the receipt covers all of it in order. The list holds addresses of posts while
        // more are published, so the chat must not move its posts about.
        const post* const first = find_sent(who.user(), where, next.random_id);
        written.push_back(first != nullptr ? first : &who.all.publish(where, std::move(next), &who.from));
    }
    return receipt(who, where, written);
}

// --- one message, or an album ---

void check_peace(const person& writer, const chat& where)
{
    if (where.what != chat::kind::dialogue)
        return;
    const person& reader = where.other_than(writer);
    // The writer's own block is looked at first: if both have blocked each other, he's told of
    // his.
    if (writer.blocked.contains(&reader))
        throw refusal{400, "YOU_BLOCKED_USER"};
    if (reader.blocked.contains(&writer))
        throw refusal{403, "USER_IS_BLOCKED"};
}

// With the text, media and random id of a call, or of an album's item.
post take_content(caller& who, const chat& where, const tl::value& call, const post& frame)
{
    // A copy, as an album uses one frame for several posts.
    post next = frame;
    next.text = call["message"].text();
    next.random_id = call["random_id"].number();
    check_text(next.text, call.has("media"));
    next.entities = entities_of(who.sees(), next.text, call["entities"]);
    // Needs the text, the entities and the frame's reply, so it can't go any earlier.
    find_mentioned(who.all.people, where, next);
    if (call.has("media"))
        take_media(who, call["media"], next);
    return next;
}

// What all messages of a call share.
post take_frame(caller& who, const chat& where, const tl::value& call)
{
    // The order matters: the reply gives the thread, and the thread decides whether this is a
    // comment open to outsiders or a closed topic.
    post frame{.from = &who.user()};
    take_reply(who.sees(), where, call["reply_to"], frame);
    check_right(who.user(), where, frame.thread);
    check_peace(who.user(), where);
    // Buttons that a person sends along are dropped without a word.
    if (who.user().is_bot)
        frame.buttons = call["reply_markup"];
    return frame;
}

void clear_draft(caller& who, chat& where, const tl::value& call, int thread)
{
    // Forums keep a draft for each topic, other chats a single one under 0, even if the message
    // went into a thread.
    if (call["clear_draft"].truth())
        set_draft(who, where, where.is_forum() ? thread : 0, {});
}

// Serves messages.sendMessage and messages.sendMedia alike; take_content sees by the call's media
// field which it is.
tl::value send_message(caller& who, const tl::value& call)
{
    chat& where = who.sees().chat_of(call["peer"]);
    // Comes before the checks, so a repeated call gets its receipt even if the writer has lost the
    // right to write since.
    if (tl::value first = sent_before(who, where, call["random_id"].number()); !first.is_absent())
        return first;
    const post frame = take_frame(who, where, call);
    std::vector<post> posts{take_content(who, where, call, frame)};
    // After everything that can refuse the content, so that a refused message leaves the draft in
    // place.
    clear_draft(who, where, call, frame.thread);
    return send(who, where, std::move(posts), call);
}

tl::value send_album(caller& who, const tl::value& call)
{
    constexpr std::size_t largest_album = 10;
    chat& where = who.sees().chat_of(call["peer"]);
    const tl::list& items = call["multi_media"].items();
    if (items.empty())
        throw refusal{400, "MULTI_MEDIA_EMPTY"};
    if (items.size() > largest_album)
        throw refusal{400, "MULTI_MEDIA_TOO_LONG"};
    // The reply and the rights are taken once from the call; the items bring just their text,
    // media and random id.
    post frame = take_frame(who, where, call);
    // One number for all the items is what makes them an album. The shift keeps it from becoming
    // negative.
    frame.album = static_cast<std::int64_t>(crypto::random_long() >> 1);
    std::vector<post> posts;
    for (const tl::value& item : items)
        try {
            // Only what messages.uploadMedia has taken.
            if (item["media"].name().starts_with("inputMediaUploaded"))
                throw refusal{400, "MEDIA_INVALID"};
            posts.push_back(take_content(who, where, item, frame));
        } catch (const refusal& reason) {
            // Says which one.
            if (reason.text != "FILE_REFERENCE_EXPIRED")
                throw;
            // The failed item isn't in the list yet, so the list's size is its index, counted from
            // 0: if two were taken and the third fails, it's FILE_REFERENCE_2_EXPIRED.
            throw refusal{400, "FILE_REFERENCE_" + std::to_string(posts.size()) + "_EXPIRED"};
        }
    clear_draft(who, where, call, frame.thread);
    return send(who, where, std::move(posts), call);
}

// --- forwarding ---

post forwarded(const chat& where, const post& old, const tl::value& call, const post& frame)
{
    post next = frame;
    // Just what stands below a file counts as a caption; a plain text keeps its words even if
    // captions are to be dropped.
    next.text = call["drop_media_captions"].truth() && old.file != nullptr ? "" : old.text;
    next.entities = old.entities;
    next.file = old.file;
    next.media = old.media;
    next.votes = old.votes;
    // Posts of one album get one new number, and two albums in a call stay apart. With a first
    // random id of 5, album 12 becomes 9 and album 10 becomes 15, and a repeated call comes to the
    // same. Zero stays zero, for a post outside any album.
    next.album = old.album == 0 ? 0 : old.album ^ call["random_id"].items().front().number();
    // What was forwarded before keeps its first source, not the chat it was taken from last.
    if (!call["drop_author"].truth())
        next.origin = old.origin.what != nullptr ? old.origin : source{&where, &old};
    return next;
}

tl::value forward_messages(caller& who, const tl::value& call)
{
    constexpr std::size_t most_at_once = 100;
    const view seen = who.sees();
    const chat& from = seen.chat_of(call["from_peer"]);
    chat& where = seen.chat_of(call["to_peer"]);
    const tl::list& ids = call["id"].items();
    const tl::list& random_ids = call["random_id"].items();
    // One refusal for both ends: 100 ids pass, none or 101 don't.
    if (ids.empty() || ids.size() > most_at_once)
        throw refusal{400, "MESSAGE_IDS_EMPTY"};
    // The two lists belong together by position, and the loop below reads both with one index.
    if (ids.size() != random_ids.size())
        throw refusal{400, "RANDOM_ID_INVALID"};
    post frame{.from = &who.user()};
    // Dressed up as a reply, so that the thread is worked out by the same rules as for a written
    // message.
    if (call.has("top_msg_id"))
        take_reply(seen, where, tl::object("inputReplyToMessage", {{"reply_to_msg_id", call["top_msg_id"]}}), frame);
    check_right(who.user(), where, frame.thread);
    check_peace(who.user(), where);
    std::vector<post> posts;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        const post& old = seen.post_of(from, ids[i].number());
        // Service messages can't be forwarded. One of them refuses the whole call, and since
        // sending begins after the loop, nothing has been written by then.
        if (!old.action.is_absent())
            throw refusal{400, "MESSAGE_ID_INVALID"};
        posts.push_back(forwarded(from, old, call, frame));
        posts.back().random_id = random_ids[i].number();
    }
    return send(who, where, std::move(posts), call);
}

constexpr method_entry entries[] = {
    {"messages.forwardMessages", forward_messages},
    {"messages.sendMedia", send_message},
    {"messages.sendMessage", send_message},
    {"messages.sendMultiMedia", send_album},
};

}  // namespace

const method_table writing_methods = entries;

void check_right(const person& writer, const chat& where, int thread)
{
    // Comments are open to those who read the channel.
    const bool is_comment = where.linked != nullptr && where.what == chat::kind::supergroup && thread != 0;
    // Outsiders get in just with a comment. A group that has moved is closed to everybody, its
    // maker too, while in a channel, or where sending is denied, the maker may still write.
    if ((!where.has(writer) && !is_comment) || where.moved_to != nullptr ||
        ((where.what == chat::kind::channel || where.denied.contains("send_messages")) && where.maker() != &writer))
        throw refusal{403, "CHAT_WRITE_FORBIDDEN"};
    if (where.what == chat::kind::dialogue && where.other_than(writer).is_deleted)
        throw refusal{400, "INPUT_USER_DEACTIVATED"};
    if (!where.is_forum())
        return;
    // Thread 0 stands for topic 1 here, the reverse of what take_reply does.
    const topic* const open = where.find_topic(thread == 0 ? 1 : thread);
    // A closed topic stays open to its maker and to the forum's. A thread that belongs to no topic
    // isn't refused here.
    if (open != nullptr && open->is_closed && open->maker != &writer && where.maker() != &writer)
        throw refusal{406, "TOPIC_CLOSED"};
}

// An absent value tells the caller to go on. A random id of 0 doesn't come back at all, since
// find_sent throws.
tl::value sent_before(caller& who, chat& where, std::int64_t random_id)
{
    const post* const first = find_sent(who.user(), where, random_id);
    return first == nullptr ? tl::value() : receipt(who, where, {first});
}

// Publishes without looking at rights or at the random id, so callers have to do that first, as
// create_forum_topic does.
tl::value write_post(caller& who, chat& where, post next)
{
    return receipt(who, where, {&who.all.publish(where, std::move(next), &who.from)});
}
