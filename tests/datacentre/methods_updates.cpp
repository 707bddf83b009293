// What a client has missed.
#include <algorithm>

#include "methods.hpp"

namespace {

// What a walk through a log yields: new messages and other updates apart, as the answers want
// them, and the point from which a next call can go on.
struct missed {
    tl::list messages = {};
    tl::list updates = {};
    int pts = 0;  // behind them, and the date of the last one
    std::int64_t date = 0;
    // False if the limit ended the walk while counted events were still left.
    bool is_all = true;
};

// Goes on until as many events were counted as the limit allows.
missed events_behind(const view& seen, const logbook& log, int pts, std::int64_t date, std::int64_t limit)
{
    missed result{.pts = pts, .date = date};
    for (const event& next : log.events) {
        // Events without a count don't move pts, so the date decides about them. For a client at
        // pts 10 and date 100, a counted event with pts 10 is old, but an uncounted one with date
        // 105 is news.
        if (next.count == 0 ? next.date <= date : next.pts <= pts)
            continue;
        // Uncounted events don't use up the limit. With a limit of 2, two counted events pass and
        // bring it down to 0, and the third ends the walk before it is taken in.
        if (next.count != 0 && limit-- == 0) {
            result.is_all = false;
            break;
        }
        // Moves on before it's known whether the viewer gets to see anything of the event, so that
        // one without an update isn't asked for again.
        result.pts = next.pts;
        result.date = std::max<std::int64_t>(date, next.date);
        const tl::value update = seen.update(next);
        if (update.name() != "updateNewMessage" && update.name() != "updateNewChannelMessage") {
            if (!update.is_absent())
                result.updates.push_back(update);
            continue;
        }
        // Who sent it may have lost the answer that told its id.
        if (const logbook::entry own = log.messages.at(static_cast<int>(update["message"]["id"].number()));
            own.what->from == &seen.who() && own.what->random_id != 0)
            result.updates.push_back(
                tl::object("updateMessageID", {{"id", update["message"]["id"]}, {"random_id", own.what->random_id}}));
        // The message goes without the update around it, as new messages have a list of their own.
        result.messages.push_back(update["message"]);
    }
    return result;
}

// Whose log doesn't reach back so far, or who missed more than he wants to hear.
bool is_too_much(const logbook& log, int pts, const tl::value& most)
{
    // The pts just before the oldest event that is kept. If that one has pts 8 and count 2, a
    // client at 6 can still be served and one at 5 can't. With an empty log, whoever is behind at
    // all is too far behind.
    const int begin = log.events.empty() ? log.pts : log.events.front().pts - log.events.front().count;
    // The second test counts only if the caller gave a limit: at 90 of 120, a limit of 20 is
    // passed and one of 30 isn't.
    return pts < begin || (!most.is_absent() && log.pts - pts > most.number());
}

tl::value get_state(caller& who, const tl::value&)
{
    return state_of(who);
}

tl::value get_difference(caller& who, const tl::value& call)
{
    const view seen = who.sees();
    const logbook& log = who.user().log;
    const auto pts = static_cast<int>(call["pts"].number());
    const std::int64_t date = call["date"].number();
    if (pts <= 0)
        throw refusal{400, "PERSISTENT_TIMESTAMP_EMPTY"};
    // The client gets the present pts alone and has to load its chats anew.
    if (is_too_much(log, pts, call["pts_total_limit"]))
        return tl::object("updates.differenceTooLong", {{"pts", log.pts}});

    // A client may ask for less than the world's longest slice but not for more: with a longest of
    // 100, a wish of 500 gives 100.
    const tl::value& wish = call["pts_limit"];
    const std::int64_t longest = who.all.longest_slice;
    missed news = events_behind(seen, log, pts, date, wish.is_absent() ? longest : std::min(wish.number(), longest));
    // Channels are asked for one by one.
    for (const chat& where : who.all.people.chats())
        if (where.is_channel() && where.has(who.user()) && !where.log.events.empty() &&
            where.log.events.back().date > date)
            news.updates.push_back(
                tl::object("updateChannelTooLong", {{"channel_id", where.id}, {"pts", where.log.pts}}));
    tl::object state = state_of(who);
    // The pts is compared too, since a counted event may have brought neither message nor update.
    // The client has to be moved past it all the same.
    if (news.messages.empty() && news.updates.empty() && news.pts == pts)
        return tl::object("updates.differenceEmpty", {{"date", state.find("date")->number()}, {"seq", who.key().seq}});
    tl::object result("updates.difference", {{"new_messages", news.messages}, {"other_updates", news.updates}});
    if (news.is_all) {
        result.set("state", state);
        return seen.with_names(result);
    }
    // A slice ends in the middle of the log, so its state names the last event taken and not the
    // newest. The client's next call goes on from there; with the newest pts it would lose the
    // rest.
    state.set("pts", news.pts);
    state.set("date", news.date);
    result.name = "updates.differenceSlice";
    result.set("intermediate_state", state);
    return seen.with_names(result);
}

// Counted by the channel alone. Who has missed too much begins anew, with its latest messages.
tl::value get_channel_difference(caller& who, const tl::value& call)
{
    constexpr int seconds_to_next = 5;
    constexpr std::size_t newest = 20;
    const view seen = who.sees();
    const chat& where = seen.chat_of(call["channel"]);
    const auto pts = static_cast<int>(call["pts"].number());
    if (pts <= 0)
        throw refusal{400, "PERSISTENT_TIMESTAMP_EMPTY"};
    // No limit of the client's applies here, just how far the channel's log reaches back.
    if (is_too_much(where.log, pts, {})) {
        // posts_of has the latest in front, so the first ones taken are the newest.
        tl::list messages;
        for (const post* each : seen.posts_of(where))
            if (messages.size() < newest)
                messages.push_back(seen.message(where, *each));
        return seen.with_names(tl::object(
            "updates.channelDifferenceTooLong",
            {{"final", true}, {"timeout", seconds_to_next}, {"dialog", seen.dialog(where)}, {"messages", messages}}));
    }
    const std::int64_t limit = std::min<std::int64_t>(page_size(call), who.all.longest_slice);
    const missed news = events_behind(seen, where.log, pts, 0, limit);
    // Starts as the empty answer. The full one has the same three fields, so below it needs just
    // another name and the two lists.
    tl::object result("updates.channelDifferenceEmpty",
                      {{"final", news.is_all}, {"pts", news.pts}, {"timeout", seconds_to_next}});
    if (news.pts == pts)
        return result;
    result.name = "updates.channelDifference";
    result.set("new_messages", news.messages);
    result.set("other_updates", news.updates);
    return seen.with_names(result);
}

constexpr method_entry entries[] = {
    {"updates.getChannelDifference", get_channel_difference},
    {"updates.getDifference", get_difference},
    {"updates.getState", get_state},
};

}  // namespace

const method_table update_methods = entries;

// The pts is that of the person's own log; each channel counts for itself and isn't in it. The
// unread count sums up the chats that the person belongs to, and the seq goes with the key, so two
// clients of one person can differ in it.
tl::object state_of(caller& who)
{
    const view seen = who.sees();
    int unread = 0;
    for (const chat& where : who.all.people.chats())
        if (where.has(who.user()))
            unread += seen.unread_in(where);
    return tl::object(
        "updates.state",
        {{"pts", who.user().log.pts}, {"date", who.all.log_date()}, {"seq", who.key().seq}, {"unread_count", unread}});
}
