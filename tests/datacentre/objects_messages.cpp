// Messages, and all that can stand in them.
#include <algorithm>

#include "objects.hpp"

namespace {

// The picture of type "i" travels inside the object, bytes and all; of the others only the size is
// told.
tl::value picture_size(const picture& one)
{
    if (one.type == "i")
        return tl::object("photoStrippedSize", {{"type", one.type}, {"bytes", one.bytes}});
    tl::object result("photoSize", {{"type", one.type}, {"w", one.width}, {"h", one.height}});
    if (one.steps.empty()) {
        result.set("size", one.bytes.size());
        return result;
    }
    result.name = "photoSizeProgressive";
    result.set("sizes", tl::list(one.steps.begin(), one.steps.end()));
    return result;
}

// The channel's own copy of a post, under which people write comments.
bool is_discussion(const chat& where, const post& what)
{
    // Being forwarded from the linked chat isn't enough: the original must point back to this very
    // copy, so another forward of the same post into the group doesn't count. The null test comes
    // first, as a post that's no forward, in a chat with no link, would otherwise match on null
    // and then dereference it.
    return where.linked != nullptr && what.origin.where == where.linked && what.origin.what->discussion == &what;
}

tl::object peer_channel(const chat& channel)
{
    return tl::object("peerChannel", {{"channel_id", channel.id}});
}

}  // namespace

tl::value view::media(const stored_file& file) const
{
    tl::object content(file.is_photo ? "photo" : "document", {{"id", file.id},
                                                              {"access_hash", access_hash_of(file.id)},
                                                              {"file_reference", all_.files().reference_of(file)},
                                                              {"dc_id", file.dc_id}});
    tl::list sizes;
    for (const picture& one : file.pictures)
        sizes.push_back(picture_size(one));
    if (file.is_photo) {
        // A photo without stored pictures still gets one entry, with the whole file's size, so
        // that sizes is never empty.
        if (sizes.empty())
            sizes.emplace_back(tl::object("photoSize", {{"type", "x"}, {"w", 640}, {"h", 480}, {"size", file.size}}));
        content.set("sizes", sizes);
        return tl::object("messageMediaPhoto", {{"photo", content}});
    }
    tl::list attributes{tl::object("documentAttributeFilename", {{"file_name", file.name}})};
    attributes.insert(attributes.end(), file.attributes.begin(), file.attributes.end());
    content.set("mime_type", file.mime_type);
    content.set("size", file.size);
    content.set("attributes", attributes);
    if (!sizes.empty())
        content.set("thumbs", sizes);
    return tl::object("messageMediaDocument", {{"document", content}});
}

// --- polls and reactions ---

// Who hasn't voted sees only how many have, until the poll is closed.
tl::value view::poll_results(const poll& what) const
{
    const auto own = std::ranges::find(what.votes, &who_, &poll::vote::from);
    const bool has_voted = own != what.votes.end();
    // With own_choice withheld, the results are marked min, chosen stays false even for one's own
    // vote, and the solution is left out.
    const bool hides_own = all_.withheld.contains("own_choice");
    tl::object results("pollResults", {{"min", hides_own}, {"total_voters", what.votes.size()}});
    if (!has_voted && !what.content["closed"].truth())
        return results;
    tl::list answers;
    for (const tl::value& answer : what.content["answers"].items()) {
        const std::string& option = answer["option"].text();
        // One vote may hold several options, so the counts can add up to more than total_voters:
        // votes of {a}, {a, b} and {b} give 2 for each of the two answers, but a total of 3.
        const auto has = [&](const poll::vote& one) {
            return std::ranges::find(one.options, option) != one.options.end();
        };
        const auto is_right = [&](const tl::value& one) { return one.text() == option; };
        // has_voted must stand before has(*own): in a closed poll the viewer may not have voted,
        // and own is then the end of the list.
        answers.push_back(
            tl::object("pollAnswerVoters", {{"chosen", !hides_own && has_voted && has(*own)},
                                            {"correct", std::ranges::any_of(what.correct.items(), is_right)},
                                            {"option", option},
                                            {"voters", std::ranges::count_if(what.votes, has)}}));
    }
    results.set("results", answers);
    if (!what.solution.empty() && !hides_own)
        results.set("solution", what.solution);
    if (what.content["public_voters"].truth()) {
        tl::list voters;
        for (const poll::vote& one : what.votes)
            voters.push_back(peer_user(*one.from));
        results.set("recent_voters", voters);
    }
    return results;
}

