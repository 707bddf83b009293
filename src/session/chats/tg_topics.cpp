/*
 * Reads, shows and changes the topics of the open forum. tg_gui_session_fetch_topics leads through
 * it: pages are read and joined with what was known, the unread messages are added up for the
 * forum's own row, and the topics become rows in the sidebar. session.topics holds the topics and
 * their newest messages side by side, with the same index for both, and whoever changes one has to
 * keep the other in step. Changes to a topic go to Telegram first, and then the list is fetched
 * again.
 */
#include "tg_topics.hpp"

#include <algorithm>

#include "tg_ask.hpp"
#include "tg_chat_list.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_gui_text.hpp"
#include "tg_history_requests.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_message_answers.hpp"
#include "tg_service_message.hpp"
#include "tg_writing_rights.hpp"

namespace {

// --- how much is unread ---

std::optional<std::uint32_t> count_messages(tg_session& session, const tg_forum_topic& topic)
{
    tg_mtproto_rpc_result answer;
    tg_messages_summary summary;
    // One message is enough to ask for, since it is the total that matters.
    if (session.ask(answer, "messages.getReplies(count)", tg_mtproto_build_messages_get_replies, session.open.chat,
                    topic.id, tg_history_page{.limit = 1}) != tg_outcome::answered ||
        tg_mtproto_parse_messages_summary(answer, summary) != tg_mtproto_tl_status::ok)
        return std::nullopt;
    // An answer without a total holds all messages there are, so they are counted instead. A count
    // of 8 gives 7 in the user's own topic and 8 in somebody else's, while 0 stays 0.
    const std::uint32_t count = summary.total.value_or(summary.messages);
    // Whoever began a topic wrote its first message.
    return std::min(topic.my && count > 0 ? count - 1 : count, tg_most_unread);
}

// Telegram says nothing of topics that the user never opened. They are counted, a few at a time.
void fill_unread(tg_session& session, const tg_chat_record& forum, tg_forum_topic_list& list, int& requests_left)
{
    for (tg_forum_topic& topic : list.topics()) {
        // For the remaining topics, Telegram's own number is kept.
        if (!tg_mtproto_topic_all_unread(topic, forum.date, forum.is(tg_chat_was_left)))
            continue;
        const tg_message_place place{forum.peer.id, topic.id};
        const tg_counted_topic* const known = session.counted_topics.find(place);
        // An earlier count is shown until a new one is there, even if it is out of date.
        topic.unread = known != nullptr ? known->unread : 0;
        // A count holds as long as the topic's newest message is the same. Otherwise it is made
        // anew, if the connection is there and some requests are left.
        if ((known != nullptr && known->top_message == topic.top_message) || requests_left == 0 ||
            !session.context.connected)
            continue;
        // Taken off before asking, so that failed requests use up the allowance too. It is shared
        // by all pages of one reading.
        --requests_left;
        if (const std::optional<std::uint32_t> count = count_messages(session, topic)) {
            topic.unread = *count;
            session.counted_topics.note({place, topic.top_message, *count});
        }
    }
}

// --- the newest message of each ---

tg_topic_message newest_of(const tg_message_record& message, const tg_mtproto_rpc_result& answer)
{
    tg_topic_message newest{
        .id = message.id, .date = message.date, .own = message.outgoing, .service = message.action != 0};
    newest.sender_name = tg_told_name(answer, message.from);
    // A service message says what happened by its action, so its text has to be put together here.
    newest.text = newest.service ? tg_mtproto_service_text(message, {newest.sender_name, newest.own, {}}).view()
                                 : message.text.view();
    return newest;
}

void read_messages(const tg_forum_topic_list& list, const tg_mtproto_rpc_result& answer, tg_topic_messages& messages)
{
    static tg_message_record message;
    // Topics whose message isn't in the answer keep an empty one, with date 0.
    messages = {};
    if (list.messages_offset == 0)
        return;
    const std::span topics = list.topics();
    // The messages stand in the middle of the answer. The walk gets the rest of the body from
    // there on, presented as a plain list of messages.
    tg_message_walk walk({0, tg_id::messages_messages, answer.body.subspan(list.messages_offset)});
    for (tg_peer chat; tg_mtproto_next_message_text(walk, message, chat);) {
        // Topics are matched by the number of their newest message. Messages that are nobody's
        // newest are passed over.
        const auto topic = std::ranges::find(topics, message.id, &tg_forum_topic::top_message);
        if (topic != topics.end())
            messages[static_cast<std::size_t>(topic - topics.begin())] = newest_of(message, answer);
    }
}

// --- the list ---

// Others may have begun at the same time, so that there are as many as before.
bool has_lost_some(const tg_forum_topic_list& known, const tg_forum_topic_list& fresh)
{
    const auto is_new = [&known](const tg_forum_topic& topic) {
        return std::ranges::find(known.topics(), topic.id, &tg_forum_topic::id) == known.topics().end();
    };
    const auto begun = static_cast<std::uint32_t>(std::ranges::count_if(fresh.topics(), is_new));
    // A smaller total shows a loss at once. If 10 topics were known and read, 2 new ones have come
    // and the total is 11, then 11 is less than 10 + 2, so one of the old ones is gone.
    return fresh.total < known.total || (begun > 0 && fresh.total < known.count + begun);
}

// The list is longer than what was read of it. The open topic doesn't vanish for that, nor do those with news, nor the
// older ones.
void keep_missing(const tg_session& session, tg_forum_topic_list& fresh, tg_topic_messages& messages)
{
    const std::span known = session.topics.list.topics();
    // Without any fresh topic everything known counts as older and may stay.
    const std::uint32_t oldest = fresh.count > 0 ? fresh.topics().back().top_message : UINT32_MAX;
    for (std::size_t i = 0; i < known.size() && fresh.count < fresh.total && fresh.count < messages.size(); ++i) {
        // If the fresh topics end at message 500, a known topic at 450 belongs to a part that
        // wasn't read, and stays. One at 620 should have been among them, so it goes, unless it is
        // open or has something unread.
        const bool stays = known[i].id == session.open.topic || known[i].unread > 0 || known[i].top_message < oldest;
        if (!stays || std::ranges::find(fresh.topics(), known[i].id, &tg_forum_topic::id) != fresh.topics().end())
            continue;
        // The message is written at the same index as its topic, before the count goes up.
        messages[fresh.count] = session.topics.messages[i];
        fresh.topic_list[fresh.count++] = known[i];
    }
}

void log_forum(tg_session_topics& topics, const tg_chat_record& forum)
{
    const bool has_left = forum.is(tg_chat_was_left);
    // The 1 makes leaving a change of its own: with the date 1000, a member is noted as 1000 and
    // somebody who left as 1001. The line is logged when this number changes.
    const std::uint32_t joined = forum.date + (has_left ? 1 : 0);
    if (std::exchange(topics.joined_logged, joined) != joined)
        tg_gui_log("topics: in the group since %lu%s", forum.date, has_left ? " (not a member)" : "");
}

// Compares what the log is read for. A new title or another pin alone doesn't bring all the topics
// into the log again.
bool is_same(const tg_forum_topic& one, const tg_forum_topic& other)
{
    return one.id == other.id && one.top_message == other.top_message && one.unread == other.unread &&
           one.read_inbox_max_id == other.read_inbox_max_id;
}

void log_topics(const tg_forum_topic_list& list, const tg_forum_topic_list& before)
{
    tg_gui_log("topics: %lu of %lu", list.count, list.total);
    if (std::ranges::equal(list.topics(), before.topics(), is_same))
        return;
    for (const tg_forum_topic& topic : list.topics())
        tg_gui_log("topic %lu: unread %lu mentions %lu read %lu top %lu%s%s", topic.id, topic.unread,
                   topic.unread_mentions, topic.read_inbox_max_id, topic.top_message, topic.pinned ? " pinned" : "",
                   topic.closed ? " closed" : "");
}

// The hidden mark counts for the general topic alone.
bool is_shown(const tg_forum_topic& topic)
{
    return topic.id != tg_general_topic || !topic.hidden;
}

// --- reading them ---

// Adds the page behind those that are there already.
tg_outcome read_page(tg_session& session, tg_forum_topic_list& all, tg_topic_messages& messages, int& counts_left)
{
    // Both are static and filled anew for each page, so their contents have to be copied into the
    // caller's lists before the next call.
    static tg_forum_topic_list page;
    static tg_topic_messages newest;
    std::uint32_t limit = session.window != nullptr ? 40 : 48;
    tg_topic_offset offset;
    // The next page begins behind the last topic that was taken. Its date comes from its newest
    // message, at the same index. For the first page the offset stays empty.
    if (all.count > 0) {
        const tg_forum_topic& last = all.topics().back();
        offset = {messages[all.count - 1].date, last.top_message, last.id};
    }
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = tg_ask_for_fewer(limit, [&] {
        return session.ask(answer, "channels.getForumTopics", tg_mtproto_build_channels_get_forum_topics,
                           tg_channel_of(session.open.chat), offset, limit);
    });
    if (outcome != tg_outcome::answered)
        return outcome;
    if (tg_mtproto_parse_forum_topics(answer, page) != tg_mtproto_tl_status::ok)
        return tg_outcome::no_answer;
    read_messages(page, answer, newest);
    // The answer also describes the forum itself. The date in it is needed to tell which topics
    // were never opened, and without it no topics are counted.
    if (tg_chat_record forum; tg_mtproto_find_channel(answer, session.open.chat.id, forum)) {
        log_forum(session.topics, forum);
        fill_unread(session, forum, page, counts_left);
    }
    // The latest page has the say about how many there are, as topics may come and go between two
    // requests.
    all.total = page.total;
    for (std::size_t i = 0; i < page.count && all.count < messages.size(); ++i) {
        // A topic that moved while the pages were read can come twice. The first one stays.
        if (std::ranges::find(all.topics(), page.topic_list[i].id, &tg_forum_topic::id) != all.topics().end())
            continue;
        messages[all.count] = newest[i];
        all.topic_list[all.count++] = page.topic_list[i];
        // Whoever wrote last has read the rest.
        if (newest[i].own)
            all.topic_list[all.count - 1].unread = 0;
    }
    return outcome;
}

// --- showing them ---

tg_gui_topic_row row_of(const tg_session& session, const tg_forum_topic& topic, const tg_topic_message& newest)
{
    tg_gui_topic_row row{.id = topic.id,
                         .title = topic.title,
                         .icon_colour = topic.icon_colour,
                         .unread = topic.unread,
                         .mentions = topic.unread_mentions,
                         .pinned = topic.pinned,
                         .closed = topic.closed,
                         .draft = {},
                         .last = {}};
    row.last.id = newest.id;
    row.last.text = newest.text;
    row.last.own = newest.own;
    row.last.own_name = session.own_name;
    row.last.service = newest.service;
    row.last.anonymous = true;
    row.last.sender_name = newest.sender_name;
    // Without a known message the date stays empty instead of showing the beginning of the
    // calendar.
    if (newest.date != 0)
        row.last.date = session.local_time(newest.date);
    // The open topic's draft is in the composer, and what was unread is there to be seen.
    if (topic.id == session.open.topic)
        row.unread = 0;
    else
        row.draft = session.drafts.text_in(session.open.chat, topic.id);
    return row;
}

void select_open_topic(const tg_session& session, tg_gui_chat_list& list)
{
    // The rows have been replaced just before, so the old index may point to another topic.
    list.selected = list.place_of(tg_row_id{tg_row_kind::topic, session.open.chat, session.open.topic});
}

bool has_topics(const tg_session& session)
{
    // A thread that is open within a forum isn't shown with the list of topics.
    return session.open.is_forum && !session.open.is_thread;
}

// --- changes ---

void log_change(const tg_session& session, std::string_view what, tg_outcome outcome)
{
    // In the log 0 means answered, 1 refused, and 2 any other failure.
    const int result = outcome == tg_outcome::answered ? 0 : outcome == tg_outcome::refused ? 1 : 2;
    tg_gui_log("topics: %s rc=%d %.40s", what, result, session.refusal());
}

// What Telegram took is in the list at once, also when it can't be read again.
tg_outcome change_topic(tg_session& session, std::uint32_t id, const tg_topic_change& change)
{
    const tg_outcome outcome = session.set("channels.editForumTopic", tg_mtproto_build_channels_edit_forum_topic,
                                           tg_channel_of(session.open.chat), id, change);
    log_change(session, "changed", outcome);
    if (outcome != tg_outcome::answered)
        return outcome;
    (void)tg_gui_session_fetch_topics(session);
    // Looked up after the fetch, which may have replaced the list. A field that wasn't part of the
    // change keeps its value.
    const std::span list = session.topics.list.topics();
    if (const auto topic = std::ranges::find(list, id, &tg_forum_topic::id); topic != list.end()) {
        topic->title = change.title.value_or(topic->title.view());
        topic->closed = change.closed.value_or(topic->closed);
    }
    // The fetch has drawn the rows already, but from before these two fields were set.
    tg_gui_topics_project(session);
    return outcome;
}

}  // namespace

