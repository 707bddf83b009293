#include "tg_topics.hpp"

#include <algorithm>

#include "tg_chat_list.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_display.hpp"
#include "tg_gui_text.hpp"
#include "tg_history_requests.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_message_answers.hpp"
#include "tg_service_message.hpp"

namespace {

constexpr std::uint32_t general_topic = 1;
constexpr std::uint32_t most_unread = 99'999;

// --- how much is unread ---

std::optional<std::uint32_t> count_messages(tg_session& session, const tg_forum_topic& topic)
{
    tg_mtproto_rpc_result answer;
    tg_messages_summary summary;
    if (session.ask(answer, "messages.getReplies(count)", tg_mtproto_build_messages_get_replies, session.open.chat,
                    topic.id, tg_history_page{.limit = 1}) != tg_outcome::answered ||
        tg_mtproto_parse_messages_summary(answer, summary) != tg_mtproto_tl_status::ok)
        return std::nullopt;
    const std::uint32_t count = summary.total.value_or(summary.messages);
    // Whoever began a topic wrote its first message.
    return std::min(topic.my && count > 0 ? count - 1 : count, most_unread);
}

tg_counted_topic* counted_before(tg_session_topics& topics, std::uint64_t channel, std::uint32_t topic)
{
    const auto found = std::ranges::find_if(topics.counted, [&](const tg_counted_topic& each) {
        return each.channel_id == channel && each.topic == topic;
    });
    return found != topics.counted.end() ? &*found : nullptr;
}

void remember_count(tg_session_topics& topics, const tg_counted_topic& count)
{
    tg_counted_topic* place = counted_before(topics, count.channel_id, count.topic);
    if (place == nullptr) {
        place = &topics.counted[topics.oldest_counted];
        topics.oldest_counted = (topics.oldest_counted + 1) % topics.counted.size();
    }
    *place = count;
}

// Telegram says nothing of topics that the user never opened. They are counted, a few at a time.
void fill_unread(tg_session& session, const tg_chat_record& forum)
{
    constexpr int most_requests = 3;
    int requests = 0;
    for (tg_forum_topic& topic : session.topics.list.topics()) {
        if (!tg_mtproto_topic_all_unread(topic, forum.date, forum.is(tg_chat_was_left)))
            continue;
        const tg_counted_topic* const known = counted_before(session.topics, forum.peer.id, topic.id);
        topic.unread = known != nullptr ? known->unread : 0;
        if ((known != nullptr && known->top_message == topic.top_message) || requests == most_requests ||
            !session.context.connected)
            continue;
        ++requests;
        if (const std::optional<std::uint32_t> count = count_messages(session, topic)) {
            topic.unread = *count;
            remember_count(session.topics, {forum.peer.id, topic.id, topic.top_message, *count});
        }
    }
}

// --- the newest message of each ---

tg_topic_message newest_of(const tg_message_record& message, const tg_mtproto_rpc_result& answer)
{
    tg_topic_message newest{
        .id = message.id, .date = message.date, .own = message.outgoing, .service = message.action != 0};
    tg_user_record sender;
    if (message.from.kind == tg_peer_kind::user && tg_mtproto_find_user(answer, message.from.id, sender))
        newest.sender_name = tg_user_name(sender);
    newest.text = newest.service ? tg_mtproto_service_text(message, {newest.sender_name, newest.own, {}}).view()
                                 : message.text.view();
    return newest;
}

void read_messages(tg_session_topics& topics, const tg_mtproto_rpc_result& answer)
{
    static tg_message_record message;
    topics.messages = {};
    if (topics.list.messages_offset == 0)
        return;
    const std::span list = topics.list.topics();
    tg_message_walk walk({0, tg_id::messages_messages, answer.body.subspan(topics.list.messages_offset)});
    for (tg_peer chat; tg_mtproto_next_message_text(walk, message, chat);) {
        const auto topic = std::ranges::find(list, message.id, &tg_forum_topic::top_message);
        if (topic != list.end())
            topics.messages[static_cast<std::size_t>(topic - list.begin())] = newest_of(message, answer);
    }
}

// The forum's own row in the chat list tells of all its topics but the open one.
void set_forum_unread(tg_session& session)
{
    std::uint32_t unread = 0;
    for (const tg_forum_topic& topic : session.topics.list.topics())
        if (topic.id != session.open.topic)
            unread = std::min(unread + topic.unread, most_unread);
    tg_gui_session_set_unread(session, session.open.chat, unread);
}

// --- showing them ---

tg_gui_topic_row row_of(const tg_session& session, const tg_forum_topic& topic, const tg_topic_message& newest)
{
    tg_gui_topic_row row{.id = topic.id,
                         .title = topic.title,
                         .icon_colour = topic.icon_colour,
                         .unread = newest.own ? 0 : topic.unread,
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
    if (newest.date != 0)
        row.last.date = session.local_time(newest.date);
    // The open topic's draft is in the composer.
    const tg_draft* const draft =
        topic.id == session.open.topic ? nullptr : session.drafts.find(session.open.chat, topic.id);
    if (draft != nullptr)
        row.draft = draft->text;
    return row;
}

void select_open_topic(const tg_session& session, tg_gui_chat_list& list)
{
    list.selected = list.place_of(tg_row_id{tg_row_kind::topic, session.open.chat, session.open.topic});
    if (list.selected != tg_gui_none)
        list.rows()[static_cast<std::size_t>(list.selected)].unread = 0;
}

bool has_topics(const tg_session& session)
{
    return session.is_open && session.open.is_forum && !session.open.is_thread;
}

// What Telegram took is in the list at once, also when it can't be read again.
tg_outcome changed(tg_session& session, std::uint32_t id, tg_outcome outcome, const tg_topic_change& change)
{
    if (outcome != tg_outcome::answered)
        return outcome;
    (void)tg_gui_session_read_topics(session);
    const std::span list = session.topics.list.topics();
    if (const auto topic = std::ranges::find(list, id, &tg_forum_topic::id); topic != list.end()) {
        topic->title = change.title.value_or(topic->title.view());
        topic->closed = change.closed.value_or(topic->closed);
    }
    tg_gui_topics_project(session);
    return outcome;
}

using topic_title = std::array<char, 257>;

}  // namespace

tg_outcome tg_gui_session_read_topics(tg_session& session)
{
    constexpr std::uint32_t limit = 40;
    static tg_forum_topic_list fresh;
    session.topics.read_at = session.server_time();
    tg_mtproto_rpc_result answer;
    tg_outcome outcome = session.ask(answer, "channels.getForumTopics", tg_mtproto_build_channels_get_forum_topics,
                                     tg_channel_of(session.open.chat), limit);
    if (outcome == tg_outcome::answered && tg_mtproto_parse_forum_topics(answer, fresh) != tg_mtproto_tl_status::ok)
        outcome = tg_outcome::no_answer;
    if (outcome != tg_outcome::answered) {
        tg_gui_log("topics: could not read them");
        return outcome;
    }
    session.topics.list = fresh;
    read_messages(session.topics, answer);
    if (tg_chat_record forum; tg_mtproto_find_channel(answer, session.open.chat.id, forum))
        fill_unread(session, forum);
    tg_gui_log("topics: %lu of %lu", fresh.count, fresh.total);
    return outcome;
}

tg_outcome tg_gui_session_fetch_topics(tg_session& session)
{
    const tg_outcome outcome = tg_gui_session_read_topics(session);
    if (outcome != tg_outcome::answered)
        return outcome;
    set_forum_unread(session);
    tg_gui_topics_project(session);
    return outcome;
}

bool tg_gui_topics_project(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr || !has_topics(session) || !session.chats.shows_topics || state->sidebar.lists_found())
        return false;
    std::vector<tg_gui_topic_row> rows;
    const std::span topics = session.topics.list.topics();
    for (std::size_t i = 0; i < topics.size(); ++i)
        if (topics[i].id != general_topic || !topics[i].hidden)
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
    state->forum_header = has_topics(session);
    state->open_topic = state->forum_header ? open.topic : 0;
    if (!state->forum_header)
        return;
    if (const tg_forum_topic* const topic = tg_gui_session_topic(session, open.topic))
        tg_gui_driver_line_from_utf8(state->topic_title, topic->title);
    else if (open.topic == general_topic)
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
    session.chats.shows_topics = true;
    return tg_gui_session_fetch_topics(session) == tg_outcome::answered || tg_gui_topics_project(session);
}

