/*
 * Carries out the typed commands that act on the open chat's messages: scheduling, forwarding,
 * hiding, translating, reacting, voting and pressing a bot's buttons. A command turns its words
 * into a message id or a list number, makes a blocking-style call on chat.session, and turns the
 * outcome into a line or a page. Where no id is typed, chat.latest supplies the message, and 0
 * there means there is none. Numbers typed for scheduled messages and buttons refer to a list
 * shown earlier, so chat.later and chat.latest.keyboard remember what was shown, and a stale
 * number is caught before it reaches another item.
 */
#include "tg_console_commands.hpp"

#include <algorithm>

#include "tg_bot_buttons.hpp"
#include "tg_hidden_messages.hpp"
#include "tg_message_changes.hpp"
#include "tg_polls.hpp"
#include "tg_reacting.hpp"
#include "tg_scan.hpp"
#include "tg_scheduled.hpp"
#include "tg_send.hpp"
#include "tg_send_failure.hpp"
#include "tg_time.hpp"
#include "tg_translation.hpp"
#include "tg_voting.hpp"

namespace {

// Shared by the commands that show text from Telegram. The program's own words go through say, the
// foreign text through received, which is told to keep its line breaks so that polls and
// translations stay in several lines.
void print_text(tg_console_chat& chat, const tg_wording& before, std::string_view text)
{
    tg_console_page page;
    page.say(before);
    page.received(text, tg_line_breaks::kept);
    page.end_line();
    chat.console.print(page);
}

// --- scheduled messages ---

constexpr tg_wording later_usage{2377,
                                 "Use /later 21:30 text, /later 28/11 21:30 text, /later send n or /later delete n."};

// Asks for the list anew on each call and numbers it from 1. The ids behind those numbers go into
// chat.later, where act_later looks them up.
void list_later(tg_console_chat& chat)
{
    if (tg_gui_session_later_list(chat.session) != tg_outcome::answered) {
        chat.console.say(tg_not_taken);
        return;
    }
    // Cleared after the request has succeeded, so a failed one leaves the numbers on the screen
    // usable. It comes before the empty test, so an empty list also drops the old numbers.
    chat.later = {};
    if (chat.session.lists.scheduled.empty()) {
        chat.console.say({2372, "No scheduled messages in this chat."});
        return;
    }
    tg_console_page page;
    page.say({2373, "Scheduled messages:\n"});
    std::uint32_t number = 0;
    for (const tg_scheduled_message& message : chat.session.lists.scheduled) {
        // The number goes up before it is used: the first message is stored and printed as 1.
        chat.later.show(++number, message.id);
        page.print("  %d  %s  ", number,
                   tg_gui_session_later_time(chat.session, chat.session.local_time(message.date)));
        page.received(message.text);
        page.end_line();
    }
    chat.console.print(page);
}

// Sends or deletes one scheduled message by its list number. The list is fetched first, so the id
// is checked against what is there now and not just against what was shown.
void act_later(tg_console_chat& chat, std::string_view typed, tg_later_act act)
{
    constexpr tg_wording not_there{2374, "No such scheduled message: /later lists them."};
    if (tg_gui_session_later_list(chat.session) != tg_outcome::answered) {
        chat.console.say(tg_not_taken);
        return;
    }
    const std::vector<tg_scheduled_message>& there = chat.session.lists.scheduled;
    const std::uint32_t number = tg_console_number(typed);
    // The list may be older than the message, and others may have left it.
    const std::uint32_t* const shown = chat.later.find(number);
    // A number counts straight into the fresh list just when no list is remembered: /later send 2
    // then takes there[1]. With a remembered list, an unknown number isn't tried this way, since
    // the positions may have moved and another message would be hit.
    const bool is_unlisted = chat.later.empty() && number != 0 && number <= there.size();
    // 0 stands for no message found, and the search below then ends in the "no such" line.
    const std::uint32_t id = shown != nullptr ? *shown : is_unlisted ? there[number - 1].id : 0;
    // A remembered id may have been sent or deleted since. Then nothing is done, even if another
    // message now has that position.
    if (std::ranges::find(there, id, &tg_scheduled_message::id) == there.end()) {
        chat.console.say(not_there);
        return;
    }
    const tg_outcome outcome = tg_gui_session_later_act(chat.session, id, act);
    // A message sent now is newer than the one remembered as latest, and its new id isn't known
    // here. Clearing the field makes /forward without an id say there is nothing, instead of
    // taking an older message. No answer counts too, because the message may have gone out.
    if (act == tg_later_act::send_now && (outcome == tg_outcome::answered || outcome == tg_outcome::no_answer))
        chat.latest.any = 0;
    // The message can also vanish between the check above and this request; had_gone picks the
    // wording for that case.
    tg_console_say_end(
        chat, outcome,
        act == tg_later_act::send_now ? tg_wording{2375, "Sent now."} : tg_wording{2376, "Scheduled message deleted."},
        tg_gui_session_later_had_gone(chat.session) ? not_there : tg_not_taken);
}

// Splits the wish into a time and a text, checks the time, then schedules the text. A time without
// text gets the usage line, so an empty message isn't scheduled.
void send_later(tg_console_chat& chat, std::string_view wish)
{
    tg_session& session = chat.session;
    const std::optional<tg_later_time> time = tg_later_parse(wish, session.local_now());
    if (!time || time->rest.empty()) {
        chat.console.say(later_usage);
        return;
    }
    tg_later_moment moment;
    // The typed time is what remains in front of the text. For "21:30 hello" the rest is 5 of 11
    // characters, so the first 6, "21:30 ", are taken and trimmed. This relies on rest being the
    // tail of wish.
    const std::string_view typed_time = wish.substr(0, wish.size() - time->rest.size());
    if (tg_gui_session_later_when(session, tg_trimmed(typed_time), moment) != tg_later_check::ok) {
        chat.console.say({2378, "That time has passed, or is more than a year away."});
        return;
    }
    const tg_outcome outcome = tg_gui_session_send_later(session, tg_console_utf8(time->rest), moment);
    // No answer is kept apart from a refusal: the message may be scheduled all the same, so the
    // line names /later, where the user can look before typing it again.
    if (outcome == tg_outcome::answered)
        chat.console.say({2371, "Scheduled for %s."}, moment.shown);
    else if (outcome == tg_outcome::no_answer)
        chat.console.say(tg_later_not_confirmed, "/later");
    else
        chat.say_not_sent(outcome);
}

// --- forwarding ---

void forward(tg_console_chat& chat, std::uint32_t message_id, const tg_peer& to)
{
    // Used by both forward commands, which have checked the id and the chat by now. The result has
    // four endings: unconfirmed, refused, sent to Saved Messages, or sent to another chat.
    const tg_outcome outcome = tg_gui_session_forward(chat.session, message_id, to);
    if (outcome == tg_outcome::no_answer) {
        chat.console.say({0, "%s"},
                         tg_console_ui_text(tg_gui_send_failure_line(tg_gui_send_end::unconfirmed, {}).c_str()));
    } else if (outcome != tg_outcome::answered) {
        // The reason is read from the session's last refusal, so no other request may come between
        // the forward and this line. An empty one becomes "no reply".
        const tg_display_text<80> reason = tg_refusal_reason(chat.session.refusal());
        chat.console.say({2301, "Could not forward message: %.80s"},
                         tg_console_ui_text(reason.empty() ? tg_str(2302, "no reply") : reason.c_str()));
    } else if (to.kind == tg_peer_kind::self) {
        chat.console.say({2280, "Forwarded to Saved Messages."});
    } else {
        // The chat may be absent from the known ones; the line then ends without a name.
        const tg_peer_cache_entry* const known = chat.session.known.find(to);
        tg_console_say_about(chat, {2251, "Forwarded to "}, known != nullptr ? known->label() : "");
    }
}

constexpr tg_wording nothing_to_forward{2250, "No recent message is available to forward."};

// --- polls ---

// Null, and said, when there is none to vote in.
const tg_poll_entry* latest_poll(tg_console_chat& chat)
{
    // Two things must hold: a message with a poll has been shown, and the session still has that
    // poll. The pointer leads into chat.session.polls, so it is for use before that store changes.
    const tg_poll_entry* const poll =
        chat.latest.with_poll != 0 ? tg_mtproto_poll_find(chat.session.polls, chat.latest.poll_id) : nullptr;
    if (poll == nullptr)
        chat.console.say({2260, "No poll shown here yet: /history shows the recent messages again."});
    return poll;
}

// Nothing for words that aren't a choice in this poll. "none" chooses no answer.
std::optional<tg_poll_choice> choice_in(const tg_poll_entry& poll, std::string_view typed)
{
    // Turns typed answer numbers into a set with one bit for each answer. Words longer than three
    // characters are turned down before they are read as numbers, and a single bad word makes the
    // whole input invalid.
    constexpr std::size_t most_digits = 3;
    tg_poll_choice chosen;
    // The empty set is a valid result, the wish to take a vote back, and differs from nullopt,
    // which means the words were wrong.
    if (typed == "none")
        return chosen;
    // Copied because the view can't be written to. "1,3" becomes "1 3", so commas and blanks both
    // part the numbers, and bits 0 and 2 are set.
    std::string words(typed);
    std::ranges::replace(words, ',', ' ');
    std::string_view rest = words;
    for (std::string_view word = tg_take_word(rest); !word.empty(); word = tg_take_word(rest)) {
        const std::uint32_t number = word.size() <= most_digits ? tg_console_number(word) : 0;
        if (number == 0 || number > poll.answers().size())
            return std::nullopt;
        chosen.set(number - 1);
    }
    // No words at all leave no bit set and count as wrong. A repeated number sets the same bit, so
    // "2 2" still passes in a poll that takes one answer.
    const bool is_valid = chosen.any() && (poll.multiple_choice || chosen.count() == 1);
    return is_valid ? std::optional(chosen) : std::nullopt;
}

// --- a bot's buttons ---

void list_buttons(tg_console_chat& chat)
{
    // Remembers which buttons these numbers belong to. tg_console_press compares this checksum
    // before it presses anything.
    chat.latest.keyboard = chat.session.keyboard.checksum();
    tg_console_page page;
    page.say({2354, "Buttons (press one with /press and its number):\n"});
    std::uint32_t number = 0;
    for (const tg_bot_button& each : chat.session.keyboard.buttons) {
        page.print("  %d  ", ++number);
        page.received(each.label);
        page.end_line();
    }
    chat.console.print(page);
}

// The bot's texts, links and texts to copy are just printed; no link is opened and nothing is put
// on a clipboard here.
void say_answer(tg_console_chat& chat, const tg_key_answer& answer)
{
    switch (answer.end) {
        case tg_key_end::done:
            chat.console.say({2356, "Pressed."});
            break;
        case tg_key_end::says:
        case tg_key_end::alerts:
            print_text(chat, {2358, "The bot says: "}, answer.text);
            break;
        case tg_key_end::opens_link:
            print_text(chat, {2359, "The button's link: "}, answer.text);
            break;
        case tg_key_end::copies:
            print_text(chat, {2360, "The button's text: "}, answer.text);
            break;
        case tg_key_end::not_served:
            chat.console.say({2357, "That button needs Telegram's own app."});
            break;
        case tg_key_end::unconfirmed:
            chat.say_not_sent(tg_outcome::no_answer);
            break;
        case tg_key_end::failed:
            chat.console.say(tg_not_taken);
            break;
    }
}

}  // namespace

