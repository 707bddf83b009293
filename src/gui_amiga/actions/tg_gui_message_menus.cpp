/*
 * Carries out the items of a message's menu that lead to another menu or to a text to read. The
 * next menu is prepared in `window.state`, as lines in `menu.list` or as reactions, and then
 * opened in the place of the old one with a full repaint. A click on a listed line comes back
 * through tg_gui_window_pick_listed, which tells a bot's button from a poll's answer by the kind
 * of the list. Requests to the session are announced on the status line first, and then a line or
 * a requester says how they ended. Ticked answers gather in `window.chosen_answers` between clicks
 * until a vote is sent.
 */
#include "tg_gui_message_menus.hpp"

#include <algorithm>

#include "tg_bot_buttons.hpp"
#include "tg_gui_clipboard.hpp"
#include "tg_gui_commands.hpp"
#include "tg_gui_links.hpp"
#include "tg_gui_message_actions.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_text.hpp"
#include "tg_gui_typing.hpp"
#include "tg_reacting.hpp"
#include "tg_translation.hpp"
#include "tg_voting.hpp"

namespace {

// --- menus in the place of the message's own ---

void open_again(tg_gui_chat_window& window)
{
    tg_gui_menu& menu = window.state.menu;
    menu.open = true;
    // The old menu's item under the pointer may be another item in the new one, or none.
    menu.hovered = tg_gui_none;
    // Comes after the callers have set the kind, the count or the reactions: the fill is given
    // only the state and the backend, so what it shows has to be in there by now.
    tg_gui_context_menu_fill(window.state, window.backend);
    window.state.unpainted.all = true;
}

// The caller has written the first `count` lines of `menu.list` already. The count is kept because
// tg_gui_window_pick_listed checks a click against it.
void open_list(tg_gui_chat_window& window, tg_gui_menu_kind kind, std::size_t count)
{
    window.state.menu.kind = kind;
    window.state.menu.list_count = static_cast<std::int32_t>(count);
    // A list takes the place of the reactions, so the flag that open_reactions sets must not
    // outlast them.
    window.state.reactions.open = false;
    open_again(window);
}

// Leaves `menu.kind` as it is, since reactions are a flag beside the menu and not a kind of list.
void open_reactions(tg_gui_chat_window& window)
{
    window.state.reactions.open = true;
    open_again(window);
}

// --- texts to read ---

void show_text(tg_gui_chat_window& window, const tg_wording& title, std::string_view text, std::int32_t most_lines)
{
    // The waiting is over once there is a text, and the requester then stays up until the user
    // answers it.
    window.end_announcement();
    // Held in a variable because the requester gets a bare pointer into it, which must stay valid
    // while it is up.
    const auto body = tg_gui_requester_text(text, most_lines);
    tg_gui_amiga_easyreq_cancel_args(window.window, {tg_str(title), body.c_str(), tg_str(600, "OK")});
}

// Converts the text to the display's own characters, wraps it at 60 columns, and wraps it wider
// only if it would be too tall for the screen.
void show_utf8(tg_gui_chat_window& window, const tg_wording& title, std::string_view utf8)
{
    constexpr std::size_t width = 60;
    // Static buffers stay off the stack, which is small on the Amiga. Each call overwrites both,
    // so nothing may keep a view into them.
    static tg_display_text<8192> text;
    static tg_gui_reply_text wrapped;
    Screen& screen = *window.window->WScreen;
    const std::int32_t most_lines = tg_gui_requester_lines(screen);
    tg_gui_driver_text_from_utf8(text, utf8);
    tg_gui_wrap_text(wrapped, text, width);
    // With room for 20 lines, a text with 19 line breaks stays at 60 columns, while one with 20 is
    // wrapped again at the screen's width. That second wrap starts from `text`, as the breaks of
    // the first would otherwise remain, and std::max keeps it from getting narrower than 60.
    if (std::ranges::count(wrapped.view(), '\n') >= most_lines)
        tg_gui_wrap_text(wrapped, text, std::max(width, tg_gui_requester_columns(screen)));
    show_text(window, title, wrapped, most_lines);
}

// --- polls ---

std::size_t list_answers(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    const std::uint64_t poll_id = message.extras.poll_id;
    const tg_poll_entry* const poll = tg_mtproto_poll_find(window.session.polls, poll_id);
    // A poll that the session does not find counts as one with a single answer.
    window.state.menu.several_answers = poll != nullptr && poll->multiple_choice;
    // The lines go straight into `menu.list`. The callers open a list of just as many as are
    // returned here, and none for 0.
    return tg_gui_session_poll_choices(window.session, poll_id, window.chosen_answers, window.state.menu.list);
}

// They stand where they stood, so that the next one can be clicked before this is painted.
void offer_answers_again(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    // Taken before the list is opened and put back after it, so that opening it again leaves this
    // as it was.
    const tg_gui_unseen unseen = window.state.unseen;
    if (const std::size_t count = list_answers(window, message); count > 0)
        open_list(window, tg_gui_menu_kind::vote, count);
    window.state.unseen = unseen;
    window.hands = {};
}

// An empty choice takes the vote back. Both cases are the same request and differ only in what the
// status line says.
void vote(tg_gui_chat_window& window, const tg_gui_message_row& message, const tg_poll_choice& chosen)
{
    window.announce(chosen.any() ? tg_wording{173, "Voting..."} : tg_wording{174, "Taking the vote back..."});
    const tg_outcome outcome = tg_gui_session_poll_vote(window.session, message.id, message.extras.poll_id, chosen);
    // The three wordings are for success, for no link and for a refusal, of whose reason at most
    // 32 characters are shown.
    window.say_end(outcome, {chosen.any() ? tg_wording{175, "Voted"} : tg_wording{176, "Vote taken back"},
                             tg_gui_no_link,
                             {394, "Vote refused: %.32s"}});
}

// --- what a bot answers ---

void offer_link(tg_gui_chat_window& window, std::string_view link)
{
    // The question comes only if the window could not open the link by itself. The user is shown
    // the link as the bot sent it; it is percent-encoded only for the opening.
    if (!tg_gui_window_open_tme(window, link) &&
        tg_gui_amiga_confirm_link(window.window, {958, "The button opens this link:\n\n"}, link))
        tg_gui_window_open_url(window, tg_gui_percent_encoded(link));
}

// `place` counts in the order in which tg_gui_window_offer_buttons listed the buttons, so the
// session's keyboard must still be the one that was read for that list.
void press_button(tg_gui_chat_window& window, std::int32_t place)
{
    window.announce({521, "Asking the bot..."});
    const tg_key_answer answer = tg_gui_session_key_press(window.session, static_cast<std::size_t>(place));
    tg_display_text<512> text;
    tg_gui_driver_text_from_utf8(text, answer.text);
    switch (answer.end) {
        case tg_key_end::done:
            window.say(522, "Button pressed");
            break;
        case tg_key_end::says:
            window.say_text(text);
            break;
        case tg_key_end::alerts:
            show_text(window, {655, "The bot says"}, text, 12);
            break;
        case tg_key_end::opens_link:
            window.end_announcement();
            // The answer as it came, not `text`: the conversion for the display and its limit of
            // 512 could both spoil a link.
            offer_link(window, answer.text);
            break;
        case tg_key_end::copies:
            window.say(tg_gui_clip_write_text(text) ? tg_wording{238, "Copied to clipboard"}
                                                    : tg_wording{242, "Copy failed"});
            break;
        case tg_key_end::not_served:
            window.say(523, "That button needs Telegram's own app");
            break;
        case tg_key_end::unconfirmed:
            window.say_text(tg_gui_send_failure_line(tg_gui_send_end::unconfirmed, {}));
            break;
        case tg_key_end::failed:
            window.say(524, "The bot did not take it. Try again.");
            break;
    }
}

}  // namespace

