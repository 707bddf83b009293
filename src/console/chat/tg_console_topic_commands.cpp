/*
 * Shows the topics of the open forum by number, moves the reader into one of them or back to the
 * whole chat, and makes, renames, closes or reopens topics. Requests fill the topic list in the
 * session, while chat.topics remembers which id stood under which printed number, so that a number
 * typed later still means what the reader saw. Moves go through go_to, which sets the place in the
 * session before the chat is shown again. Topic 0 stands for the whole chat.
 */
#include "tg_console_commands.hpp"

#include <algorithm>

#include "tg_open_chat.hpp"
#include "tg_scan.hpp"
#include "tg_topics.hpp"

namespace {

constexpr std::uint32_t general_topic = 1;
constexpr tg_wording no_topics{2152, "This chat has no topics."};

// Refills the session's list. False comes with a message already given, so callers just return. A
// refusal by the service is told as having no topics.
bool read_topics(tg_console_chat& chat)
{
    tg_session& session = chat.session;
    if (session.open.chat.kind != tg_peer_kind::channel) {
        chat.console.say(no_topics);
        return false;
    }
    const tg_outcome outcome = tg_gui_session_read_topics(session);
    if (outcome == tg_outcome::refused)
        chat.console.say(no_topics);
    else if (outcome != tg_outcome::answered)
        chat.console.say({2200, "Telegram did not give the topics. Try again."});
    return outcome == tg_outcome::answered;
}

std::span<const tg_forum_topic> topics_of(const tg_console_chat& chat)
{
    return chat.session.topics.list.topics();
}

bool has_draft(const tg_console_chat& chat, std::uint32_t topic)
{
    const tg_peer open = chat.open_chat();
    return std::ranges::any_of(chat.session.drafts.all(), [&](const tg_draft& draft) {
        // An empty draft doesn't count. One with topic 0 belongs to the general topic: max(0, 1)
        // is 1, while a draft in topic 7 stays at 7.
        return draft.chat == open && !draft.text.empty() && std::max(draft.topic, general_topic) == topic;
    });
}

void print_topic(tg_console_page& page, const tg_console_chat& chat, const tg_forum_topic& topic)
{
    constexpr std::uint32_t most_shown = 100'000;
    page.received(topic.title);
    if (topic.title.empty())
        page.say({2138, "(no title)"});
    if (topic.unread == 1)
        page.say({2330, "  (%lu new)"}, topic.unread);
    else if (topic.unread > 0)
        page.say({2139, "  (%lu new)"}, topic.unread % most_shown);
    if (topic.closed)
        page.say({2140, "  [closed]"});
    if (has_draft(chat, topic.id))
        page.say({2141, "  [draft]"});
    if (topic.id == chat.session.open.topic)
        page.say({2142, "  <- reading"});
    if (chat.lines.shows_ids())
        page.say({2143, "  #%lu read %lu of %lu"}, topic.id, topic.read_inbox_max_id, topic.top_message);
    page.end_line();
}

void go_to(tg_console_chat& chat, std::uint32_t topic)
{
    tg_gui_session_go_to(chat.session, chat.open_chat(), {.topic = topic});
    chat.forget_latest();
    chat.show_anew();
}

// The number counts from 1 and must not be 0, or number - 1 would wrap; the caller keeps 0 away.
void choose(tg_console_chat& chat, std::uint32_t number)
{
    if (topics_of(chat).empty() && !read_topics(chat))
        return;
    // The list counts as it was shown. It is read again with each change of a topic.
    const std::span topics = topics_of(chat);
    // What was printed wins over the place in the list: if 3 was shown for a topic that has since
    // moved to fifth place, its id still finds it. If that topic has left the list, the search
    // fails and doesn't fall back to the third place.
    const std::uint32_t* const shown = chat.topics.find(number);
    const auto found = shown != nullptr          ? std::ranges::find(topics, *shown, &tg_forum_topic::id)
                       : number <= topics.size() ? topics.begin() + static_cast<std::ptrdiff_t>(number - 1)
                                                 : topics.end();
    if (found == topics.end()) {
        chat.console.say({2201, "No topic with that number: /topics lists them."});
        return;
    }
    // A copy, because found points into the session's list and go_to works on that session before
    // the title is printed.
    const tg_forum_topic topic = *found;
    go_to(chat, topic.id);
    tg_console_say_about(chat, {2202, "Topic: "}, topic.title,
                         {2203, " (what you write goes there; /topic alone: every topic)\n"});
}

// --- changes ---

void say_refusal(tg_console_chat& chat, tg_outcome outcome)
{
    if (outcome == tg_outcome::refused)
        chat.console.say({2291, "Telegram refused: %.48s"}, chat.session.refusal());
    else
        chat.console.say({2153, "No answer from Telegram. Try again."});
}

void create(tg_console_chat& chat, std::string_view name)
{
    // If this is still 0 after an answer, the reader stays in the present topic.
    std::uint32_t id = 0;
    if (chat.session.open.chat.kind != tg_peer_kind::channel) {
        chat.console.say(no_topics);
        return;
    }
    const tg_outcome outcome = tg_gui_session_topic_create(chat.session, tg_console_utf8(name), id);
    if (outcome != tg_outcome::answered) {
        say_refusal(chat, outcome);
        return;
    }
    const std::span topics = topics_of(chat);
    const auto made = std::ranges::find(topics, id, &tg_forum_topic::id);
    if (id != 0)
        go_to(chat, id);
    if (id != 0 && made != topics.end()) {
        const auto number = static_cast<std::uint32_t>(made - topics.begin() + 1);
        // Entered as if it had been printed, so /topic with this number finds the new topic
        // without another /topics.
        chat.topics.show(number, id);
        chat.console.say({2292, "Topic made, number %lu: what you write goes there."}, number);
    } else {
        chat.console.say({2154, "Topic made."});
    }
}

// The word is rename, close or reopen; tg_console_topic lets no other through. The change is made
// to the topic being read.
void change(tg_console_chat& chat, std::string_view word, std::string_view name)
{
    tg_session& session = chat.session;
    const std::uint32_t topic = session.open.topic;
    if (topic == 0) {
        chat.console.say({2151, "Choose the topic first with /topic and its number."});
        return;
    }
    const tg_outcome outcome = word == "rename" ? tg_gui_session_topic_rename(session, topic, tg_console_utf8(name))
                                                : tg_gui_session_topic_close(session, topic, word == "close");
    if (outcome != tg_outcome::answered) {
        say_refusal(chat, outcome);
        return;
    }
    if (word == "rename")
        chat.console.say({2155, "Topic renamed."});
    else if (word == "close")
        chat.console.say({2156, "Topic closed: only admins can write in it."});
    else
        chat.console.say({2157, "Topic open again."});
    chat.show_anew();
}

}  // namespace