void tg_count_forum(tg_session& session)
{
    if (!session.chats.shows_topics)
        return;
    const tg_gui_state* const state = session.state();
    // What the user is looking at counts as read, provided that he sees the newest messages.
    // Otherwise 0 stands for no topic, and all of them are added up.
    const std::uint32_t seen = state != nullptr && tg_gui_sees_newest(*state) ? session.open.topic : 0;
    std::uint32_t unread = 0;
    for (const tg_forum_topic& topic : session.topics.list.topics())
        if (is_shown(topic) && topic.id != seen)
            unread = std::min(unread + topic.unread, tg_most_unread);
    session.chats.unread.set(session.open.chat, 0, unread);
}

tg_outcome tg_gui_session_read_topics(tg_session& session)
{
    constexpr int most_pages = 6;
    constexpr int most_counted = 3;
    static tg_forum_topic_list fresh;
    static tg_topic_messages messages;
    tg_session_topics& topics = session.topics;
    // Later the first page is enough: there is what has changed. Only which ones are gone it doesn't say.
    int pages = topics.list.count == 0 ? most_pages : 1;
    // Resetting the count is enough, because entries behind it aren't looked at and are
    // overwritten as it grows.
    fresh.count = 0;
    int counts_left = most_counted;
    for (int page = 0; page < pages; ++page) {
        const std::uint32_t before = fresh.count;
        const tg_outcome outcome = read_page(session, fresh, messages, counts_left);
        // If the first page fails, the list that was known stays untouched. If a later one fails,
        // the pages before it are still used.
        if (outcome != tg_outcome::answered && page == 0) {
            tg_gui_log("topics: could not read them");
            return outcome;
        }
        // A page that adds nothing new ends the reading too, or the same offset would be asked for
        // again.
        if (outcome != tg_outcome::answered || fresh.count == before || fresh.count >= fresh.total)
            break;
        // This lengthens the loop that is running: when a topic is gone, the remaining pages tell
        // which one.
        if (has_lost_some(topics.list, fresh))
            pages = most_pages;
    }
    // Both this and the log compare with the list of before, so the new one may replace it only
    // after them.
    keep_missing(session, fresh, messages);
    log_topics(fresh, topics.list);
    topics.list = fresh;
    tg_gui_session_show_rights(session);
    topics.messages = messages;
    return tg_outcome::answered;
}