void tg_gui_window_offer_reactions(tg_gui_chat_window& window, const tg_gui_message_row&)
{
    tg_allowed_reactions allowed;
    const bool is_known = tg_gui_session_allowed_reactions(window.session, allowed) == tg_outcome::answered;
    // Null stands for rules that could not be learned, which is not the same as rules that allow
    // nothing.
    switch (tg_gui_react_set_choices(window.state, is_known ? &allowed : nullptr)) {
        case tg_gui_react_result::offered:
            open_reactions(window);
            break;
        case tg_gui_react_result::none_allowed:
            window.say(295, "This chat does not allow reactions.");
            break;
        case tg_gui_react_result::none_drawable:
            window.say(296, "This chat allows only reactions this client cannot draw.");
            break;
    }
}

void tg_gui_window_offer_more_reactions(tg_gui_chat_window& window, const tg_gui_message_row&)
{
    // Set before the menu is opened, because opening fills it from this state.
    window.state.reactions.expanded = true;
    open_reactions(window);
}

void tg_gui_window_react(tg_gui_chat_window& window, std::uint32_t message_id, std::int32_t cell)
{
    // The status line says how it ends.
    if (const char32_t reaction = tg_gui_react_choice_at(window.state, cell); reaction != 0)
        (void)tg_gui_session_react(window.session, message_id, reaction);
}

void tg_gui_window_offer_answers(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    // Ticks are only places in a list, so those left from another poll would count as answers to
    // this one.
    window.chosen_answers.reset();
    if (const std::size_t count = list_answers(window, message); count > 0)
        open_list(window, tg_gui_menu_kind::vote, count);
    else
        window.say(291, "Open the chat again to vote this poll");
}

// Sends the ticks that tg_gui_window_pick_listed has gathered. Without any it must not go on to
// vote(), where an empty choice means taking the vote back.
void tg_gui_window_send_vote(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    if (window.chosen_answers.any()) {
        vote(window, message, window.chosen_answers);
        return;
    }
    window.say(292, "Choose at least one answer");
    // Brings the list back, so that the user can tick an answer at once.
    offer_answers_again(window, message);
}

void tg_gui_window_take_back_vote(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    vote(window, message, {});
}

