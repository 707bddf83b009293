// Reactions and polls.
#include <algorithm>

#include "methods.hpp"

namespace {

// --- reactions ---

tl::object reaction_update(const view& seen, const chat& where, const post& what)
{
    // An absent value is swapped for an empty messageReactions object, so the update has its
    // reactions field either way.
    const tl::value now = seen.reactions(where, what);
    // Both the peer and the message id are asked of the view, so the same post may get another
    // address and number for another reader. That is why send_reaction builds one update for the
    // author and another for the caller.
    tl::object update("updateMessageReactions",
                      {{"peer", seen.peer(where)},
                       {"msg_id", seen.number_of(where, what).id},
                       {"reactions", now.is_absent() ? tl::value(tl::object("messageReactions")) : now}});
    if (what.thread != 0)
        update.set("top_msg_id", what.thread);
    return update;
}

// The whole own set, which is one at most. Only the message's author is sure to hear of it.
tl::value send_reaction(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& where = seen.chat_of(call["peer"]);
    // Everything up to the erase below only looks and refuses, so a refused call leaves the
    // reactions as they were.
    post& target = seen.post_of(where, call["msg_id"].number());
    const tl::list& wanted = call["reaction"].items();
    if (wanted.size() > 1)
        throw refusal{400, "REACTIONS_TOO_MANY"};
    // The empty string stands for "no reaction" from here on: an empty list means that the caller
    // takes his reaction back.
    const std::string emoji = wanted.empty() ? "" : wanted.front()["emoticon"].text();
    // A chat without a list of reactions allows every emoji.
    const bool is_allowed =
        where.reactions.empty() || std::ranges::find(where.reactions, emoji) != where.reactions.end();
    // A listed reaction with an empty emoticon is refused here, or it would pass for taking the
    // reaction back.
    if (!wanted.empty() && (emoji.empty() || !is_allowed))
        throw refusal{400, "REACTION_INVALID"};
    const auto own = std::ranges::find(target.reactions, &who.user(), &reaction::from);
    // Having no reaction counts as the empty string, so one comparison refuses both cases that
    // change nothing: setting the emoji that is already there, and taking back a reaction where
    // there is none.
    if (emoji == (own == target.reactions.end() ? "" : own->emoji))
        throw refusal{400, "MESSAGE_NOT_MODIFIED"};
    // The old one goes before the new one is added, which keeps each user to one reaction on a
    // post. The iterator is invalid after this.
    if (own != target.reactions.end())
        target.reactions.erase(own);
    if (!emoji.empty())
        target.reactions.push_back({&who.user(), emoji, static_cast<std::int32_t>(who.all.now())});
    // An author who reacts to his own post is not told here, as tell_own and the answer below
    // already carry the update to him.
    if (target.from != &who.user())
        who.all.tell(*target.from,
                     [&where, &target](const view& author) { return reaction_update(author, where, target); });
    // Made only after the change, so that it shows the new set.
    const tl::object update = reaction_update(seen, where, target);
    who.tell_own(update);
    return seen.news({update}, who.all.log_date());
}

// Posts are looked up one by one, and an id without a post is passed over rather than refused. The
// answer can so have fewer updates than the call has ids.
tl::value get_reactions(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const chat& where = seen.chat_of(call["peer"]);
    tl::list updates;
    for (const tl::value& id : call["id"].items())
        if (const post* const found = seen.find_post(where, id.number()))
            updates.push_back(reaction_update(seen, where, *found));
    return seen.with_names(tl::object("updates", {{"updates", updates}, {"date", who.all.log_date()}}));
}

// Walks the whole chat but clears the flag only on reactions to the caller's own posts. The
// reported count is 0 however many flags were cleared, and no other session is told.
tl::value read_reactions(caller& who, const tl::value& call)
{
    for (post& each : who.sees().chat_of(call["peer"]).posts)
        if (each.from == &who.user())
            for (reaction& one : each.reactions)
                one.is_news = false;
    return affected(who, "messages.affectedHistory", 0);
}

// --- polls ---

poll& poll_of(caller& who, const tl::value& call, const char* id_name)
{
    // The methods don't agree on the name of the field with the message id: get_poll_votes passes
    // "id", the others "msg_id".
    const view seen = who.sees();
    post& where = seen.post_of(seen.chat_of(call["peer"]), call[id_name].number());
    if (where.votes == nullptr)
        throw refusal{400, "MESSAGE_ID_INVALID"};
    return *where.votes;
}

// Without the poll itself, which whoever hears of it has got with the message.
tl::object poll_update(const view& seen, const poll& which)
{
    // The results are asked of the reader's view, so send_vote makes this update anew for every
    // member.
    return tl::object("updateMessagePoll", {{"poll_id", which.id}, {"results", seen.poll_results(which)}});
}

// Throws at the first rule broken and changes nothing. An empty list of options passes the last
// two checks, so a vote can be taken back unless the poll is closed or is a quiz where the caller
// has voted.
void check_vote(const poll& which, const tl::list& options, bool has_voted)
{
    if (which.content["closed"].truth())
        throw refusal{400, "MESSAGE_POLL_CLOSED"};
    if (which.content["quiz"].truth() && has_voted)
        throw refusal{400, "REVOTE_NOT_ALLOWED"};
    // Two options in a poll without multiple_choice are refused, while one or none passes.
    if (options.size() > 1 && !which.content["multiple_choice"].truth())
        throw refusal{400, "OPTIONS_TOO_MUCH"};
    // An answer is known by its option text, not by its position in the list.
    for (const tl::value& option : options)
        if (std::ranges::none_of(which.content["answers"].items(),
                                 [&](const tl::value& answer) { return answer["option"].text() == option.text(); }))
            throw refusal{400, "OPTION_INVALID"};
}

// Without an option, the vote is taken back.
tl::value send_vote(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    chat& where = seen.chat_of(call["peer"]);
    poll& which = poll_of(who, call, "msg_id");
    const auto own = std::ranges::find(which.votes, &who.user(), &poll::vote::from);
    // Checked before the old vote is erased, so that a refusal leaves it in place.
    check_vote(which, call["options"].items(), own != which.votes.end());
    // Changing a vote means erasing it and adding another at the end, which also moves the voter
    // to the end of the list that get_poll_votes pages through.
    if (own != which.votes.end())
        which.votes.erase(own);
    poll::vote next{&who.user(), {}, static_cast<std::int32_t>(who.all.now())};
    for (const tl::value& option : call["options"].items())
        next.options.push_back(option.text());
    // A vote without options is not stored, so each vote added here has at least one.
    // get_poll_votes relies on that when it takes the first option.
    if (!next.options.empty())
        which.votes.push_back(std::move(next));
    // The calling session is named to tell because it gets its update in the answer.
    for (person* const member : where.members)
        who.all.tell(
            *member, [&which](const view& reader) { return poll_update(reader, which); }, 0, &who.from);
    return seen.news({poll_update(seen, which)}, who.all.log_date());
}

tl::value get_poll_results(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    return seen.news({poll_update(seen, poll_of(who, call, "msg_id"))}, who.all.log_date());
}

tl::value get_poll_votes(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const poll& which = poll_of(who, call, "id");
    // Voters are shown only outside broadcast channels, and only for polls made with
    // public_voters.
    if (seen.chat_of(call["peer"]).what == chat::kind::channel || !which.content["public_voters"].truth())
        throw refusal{403, "BROADCAST_FORBIDDEN"};
    // The caller has to vote before he can see how others did.
    if (std::ranges::find(which.votes, &who.user(), &poll::vote::from) == which.votes.end())
        throw refusal{403, "POLL_VOTE_REQUIRED"};
    // A copy, because the filter below would otherwise erase votes from the poll itself.
    std::vector<poll::vote> votes = which.votes;
    const std::string& option = call["option"].text();
    if (call.has("option"))
        std::erase_if(
            votes, [&](const poll::vote& one) { return std::ranges::find(one.options, option) == one.options.end(); });
    // Counted after the filter but before paging, so it is the total of matching votes and not the
    // size of this page.
    const std::size_t count = votes.size();
    const std::string& offset = call["offset"].text();
    // The offset is a position written as text, and both ends are held to the count. With 5 votes
    // and a page of 2, the pages cover 0 to 2, 2 to 4 and 4 to 5; an offset of 9 becomes 5 and
    // gives an empty page.
    const std::size_t begin = std::min(offset.empty() ? 0 : std::stoul(offset), count);
    const std::size_t end = std::min(begin + static_cast<std::size_t>(page_size(call)), count);
    tl::list entries;
    for (std::size_t i = begin; i < end; ++i) {
        tl::object vote(
            "messagePeerVote",
            {{"peer", peer_user(*votes[i].from)}, {"option", votes[i].options.front()}, {"date", votes[i].date}});
        // When the call asks for one option, the entry leaves it out, since it would be the same
        // in each. Otherwise a vote for several options needs the form that lists them all.
        if (call.has("option"))
            vote = tl::object("messagePeerVoteInputOption",
                              {{"peer", peer_user(*votes[i].from)}, {"date", votes[i].date}});
        else if (votes[i].options.size() > 1)
            vote = tl::object("messagePeerVoteMultiple",
                              {{"peer", peer_user(*votes[i].from)},
                               {"options", tl::list(votes[i].options.begin(), votes[i].options.end())},
                               {"date", votes[i].date}});
        entries.push_back(vote);
    }
    tl::object result("messages.votesList", {{"count", count}, {"votes", entries}});
    // Left out on the last page, which tells the caller to stop.
    if (end < count)
        result.set("next_offset", std::to_string(end));
    return seen.with_names(result);
}

constexpr method_entry entries[] = {
    {"messages.getMessagesReactions", get_reactions}, {"messages.getPollResults", get_poll_results},
    {"messages.getPollVotes", get_poll_votes},        {"messages.readReactions", read_reactions},
    {"messages.sendReaction", send_reaction},         {"messages.sendVote", send_vote},
};

}  // namespace