void tg_console_silent(tg_console_chat& chat, std::string_view text)
{
    if (text.empty())
        chat.console.say({2346, "Use: /silent <text>"});
    else
        chat.send(text, true);
}

void tg_console_later(tg_console_chat& chat, std::string_view wish)
{
    // Words are taken from a copy, because send_later needs the wish whole, with its time in
    // front.
    std::string_view rest = wish;
    const std::string_view word = tg_take_word(rest);
    tg_skip_blanks(rest);
    // "send" and "delete" count as actions just with something behind them. A bare "/later send"
    // goes on to send_later as if it began with a time.
    if (wish.empty())
        list_later(chat);
    else if (word == "send" && !rest.empty())
        act_later(chat, rest, tg_later_act::send_now);
    else if (word == "delete" && !rest.empty())
        act_later(chat, rest, tg_later_act::discard);
    else
        send_later(chat, wish);
}

void tg_console_forward(tg_console_chat& chat, std::string_view message_id)
{
    // An id of 0 has two meanings, told apart by message_id: nothing typed and no latest message
    // known, or something typed that isn't a usable number.
    const std::uint32_t id = message_id.empty() ? chat.latest.any : tg_console_number(message_id);
    if (id != 0)
        forward(chat, id, {tg_peer_kind::self});
    else if (message_id.empty())
        chat.console.say(nothing_to_forward);
    else
        chat.console.say({2279, "Use /forward or /forward <message-id>."});
}