void tg_gui_window_stop_poll(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    // Painted now, as nothing of the window changes while the requester waits for its answer.
    window.paint();
    const char* const question = tg_str(629,
                                        "Stop this poll?\n\nNobody can vote after that, and a stopped\n"
                                        "poll cannot be opened again.");
    // Amiga requesters count their buttons from 1 at the left, and the rightmost gives 0: here
    // "Stop poll" is 1 and "Cancel" is 0.
    if (tg_gui_amiga_easyreq_args(window.window,
                                  {tg_str(628, "Stop poll"), question, tg_str(630, "Stop poll|Cancel")}) != 1)
        return;
    window.announce({180, "Stopping the poll..."});
    window.say_end(tg_gui_session_poll_stop(window.session, message.id, message.extras.poll_id),
                   {{181, "Poll stopped"}, tg_gui_no_link, {397, "Not stopped: %.32s"}});
}

void tg_gui_window_poll_voters(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    // Less than the 60 columns at which show_utf8 wraps, so that lines kept to this width are not
    // broken a second time.
    constexpr std::uint32_t width = 56;
    static tg_voters_text voters;
    window.announce({178, "Asking who voted..."});
    const tg_outcome outcome =
        tg_gui_session_poll_voters(window.session, message.id, message.extras.poll_id, width, voters);
    // The refusal that has its own advice is looked for before refusals in general, which would
    // otherwise take it.
    if (outcome == tg_outcome::answered)
        show_utf8(window, {625, "Who voted"}, voters);
    else if (window.session.refusal() == "POLL_VOTE_REQUIRED")
        window.say(355, "Vote first: then Telegram says who voted");
    else if (outcome == tg_outcome::refused)
        window.say_refusal(tg_gui_refused);
    else
        window.say(tg_gui_no_link);
}

void tg_gui_window_offer_buttons(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    window.announce({519, "Reading the buttons..."});
    if (tg_gui_session_keys(window.session, message.id) != tg_outcome::answered) {
        window.say(tg_gui_no_link);
        return;
    }
    const std::span buttons = window.session.keyboard.buttons;
    // Buttons beyond the room in the menu are not offered. Each line keeps the index of its
    // button, which is what press_button sends.
    const std::size_t count = std::min(buttons.size(), window.state.menu.list.size());
    for (std::size_t i = 0; i < count; ++i)
        tg_gui_driver_line_from_utf8(window.state.menu.list[i], buttons[i].label);
    if (count == 0) {
        window.say(520, "That message has no buttons any more");
        return;
    }
    // Only needed on this way out, as the two above put a line of their own in the announcement's
    // place.
    window.end_announcement();
    open_list(window, tg_gui_menu_kind::buttons, count);
}

void tg_gui_window_show_readers(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    static tg_readers_text readers;
    window.announce({511, "Asking who read it..."});
    // No more lines are asked for than a requester on this screen can show.
    const auto most_lines = static_cast<std::size_t>(tg_gui_requester_lines(*window.window->WScreen));
    const tg_outcome outcome = tg_gui_session_who_read(window.session, message.id, most_lines, readers);
    // Read after the request, whose refusal it is. The reasons with an explanation of their own
    // are compared before the general refusal.
    const std::string_view reason = window.session.refusal();
    if (outcome == tg_outcome::answered)
        show_utf8(window, {651, "Who read"}, readers);
    else if (reason == "CHAT_TOO_BIG")
        window.say(512, "Telegram tells it in small groups only");
    else if (reason == "MSG_TOO_OLD" || reason == "MESSAGE_TOO_OLD")
        window.say(513, "Telegram tells it for a week only");
    else if (outcome == tg_outcome::refused)
        window.say_refusal(tg_gui_refused);
    else
        window.say(tg_gui_no_link);
}

void tg_gui_window_translate(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    static tg_message_text translation;
    window.announce({535, "Translating..."});
    if (tg_gui_session_translate(window.session, message.id, translation) == tg_outcome::answered)
        show_utf8(window, {661, "Translation"},
                  message.spoilers_revealed ? std::string(translation) : tg_without_spoilers(translation));
    else if (!window.session.refusal().empty())
        window.say_refusal(tg_gui_refused);
    else
        window.say(536, "Telegram did not translate it");
}

// Does nothing for kinds other than buttons and votes. `place` must not be negative, as it is used
// as an index just as it is.
void tg_gui_window_pick_listed(tg_gui_chat_window& window, const tg_gui_message_row& message, tg_gui_menu_kind list,
                               std::int32_t place)
{
    if (place >= window.state.menu.list_count)
        return;
    if (list == tg_gui_menu_kind::buttons) {
        press_button(window, place);
    } else if (list == tg_gui_menu_kind::vote && window.state.menu.several_answers) {
        // A second click takes a tick away: with the places 0 and 2 ticked, a click on 2 leaves
        // only 0. Nothing is sent until tg_gui_window_send_vote.
        window.chosen_answers.flip(static_cast<std::size_t>(place));
        offer_answers_again(window, message);
    } else if (list == tg_gui_menu_kind::vote) {
        // With a single answer the click is the vote: place 1 sends a choice in which only the
        // second answer is set.
        vote(window, message, tg_poll_choice().set(static_cast<std::size_t>(place)));
    }
}