void tg_gui_session_topics_leave(tg_session& session)
{
    session.chats.shows_topics = false;
    tg_gui_session_reload_chats(session);
}

const tg_forum_topic* tg_gui_session_topic(const tg_session& session, std::uint32_t id)
{
    const std::span topics = session.topics.list.topics();
    const auto found = std::ranges::find(topics, id, &tg_forum_topic::id);
    return id != 0 && found != topics.end() ? &*found : nullptr;
}

tg_outcome tg_gui_session_topic_create(tg_session& session, std::string_view title, std::uint32_t& id)
{
    topic_title utf8;
    tg_mtproto_rpc_result answer;
    if (!has_topics(session) || title.empty() || !tg_mtproto_latin1_to_utf8(title, utf8))
        return tg_outcome::failed;
    const tg_outcome outcome =
        session.ask(answer, "channels.createForumTopic", tg_mtproto_build_channels_create_forum_topic,
                    tg_channel_of(session.open.chat), std::string_view(utf8.data()), tg_random_id());
    if (outcome != tg_outcome::answered)
        return outcome;
    tg_updates_summary made;
    id = tg_mtproto_parse_updates_summary(answer, made) == tg_mtproto_tl_status::ok ? made.message_id : 0;
    tg_gui_log("topics: made");
    (void)tg_gui_session_fetch_topics(session);
    return outcome;
}

tg_outcome tg_gui_session_topic_rename(tg_session& session, std::uint32_t id, std::string_view title)
{
    topic_title utf8;
    if (!has_topics(session) || title.empty() || !tg_mtproto_latin1_to_utf8(title, utf8))
        return tg_outcome::failed;
    const tg_topic_change change{.title = utf8.data()};
    return changed(session, id,
                   session.tell("channels.editForumTopic", tg_mtproto_build_channels_edit_forum_topic,
                                tg_channel_of(session.open.chat), id, change),
                   change);
}

tg_outcome tg_gui_session_topic_close(tg_session& session, std::uint32_t id, bool is_closed)
{
    if (!has_topics(session))
        return tg_outcome::failed;
    const tg_topic_change change{.closed = is_closed};
    return changed(session, id,
                   session.tell("channels.editForumTopic", tg_mtproto_build_channels_edit_forum_topic,
                                tg_channel_of(session.open.chat), id, change),
                   change);
}