tg_outcome tg_gui_session_fetch_topics(tg_session& session)
{
    tg_outcome outcome = tg_outcome::answered;
    // The outcome leaves the lambda by reference as well, for the return below.
    session.read_now(tg_reading::topics,
                     [&outcome](tg_session& here) { return outcome = tg_gui_session_read_topics(here); });
    if (outcome != tg_outcome::answered)
        return outcome;
    // Nothing is counted or drawn after a failed reading, so the numbers on the screen stay.
    tg_count_forum(session);
    tg_gui_topics_project(session);
    return outcome;
}

bool tg_gui_topics_project(tg_session& session)
{
    tg_gui_state* const state = session.state();
    // Search results in the sidebar aren't replaced by topics. False tells the caller that no
    // topics were drawn.
    if (state == nullptr || !has_topics(session) || !session.chats.shows_topics || state->sidebar.lists_found())
        return false;
    std::vector<tg_gui_topic_row> rows;
    const std::span topics = session.topics.list.topics();
    // Goes by the index of the whole list, hidden topic included, because the messages are found
    // by that index.
    for (std::size_t i = 0; i < topics.size(); ++i)
        if (is_shown(topics[i]))
            rows.push_back(row_of(session, topics[i], session.topics.messages[i]));
    tg_gui_driver_show_topics(*state, session.open.chat, rows);
    select_open_topic(session, state->chats);
    tg_gui_topic_subtitle(session);
    return true;
}