tl::value view::reactions(const chat& where, const post& what) const
{
    if (what.reactions.empty())
        return {};
    const bool hides_own = all_.withheld.contains("own_choice");
    std::vector<std::string> kinds;
    // Keeps the order in which each emoji first came up: reactions A, B, A give the kinds A and B,
    // which then get the counts 2 and 1.
    for (const reaction& one : what.reactions)
        if (std::ranges::find(kinds, one.emoji) == kinds.end())
            kinds.push_back(one.emoji);
    tl::list results;
    for (const std::string& emoji : kinds) {
        const auto is_same = [&](const reaction& one) { return one.emoji == emoji; };
        const auto is_own = [&](const reaction& one) { return one.emoji == emoji && one.from == &who_; };
        tl::object count("reactionCount", {{"reaction", tl::object("reactionEmoji", {{"emoticon", emoji}})},
                                           {"count", std::ranges::count_if(what.reactions, is_same)}});
        if (!hides_own && std::ranges::any_of(what.reactions, is_own))
            count.set("chosen_order", 1);
        results.push_back(count);
    }
    tl::object all("messageReactions", {{"min", hides_own}, {"results", results}});
    // A channel tells counts only; who reacted is left out, and can_see_list with it.
    if (where.what == chat::kind::channel)
        return all;
    tl::list recent;
    for (const reaction& one : what.reactions)
        recent.push_back(
            tl::object("messagePeerReaction", {{"unread", what.from == &who_ && one.is_news},
                                               {"my", !hides_own && one.from == &who_},
                                               {"peer_id", peer_user(*one.from)},
                                               {"date", one.date},
                                               {"reaction", tl::object("reactionEmoji", {{"emoticon", one.emoji}})}}));
    all.set("can_see_list", true);
    all.set("recent_reactions", recent);
    return all;
}

// --- messages ---

tl::value view::reply_header(const chat& where, const post& what) const
{
    if (what.reply_to == nullptr && what.thread == 0)
        return {};
    // A post in a thread that answers nothing in particular counts as an answer to the thread's
    // root. In thread 10, an answer to 15 gives reply_to_msg_id 15 and reply_to_top_id 10; without
    // reply_to it gives 10 and no top id.
    const int reply_to = what.reply_to == nullptr ? what.thread : number_of(where, *what.reply_to).id;
    tl::object header("messageReplyHeader", {{"reply_to_msg_id", reply_to}});
    if (what.thread != 0 && what.thread != reply_to)
        header.set("reply_to_top_id", what.thread);
    if (what.thread != 0 && where.is_forum())
        header.set("forum_topic", true);
    if (!what.quote.empty()) {
        header.set("quote", true);
        header.set("quote_text", what.quote);
        header.set("quote_entities", what.quote_entities);
    }
    return header;
}

tl::value view::forward_header(const chat& where, const post& what) const
{
    const auto [source, original] = what.origin;
    if (original == nullptr)
        return {};
    tl::object header("messageFwdHeader", {{"from_id", peer_user(*original->from)}, {"date", original->date}});
    // This is the viewer's number for the original, or 0 if he never had it, in which case there's
    // nothing to point to below.
    const int id = number_of(*source, *original).id;
    // The channel takes the author's place in from_id, so a forward doesn't tell who wrote the
    // post.
    if (source->what == chat::kind::channel) {
        header.set("from_id", peer_channel(*source));
        header.set("channel_post", id);
    }
    // Where it can be found again.
    const bool is_note = where.what == chat::kind::dialogue && where.members.size() == 1;
    if (id != 0 && (is_note || is_discussion(where, what))) {
        header.set("saved_from_peer", peer(*source));
        header.set("saved_from_msg_id", id);
    }
    return header;
}

// How many have answered; under a channel's post, in its group.
tl::value view::replies(const chat& where, const post& what) const
{
    const bool has_comments = what.discussion != nullptr;
    if (!has_comments && where.what != chat::kind::supergroup)
        return {};
    // A post with a discussion relies on its channel being linked to a group. Answers are counted
    // there, by the id of the copy and not by that of the channel's post.
    const chat& group = has_comments ? *where.linked : where;
    const int root = number_of(group, has_comments ? *what.discussion : what).id;
    std::size_t last = 0;
    int count = 0;
    // All posts are gone through, but only those that this viewer can read count. last ends at the
    // newest of them, as posts go from old to new.
    for (const post& one : group.posts)
        if (one.thread == root && can_read(group, one)) {
            ++count;
            last = one.place;
        }
    // A channel's post with a discussion keeps its header at 0 comments and so still says that it
    // takes them; an unanswered post in a group gets none.
    if (count == 0 && !has_comments)
        return {};
    tl::object result("messageReplies", {{"replies", count}, {"replies_pts", group.log.pts}});
    if (has_comments) {
        result.set("comments", true);
        result.set("channel_id", group.id);
        result.set("read_max_id", id_at(group, group.of(who_).in(root).read));
    }
    if (count != 0)
        result.set("max_id", id_at(group, last));
    return result;
}