void tg_console_forwardto(tg_console_chat& chat, std::string_view words)
{
    const std::string_view number = tg_take_word(words);
    const std::string_view message_id = tg_trimmed(words);
    const tg_peer to = chat.chat_of(number);
    const std::uint32_t id = message_id.empty() ? chat.latest.any : tg_console_number(message_id);
    // A wrong chat number or a wrong id is answered first, so "nothing to forward" appears just
    // when the command itself was well formed.
    if (!to || (id == 0 && !message_id.empty()))
        chat.console.say({2249, "Use /forwardto <chat-number> [message-id]."});
    else if (id == 0)
        chat.console.say(nothing_to_forward);
    else
        forward(chat, id, to);
}

void tg_console_hide(tg_console_chat& chat, std::string_view message_id)
{
    constexpr std::size_t most_shown = 999;
    // Falls back on the last message received, where /forward takes the latest of any kind, so the
    // user's own message isn't hidden by default.
    const std::uint32_t id = message_id.empty() ? chat.latest.received : tg_console_number(message_id);
    if (id == 0) {
        chat.console.say(message_id.empty()
                             ? tg_wording{2277, "No message from the others to hide yet."}
                             : tg_wording{2276, "Use /hide or /hide <message-id>; /unhide brings them back."});
        return;
    }
    switch (tg_gui_session_hide(chat.session, id)) {
        case tg_outcome::answered:
            chat.console.say({2290, "#%lu hidden from now on; /unhide brings back the %lu hidden here."}, id,
                             std::min(tg_gui_session_hidden_count(chat.session, chat.open_chat()), most_shown));
            break;
        case tg_outcome::refused:
            chat.console.say({2118, "Only messages in groups and channels can be hidden."});
            break;
        default:
            chat.console.say({2120, "Could not save the hidden message."});
            break;
    }
}