void tg_gui_topic_subtitle(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    const tg_open_place& open = session.open;
    state->topic_title.clear();
    state->shows_part = open.is_part();
    // Outside a forum's topic list this is 0, even when a thread is open.
    state->open_topic = has_topics(session) ? open.topic : 0;
    if (!has_topics(session))
        return;
    // The general topic may be missing from the list, and then has its name from the program's own
    // texts. Any other topic that isn't known leaves the title empty, which gives it the plain
    // subtitle below.
    if (const tg_forum_topic* const topic = tg_gui_session_topic(session, open.topic))
        tg_gui_driver_line_from_utf8(state->topic_title, topic->title);
    else if (open.topic == tg_general_topic)
        state->topic_title = tg_str(1780, "General");
    if (open.topic == 0)
        state->header.subtitle = tg_str(1782, "Topics: choose one on the left");
    else if (state->topic_title.empty())
        state->header.subtitle = tg_str(1781, "Topic");
    else
        state->header.subtitle = state->topic_title;
}

bool tg_gui_session_topics_show(tg_session& session)
{
    if (!has_topics(session))
        return false;
    // Set before fetching, because both counting and drawing do nothing without it.
    session.chats.shows_topics = true;
    // When the topics can't be read, those known from before are shown, and that is a success too.
    return tg_gui_session_fetch_topics(session) == tg_outcome::answered || tg_gui_topics_project(session);
}