// The handlers are local to this file, and this table is the way to reach them by method name.
const method_table opinion_methods = entries;

// All checks come before anything is made, so a refused poll uses up no id.
std::shared_ptr<poll> take_poll(caller& who, const tl::value& media)
{
    const tl::value& content = media["poll"];
    const tl::list& answers = content["answers"].items();
    const bool is_quiz = content["quiz"].truth();
    if (content["question"]["text"].text().empty())
        throw refusal{400, "POLL_QUESTION_INVALID"};
    if (answers.size() < 2 || answers.size() > 12)
        throw refusal{400, "POLL_ANSWERS_INVALID"};
    // Each answer is counted among all, itself included, so more than 1 means a duplicate. Votes
    // are matched by option alone and could not tell two equal ones apart.
    for (const tl::value& one : answers)
        if (std::ranges::count_if(
                answers, [&](const tl::value& other) { return other["option"].text() == one["option"].text(); }) > 1)
            throw refusal{400, "POLL_OPTION_DUPLICATE"};
    if (is_quiz && content["multiple_choice"].truth())
        throw refusal{400, "QUIZ_MULTIPLE_INVALID"};
    // A quiz must name exactly one correct answer, and an ordinary poll that names one is refused
    // too.
    if (is_quiz != (media["correct_answers"].items().size() == 1))
        throw refusal{400, "QUIZ_CORRECT_ANSWERS_INVALID"};
    auto made = std::make_shared<poll>();
    made->id = ++who.all.people.last_poll;
    made->content = content;
    // Replaces whatever id the content came with, so that it agrees with the poll_id in
    // poll_update.
    made->content.get<tl::object>()->set("id", made->id);
    made->correct = media["correct_answers"];
    made->solution = media["solution"].text();
    return made;
}