void tg_console_unhide(tg_console_chat& chat, std::string_view)
{
    constexpr std::size_t most_shown = 999;
    const tg_peer open = chat.open_chat();
    if (!open.is_group()) {
        chat.console.say({2118, "Only messages in groups and channels can be hidden."});
        return;
    }
    // The count is what this call brought back, so a second /unhide in a row finds 0. The full
    // count picks the wording, and the cap of 999 touches just the printed number.
    const std::size_t count = tg_gui_session_show_hidden(chat.session, open);
    if (count == 0)
        chat.console.say({2119, "No hidden messages in this chat."});
    else if (count == 1)
        chat.console.say({2288, "%lu hidden message back; /history shows it."}, count);
    else
        chat.console.say({2289, "%lu hidden messages back; /history shows them."}, std::min(count, most_shown));
}

void tg_console_translate(tg_console_chat& chat, std::string_view)
{
    // One buffer for the whole run, overwritten by the next translation; print_text uses it at
    // once.
    static tg_message_text text;
    if (chat.latest.received == 0)
        chat.console.say({2367, "No message received here to translate yet."});
    else if (tg_gui_session_translate(chat.session, chat.latest.received, text) != tg_outcome::answered)
        chat.console.say({2368, "Telegram did not translate it."});
    else
        print_text(chat, {2366, "Translation: "}, text);
}

void tg_console_ids(tg_console_chat& chat, std::string_view on_or_off)
{
    chat.lines.show_ids(tg_console_switch(on_or_off, chat.lines.shows_ids()));
    chat.console.say(chat.lines.shows_ids()
                         ? tg_wording{2188, "Message ids on: /react, /forward and /forwardto take the number after #."}
                         : tg_wording{2189, "Message ids off."});
}

// --- reactions, polls and buttons ---

void tg_console_reactions(tg_console_chat& chat, std::string_view)
{
    constexpr std::size_t widest = 60;
    tg_console_page page;
    page.say({2134, "\nReactions for /react [message-id] <name>:\n"});
    std::string line = " ";
    for (const tg_standard_reaction& reaction : tg_reaction_standard_table) {
        // The added 1 is the blank before the name. At 54 characters a name of 5 still fits, 54 +
        // 1 + 5 = 60; at 55 it would make 61, so the line goes out and the name starts the next
        // one.
        if (line.size() + 1 + reaction.keyword.size() > widest) {
            page.put(line + "\n");
            line = " ";
        }
        line.append(" ").append(reaction.keyword);
    }
    // The loop puts a line out when the next name doesn't fit, so the last line is still waiting
    // here.
    page.put(line + "\n");
    page.say({2135, "  none removes your reactions\n"});
    chat.console.print(page);
}

void tg_console_react(tg_console_chat& chat, std::string_view words)
{
    std::uint32_t id = 0;
    // The id is optional, so the count of fields read tells a missing id from a typed 0, which is
    // refused below.
    const bool has_id = tg_take_fields(words, id) == 1;
    const std::string_view name = tg_take_word(words);
    const char32_t reaction = tg_reaction_standard_find(name);
    // The lookup gives 0 for an unknown name and for "none" alike, so the word itself has to be
    // tested. Words left behind the name are refused too, so nothing is sent on half-understood
    // input.
    if ((has_id && id == 0) || !tg_trimmed(words).empty() || (reaction == 0 && name != "none")) {
        chat.console.say({2273,
                          "Use /react [message-id] <name>, or /react [message-id] none; /reactions lists the "
                          "names, /ids shows the ids."});
        return;
    }
    if (!has_id)
        id = chat.latest.received;
    if (id == 0) {
        chat.console.say({2274, "No message from the others to react to yet."});
        return;
    }
    // A reaction of 0, which gets here through "none", takes the user's reactions away.
    const tg_outcome outcome = tg_gui_session_react(chat.session, id, reaction);
    tg_console_say_end(chat, outcome,
                       reaction != 0 ? tg_wording{2008, "Reaction sent."} : tg_wording{2007, "Reaction removed."},
                       tg_mtproto_reaction_failure_text(chat.session.refusal()));
}