void tg_gui_session_topics_leave(tg_session& session)
{
    // Cleared before the reload, so that the sidebar belongs to the chats again by then.
    session.chats.shows_topics = false;
    tg_gui_session_reload_chats(session);
}

const tg_forum_topic* tg_gui_session_topic(const tg_session& session, std::uint32_t id)
{
    const std::span topics = session.topics.list.topics();
    const auto found = std::ranges::find(topics, id, &tg_forum_topic::id);
    // 0 stands for no topic and finds nobody. The pointer leads into the session's list, so it is
    // of use until the topics are read again.
    return id != 0 && found != topics.end() ? &*found : nullptr;
}

tg_outcome tg_gui_session_topic_create(tg_session& session, std::string_view title, std::uint32_t& id)
{
    // Stays 0 when the request fails, or when the topic was made but the answer can't be read.
    id = 0;
    tg_mtproto_rpc_result answer;
    const tg_meant_message meant{session.open.chat, 0, "new topic " + std::string(title)};
    // Telegram accepts a random number once, so that repeating a request with the same one doesn't
    // make a second topic. The number comes from the session's unconfirmed messages, which get the
    // chat and the title as what is meant.
    const tg_outcome outcome = session.unconfirmed.send(meant, [&](std::uint64_t random_id) {
        return session.set(answer, "channels.createForumTopic", tg_mtproto_build_channels_create_forum_topic,
                           tg_channel_of(session.open.chat), title, random_id);
    });
    log_change(session, "made", outcome);
    if (outcome != tg_outcome::answered)
        return outcome;
    // A topic has the number of the service message that began it.
    if (tg_updates_summary made; tg_mtproto_parse_updates_summary(answer, made) == tg_mtproto_tl_status::ok)
        id = made.message_id;
    (void)tg_gui_session_fetch_topics(session);
    return outcome;
}

tg_outcome tg_gui_session_topic_rename(tg_session& session, std::uint32_t id, std::string_view title)
{
    // Leaves closed unset, so that Telegram and the list keep it as it is.
    return change_topic(session, id, {.title = title});
}

tg_outcome tg_gui_session_topic_close(tg_session& session, std::uint32_t id, bool is_closed)
{
    // Closes or opens the topic again, without touching its title.
    return change_topic(session, id, {.closed = is_closed});
}