// Absent when there is nothing but text.
tl::value view::content(const post& what) const
{
    if (what.file != nullptr)
        return media(*what.file);
    if (what.votes == nullptr)
        return what.media;
    return tl::object("messageMediaPoll", {{"poll", what.votes->content}, {"results", poll_results(*what.votes)}});
}

// Id, peer and several flags depend on the viewer, so a message must be built anew for each person
// and can't be shared between them.
tl::value view::message(const chat& where, const post& what) const
{
    const bool is_service = !what.action.is_absent();
    const bool is_post = where.what == chat::kind::channel;
    tl::object result(is_service ? "messageService" : "message", {{"id", number_of(where, what).id},
                                                                  {"peer_id", peer(where)},
                                                                  {"date", what.date},
                                                                  {"reply_to", reply_header(where, what)},
                                                                  {"reactions", reactions(where, what)}});
    const auto set_if = [&](const char* name, bool is_so) {
        if (is_so)
            result.set(name, true);
    };
    // The copy in the group speaks for the channel, whoever what.from is, so it's tested first. In
    // a dialogue only one's own messages carry from_id; a received one leaves it out, since
    // peer_id already names the sender.
    if (is_discussion(where, what))
        result.set("from_id", peer_channel(*where.linked));
    else if (!is_post && (where.what != chat::kind::dialogue || what.from == &who_))
        result.set("from_id", peer_user(*what.from));
    set_if("post", is_post);
    // One's own notes count as received.
    set_if("out", what.from == &who_ && where.members.size() > 1 && !is_post && !is_discussion(where, what));
    // This doesn't depend on whether the viewer has heard of the mention; media_unread does.
    set_if("mentioned", what.mentioned.contains(&who_));
    set_if("media_unread", is_called_by(what));
    if (is_service) {
        result.set("action", what.action);
        return result;
    }
    // The log's address tells whose pin it is: a channel has one log for all, elsewhere each
    // person has his own, so a pin can show on one side only.
    set_if("pinned", what.pinned_in.contains(&log_of(where)));
    set_if("from_scheduled", what.was_scheduled && what.from == &who_);
    set_if("silent", what.is_silent);
    result.set("message", what.text);
    result.set("entities", what.entities);
    result.set("media", content(what));
    result.set("reply_markup", what.buttons);
    result.set("fwd_from", forward_header(where, what));
    result.set("replies", replies(where, what));
    if (what.album != 0)
        result.set("grouped_id", what.album);
    if (what.edit_date != 0)
        result.set("edit_date", what.edit_date);
    if (is_post) {
        result.set("views", what.views);
        result.set("forwards", 0);
    }
    return result;
}

// --- what is told of them ---

telling new_message(chat& where, const post& what)
{
    // The message is built when the event is told, not now, so it shows the post as it stands by
    // then, and someone who can't read it any more hears nothing. Chat and post are held by
    // reference and must outlive the function returned here.
    return [&where, &what](const view& seen) -> tl::value {
        if (!seen.can_read(where, what))
            return {};
        return tl::object(where.is_channel() ? "updateNewChannelMessage" : "updateNewMessage",
                          {{"message", seen.message(where, what)}});
    };
}

telling edited_message(chat& where, const post& what)
{
    // Holds references and builds late, as new_message does.
    return [&where, &what](const view& seen) -> tl::value {
        if (!seen.can_read(where, what))
            return {};
        return tl::object(where.is_channel() ? "updateEditChannelMessage" : "updateEditMessage",
                          {{"message", seen.message(where, what)}});
    };
}

telling moved_to_folders(std::vector<chat*> chats)
{
    // The pointers are copied, but the folder is looked up on telling, so an event told late gives
    // the folder of that time.
    return [chats = std::move(chats)](const view& seen) -> tl::value {
        tl::list peers;
        for (const chat* where : chats)
            peers.push_back(
                tl::object("folderPeer", {{"peer", seen.peer(*where)}, {"folder_id", where->of(seen.who()).folder}}));
        return tl::object("updateFolderPeers", {{"folder_peers", peers}});
    };
}