void tg_console_topics(tg_console_chat& chat, std::string_view)
{
    if (!read_topics(chat))
        return;
    const std::span topics = topics_of(chat);
    tg_console_page page;
    page.say({2137, "Topics (/topic n reads one):\n"});
    std::uint32_t number = 0;
    // Cleared only after a good read, so a failed one leaves the old numbers in use. Without this,
    // a list of 9 after one of 12 would leave 10 to 12 leading to earlier topics.
    chat.topics = {};
    for (const tg_forum_topic& topic : topics) {
        chat.topics.show(++number, topic.id);
        page.print("%3lu  ", number);
        print_topic(page, chat, topic);
    }
    if (topics.size() < chat.session.topics.list.total)
        page.say({2144, "(the %lu most active of %lu)\n"}, topics.size(), chat.session.topics.list.total);
    chat.console.print(page);
}

void tg_console_topic(tg_console_chat& chat, std::string_view wish)
{
    std::string_view name = wish;
    // Takes the first word off name: "rename Old news" leaves "Old news" there once the blanks are
    // skipped.
    const std::string_view word = tg_take_word(name);
    tg_skip_blanks(name);
    const bool has_name = !name.empty();
    if (wish.empty() || wish == "0") {
        go_to(chat, 0);
        chat.console.say({2198, "Every topic again: /history shows them."});
    } else if (word == "new" && has_name) {
        create(chat, name);
    } else if (word == "new") {
        chat.console.say({2149, "Usage: /topic new <name>"});
    } else if (word == "rename" && !has_name) {
        chat.console.say({2150, "Usage: /topic rename <name>"});
    } else if (word == "rename" || wish == "close" || wish == "reopen") {
        // Close and reopen are compared with all that was typed, so "close it" doesn't close the
        // topic but goes on to be tried as a number.
        change(chat, word, name);
    } else if (const std::uint32_t number = tg_console_number(wish)) {
        choose(chat, number);
    } else {
        chat.console.say({2199, "Use /topic and a number from /topics."});
    }
}