void tg_console_vote(tg_console_chat& chat, std::string_view answers)
{
    const tg_poll_entry* const poll = latest_poll(chat);
    if (poll == nullptr)
        return;
    if (poll->closed) {
        chat.console.say({2265, "That poll is closed."});
        return;
    }
    const std::optional<tg_poll_choice> chosen = choice_in(*poll, answers);
    if (!chosen) {
        chat.console.say(
            poll->multiple_choice
                ? tg_wording{2266, "Use /vote with the numbers of your answers (/vote 1 3), or /vote none."}
                : tg_wording{2267, "Use /vote with the number of one answer, or /vote none."});
        return;
    }
    // Copied before the vote, since the request may change the stored polls that poll points into.
    // After it the poll is looked up again by this id.
    const std::uint64_t poll_id = poll->id;
    const tg_outcome outcome = tg_gui_session_poll_vote(chat.session, chat.latest.with_poll, poll_id, *chosen);
    // The refusal is read right after the vote. This one means that trying again is no use, so it
    // gets its own wording.
    const bool is_final = chat.session.refusal() == "REVOTE_NOT_ALLOWED";
    if (!tg_console_say_end(chat, outcome,
                            chosen->any() ? tg_wording{2268, "Voted."} : tg_wording{2269, "Vote taken back."},
                            is_final ? tg_wording{2270, "This poll does not let a vote be changed."}
                                     : tg_wording{2271, "Telegram did not take the vote. Try again."}))
        return;
    // Shows the poll as it stands after the vote, and prints nothing more if the session no longer
    // has it.
    if (const tg_poll_entry* const now = tg_mtproto_poll_find(chat.session.polls, poll_id))
        print_text(chat, {0, ""}, tg_mtproto_poll_text(*now));
}

void tg_console_voters(tg_console_chat& chat, std::string_view)
{
    constexpr std::uint32_t as_wide_as_it_is = 0;
    static tg_voters_text text;
    const tg_poll_entry* const poll = latest_poll(chat);
    if (poll == nullptr)
        return;
    if (!poll->public_voters) {
        chat.console.say({2261, "The votes of that poll are anonymous."});
        return;
    }
    const tg_outcome outcome =
        tg_gui_session_poll_voters(chat.session, chat.latest.with_poll, poll->id, as_wide_as_it_is, text);
    if (outcome == tg_outcome::answered)
        print_text(chat, {2262, "Who voted:\n"}, text);
    else if (chat.session.refusal() == "POLL_VOTE_REQUIRED")
        chat.console.say({2263, "Vote first (/vote): then Telegram says who voted."});
    else
        chat.console.say({2264, "Telegram did not say who voted. Try again."});
}

void tg_console_press(tg_console_chat& chat, std::string_view button)
{
    if (chat.latest.with_buttons == 0) {
        chat.console.say({2352, "No message with buttons shown here yet (/history shows the last ones)."});
        return;
    }
    // The buttons are fetched on each call, which puts them in chat.session.keyboard; the checks
    // below all work on that fresh set.
    if (tg_gui_session_keys(chat.session, chat.latest.with_buttons) != tg_outcome::answered) {
        chat.console.say(tg_not_taken);
        return;
    }
    // The number is for what stands on the screen, and the bot may have changed its buttons since.
    const tg_bot_keyboard& keyboard = chat.session.keyboard;
    const std::uint32_t number = tg_console_number(button);
    if (keyboard.buttons.empty()) {
        chat.console.say({2353, "That message has no buttons any more."});
    } else if (button.empty() || keyboard.checksum() != chat.latest.keyboard) {
        list_buttons(chat);
    } else if (number != 0 && number <= keyboard.buttons.size()) {
        const tg_key_answer answer = tg_gui_session_key_press(chat.session, number - 1);
        // It went out as the user's own message, which isn't shown yet.
        if (answer.end == tg_key_end::done && keyboard.buttons[number - 1].action == tg_bot_button::kind::send_text)
            chat.latest.any = 0;
        say_answer(chat, answer);
    } else {
        chat.console.say({2355, "No such button: /press alone lists them."});
    }
}
