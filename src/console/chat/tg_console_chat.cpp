/*
 * Runs the console client as a loop of turns: a turn prints what has gathered, then waits for a
 * typed line or reads from Telegram in passing. The session reports back through the on_ methods,
 * which collect messages, changes and notices until the print methods put them out at a moment
 * that doesn't disturb typing. Typed lines go to the command runner, which can come back here to
 * switch chats, send or list. The ids of the newest printed messages and the printed chat numbers
 * are shared, so that commands mean what the user sees. The loop lasts until there is an exit
 * status.
 */
#include "tg_console_chat.hpp"

#include <algorithm>
#include <ctime>
#include <ranges>
#include <utility>

#include "tg_apply_news.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_pages.hpp"
#include "tg_chat_reading.hpp"
#include "tg_console_commands.hpp"
#include "tg_display.hpp"
#include "tg_gui_notify.hpp"
#include "tg_login_end.hpp"
#include "tg_message_news.hpp"
#include "tg_mtproto_saved_query.hpp"
#include "tg_notify_player.hpp"
#include "tg_notify_prefs.hpp"
#include "tg_open_chat.hpp"
#include "tg_saving_drafts.hpp"
#include "tg_scan.hpp"
#include "tg_send.hpp"
#include "tg_send_failure.hpp"
#include "tg_session_drafts.hpp"
#include "tg_session_life.hpp"

namespace {

// The exit status when a question finds no input or the session can't go on. Input that ends
// during a usual turn gives 0 instead.
constexpr int input_ended = 2;
constexpr std::uint32_t patience_for_reading = 10;

// So that none is missing where there is no room for all.
void keep_newest_of_each_chat(std::vector<tg_chat_notice>& notices)
{
    // Going backwards, the first notice met for a chat is its newest. A1, B1, A2 give A2, B1, and
    // the reversed copy below brings back the order of arrival: B1, A2.
    std::vector<tg_chat_notice> kept;
    for (const tg_chat_notice& notice : notices | std::views::reverse)
        if (std::ranges::find(kept, notice.peer, &tg_chat_notice::peer) == kept.end())
            kept.push_back(notice);
    notices.assign(kept.rbegin(), kept.rend());
}

}  // namespace

void tg_console_latest::take(const tg_console_latest& newer)
{
    any = std::max(any, newer.any);
    received = std::max(received, newer.received);
    // The keyboard changes only together with its message. An equal id is let through, so the same
    // message printed again brings the buttons it has now.
    if (newer.with_buttons != 0 && newer.with_buttons >= with_buttons) {
        with_buttons = newer.with_buttons;
        keyboard = newer.keyboard;
    }
    if (newer.with_poll != 0 && newer.with_poll >= with_poll) {
        with_poll = newer.with_poll;
        poll_id = newer.poll_id;
    }
}

void tg_console_latest::forget(std::uint32_t message_id)
{
    // Only the ids become 0. The keyboard and poll_id stay, but the id beside them then says that
    // there is none.
    for (std::uint32_t* const each : {&any, &received, &with_buttons, &with_poll})
        if (*each == message_id)
            *each = 0;
}

// The session gets this object to report to. As lines takes the local time from the session,
// session has to stay declared before lines in the class.
tg_console_chat::tg_console_chat(const tg_session_files& files, bool may_fill_screen, std::FILE* out)
    : session(*this, nullptr), console(out, may_fill_screen), lines(session.local_now())
{
    session.files = files;
    console.set_overview(tg_console_overview());
    tg_notify_preferences_take(notifications);
    // How the window tells of news doesn't matter here.
    notifications.mode = tg_notify_mode::title;
}

tg_console_chat::~tg_console_chat()
{
    tg_gui_session_close(session);
}

int tg_console_chat::run()
{
    // Whoever looks at a console sees that something happens, and may wait for a slow line.
    constexpr std::uint32_t patience = 20;
    const tg_net_patience patient(patience);
    // False comes back only after end was called, so there is a status to return.
    if (!may_open_beside_others())
        return *exit_status_;
    if (open()) {
        choose_first_chat();
        if (!exit_status_)
            print_hints();
    } else {
        tell_login_end();
        // The question about a new login may have set a status already, and that one goes first.
        end(exit_status_.value_or(input_ended));
    }
    while (!exit_status_) {
        take_turn();
        tell_login_end();
    }
    return *exit_status_;
}

// --- the start ---

bool tg_console_chat::may_open_beside_others()
{
    const std::optional<tg_port_name> other = tg_other_live_program();
    if (!other)
        return true;
    console.say(
        {2483, "Another Sorvane uses this login just now. Telegram may end a login that two programs use at once."});
    // The other program may have no name to reach it by, or there may be no way to show it. Then S
    // isn't offered and counts like any other text.
    const bool can_show = !other->empty() && tg_show_other_program != nullptr;
    const std::optional<std::string> answer = console.ask(
        can_show ? tg_wording{2484, "Type S to see that one, yes to open it here, too, or press Return to leave: "}
                 : tg_wording{2485, "Type yes to open it here, too, or press Return to leave: "});
    const bool wants_other = can_show && (answer == "s" || answer == "S");
    if (wants_other && !tg_show_other_program(*other))
        console.say({2486, "It does not answer."});
    // With S on offer, S and a bare Return leave with 0 and yes goes on. Any other text leaves
    // with 2, and so does the end of input.
    const bool wants_both = answer && (answer->starts_with('y') || answer->starts_with('Y'));
    // Anything else may be a piped line that was meant for a chat.
    const bool wants_to_leave = answer && (answer->empty() || wants_other);
    if (!wants_both)
        end(wants_to_leave ? 0 : input_ended);
    return wants_both;
}

bool tg_console_chat::open()
{
    console.say({2162, "Loading chats..."});
    console.say({2166, "Opening session..."});
    if (const tg_session_open_error reason = tg_gui_session_open(session); !reason.empty()) {
        console.say({0, "chat session: %s"}, tg_console_received(reason, tg_line_breaks::blank));
        return false;
    }
    return true;
}

// Nothing goes out any more once Telegram has ended the login. A new one is the user's choice.
void tg_console_chat::tell_login_end()
{
    if (exit_status_ || tg_gui_session_closed_reason().empty())
        return;
    // The half-typed text is put away before the question needs the input line.
    keep_draft(console.take_unsent());
    const tg_login_end over = tg_login_end_of(session.files.auth);
    console.say(tg_login_end_text(over), over.reason);
    const std::optional<std::string> answer = console.ask({2473, "Log in again? Type yes, or press Return to leave: "});
    const bool wants_login = answer && (answer->starts_with('y') || answer->starts_with('Y'));
    // The old login is put aside only after a yes. Where that fails the user has to move the file
    // himself, and the program leaves as if he had declined.
    const bool may_log_in = wants_login && tg_gui_session_closed_put_aside(session);
    if (wants_login && !may_log_in)
        console.say({215, "Move telegram-auth.bin away to log in"});
    end(may_log_in ? tg_console_wants_login : input_ended);
}

void tg_console_chat::on_opening(tg_opening_step step)
{
    if (step == tg_opening_step::tries_again)
        console.say({2167, "Slow start, retrying once..."});
    else
        console.say({2168, "Loading profile..."});
}

void tg_console_chat::choose_first_chat()
{
    show_tabs();
    if (!has_chats()) {
        console.say({2163, "No cached chats yet."});
        console.say({2171, "Type /add name to find a chat."});
        return;
    }
    print_chats({2169, "Choose a chat:"});
    const std::optional<std::string> answer = ask_chat_number();
    if (!answer || answer->empty())
        return;
    // A command waits in first_line_ for the first turn, so the hints are printed before what it
    // says. A number, "saved" and "/saved" are carried out at once.
    const bool is_command = answer->size() > 1 && answer->front() == '/' && *answer != "/saved";
    if (is_command)
        first_line_ = *answer;
    else
        tg_console_run_line(*this, *answer == "saved" ? "/saved" : *answer);
}

bool tg_console_chat::has_chats()
{
    return std::ranges::any_of(tg_gui_session_load_known(session).entries(),
                               [](const tg_peer_cache_entry& entry) { return !entry.self; });
}

void tg_console_chat::print_hints()
{
    tg_console_page page;
    page.colour(tg_console_role::meta);
    page.end_line();
    for (const tg_wording& hint :
         {tg_wording{2307, "Type a message and press Enter to send it."},
          tg_wording{2308, "F1-F10 or a chat number: change chat. 0: Saved Messages. Tab: back."},
          tg_wording{2309, "/list: your chats.  /help: all commands.  /quit: exit."}}) {
        page.say(hint);
        page.end_line();
    }
    page.colour(tg_console_role::base);
    console.print(page);
}

// --- a turn ---

void tg_console_chat::take_turn()
{
    constexpr std::uint32_t usual_wait = 3;
    // switch_to doesn't read the first page itself; that happens here, in a turn of its own.
    if (!is_shown_ && session.open.chat) {
        show_newest();
        // It may have been the login's end, which goes before keys.
        return;
    }
    // Those that had to wait for a line that was typed ahead.
    if (console.typed().empty() && !console.has_typed_ahead()) {
        print_messages();
        // The wish is taken back even if no chat is open, so it can't hit one that is opened
        // later.
        if (std::exchange(wants_news_, false) && session.open.chat)
            read_now();
    }
    // Not while a number may be half typed. After a rest they come with the news.
    if (tabs_are_old_ && console.typed().empty())
        show_tabs();
    print_changes();
    if (!first_line_.empty()) {
        tg_console_run_line(*this, std::exchange(first_line_, {}));
        return;
    }
    // With read_every at 0 the turn still wakes up after 3 seconds, for the tabs and changes
    // above, but may_read then turns the reading down.
    switch (console.read(read_every != 0 ? read_every : usual_wait)) {
        case tg_console_input::line:
            take_line();
            break;
        case tg_console_input::ended:
            keep_draft(console.take_unsent());
            console.say({2172, "Input closed."});
            end(0);
            break;
        case tg_console_input::nothing:
            if (may_read())
                read_in_passing();
            break;
    }
}

void tg_console_chat::take_line()
{
    typing_ = {};
    const tg_console_typed typed = console.line();
    // The chats that it may name are somebody else's by now. That is told behind each turn.
    if (!tg_mtproto_keeps_login() && !tg_gui_session_closed_reason().empty())
        return;
    // This comes before the line is run, since that may switch to another chat and the text that
    // was left belongs to this one.
    keep_draft(typed.left);
    const std::string_view line = tg_mtproto_trim_line(typed.text);
    // An empty line only notes the wish, and the next turn reads. The flag is joined with "or", so
    // a second Return can't take back the first.
    if (!line.empty())
        tg_console_run_line(*this, line);
    else if (session.open.chat)
        wants_news_ |= lone_return_.is_meant();
    else
        console.say({2173, "Choose a chat first with /add name."});
}

// What was typed by mistake where the user can only read is behind Up, and on none of his other devices.
bool tg_console_chat::keeps_drafts() const
{
    return session.open.is_chosen() && !session.open.rights.forbids(tg_chat_rights::writing);
}

// The user has left a line half typed.
void tg_console_chat::keep_draft(std::string_view text)
{
    constexpr std::uint32_t patience = 3;
    if (text.empty() || !keeps_drafts())
        return;
    const tg_session_step step(session, patience);
    // The program may be killed before Telegram has said what else stands there.
    session.drafts.set_caption(tg_gui_draft_here(session, tg_console_utf8(text)));
    // The text is kept here before Telegram is asked for its drafts. Afterwards keep_unsent makes
    // it the draft of the place, and the caption that held it meanwhile is emptied.
    tg_keep_drafts(session);
    tg_gui_session_catch_up_with_drafts(session);
    keep_unsent(text);
    session.drafts.set_caption({});
    tg_gui_session_save_all_drafts(session);
    if (!tg_mtproto_keeps_login())
        return;
    const tg_draft draft = tg_gui_draft_of_open_place(session);
    // One place is enough to call the text kept, Telegram or the drafts here. The warning comes
    // only if it is in neither.
    const bool is_at_telegram = draft.is_there && !draft.is_unsaved;
    if (is_at_telegram || session.drafts.kept.is_saved())
        tg_console_say_about(*this, {2158, "Kept as a draft in "}, session.open.label);
    else
        console.say({2860, "Could not save what you type: is the disk full?"});
}

// --- reading ---

// Messages don't appear below a text that is just being typed.
bool tg_console_chat::may_read()
{
    constexpr std::int64_t rest = 5;
    if (read_every == 0)
        return false;
    const std::size_t length = console.typed().size();
    // An empty line doesn't hold up reading. Otherwise each change of length or caret starts the
    // rest anew, so messages come only once the text has stood still until the rest is over.
    if (length == 0) {
        typing_ = {};
    } else if (length != typing_.length || console.caret() != typing_.caret) {
        typing_ = {length, console.caret(), {}};
        typing_.rest.start(rest);
    }
    return !typing_.rest.runs() && !pause_.runs() && !console.has_keys();
}

void tg_console_chat::read_in_passing()
{
    // The session counts in milliseconds and pause_ in seconds: with read_every at 3 the session
    // is asked with 3000, and an answer of 2500 is cut to 2.
    constexpr std::int64_t second = 1000;
    constexpr std::int64_t longest_pause = 10 * second;
    tg_gui_session_tick(session);
    if (!console.has_typed_ahead())
        print_messages();
    tell_link();
    print_news();
    if (tabs_are_old_)
        show_tabs();
    // Nothing else would tell him there that Telegram can be reached again.
    pause_.start(tg_gui_session_tick_pause(session, read_every * second, longest_pause) / second);
}

// Without a word it would look as if nobody wrote.
void tg_console_chat::tell_link()
{
    const std::uint32_t failures = tg_gui_session_link_failures(session);
    // Below lost_after nothing is decided. A few slow answers aren't worth a word, and a link that
    // was told as lost stays so until the failures are back at 0.
    if (failures != 0 && failures < tg_session::lost_after)
        return;
    const bool is_lost = failures != 0;
    if (std::exchange(is_link_lost_, is_lost) != is_lost)
        console.say(is_lost ? tg_wording{908, "No answer from Telegram"} : tg_wording{2450, "Telegram answers again"});
}

tg_outcome tg_console_chat::read()
{
    std::uint32_t count = 0;
    return tg_gui_session_read_newer(session, count);
}

void tg_console_chat::read_now()
{
    const tg_session_step step(session, patience_for_reading, tg_asked_by::user);
    const tg_outcome outcome = read();
    if (!console.has_typed_ahead())
        print_messages();
    if (outcome == tg_outcome::no_answer)
        console.say({2174, "No reply yet (slow link). Press Enter to retry."});
    else if (outcome != tg_outcome::answered)
        console.say({2175, "Could not read messages now (error %d)."}, static_cast<int>(outcome));
    print_news();
    pause_.start(read_every);
    lone_return_ = tg_lone_return(tg_lone_return::held);
}

void tg_console_chat::begin_anew()
{
    // With both ids at 0 the next reading starts as for a chat just opened, and without sent_ the
    // user's own messages are printed in full again.
    session.open.newest_id = session.open.first_id = 0;
    sent_.clear();
}

void tg_console_chat::show_newest()
{
    constexpr int most_tries = 3;
    // Set before the reading, so that a chat that can't be read doesn't take up each following
    // turn with three more tries.
    is_shown_ = true;
    begin_anew();
    // The line goes on with each further try, and ends when there is something to show.
    tg_console_page progress;
    progress.say({2145, "Opening chat"});
    // This goes in front of the messages that read adds to page_, so they begin below the line of
    // progress. Success at the third try shows "Opening chat" with two dots behind it.
    page_.end_line();
    tg_outcome outcome = tg_outcome::failed;
    for (int tries = 0; tries < most_tries && outcome != tg_outcome::answered; ++tries) {
        if (tries > 0) {
            progress = {};
            progress.put(".");
        }
        console.print(progress);
        outcome = read();
    }
    print_messages();
    if (outcome == tg_outcome::no_answer)
        console.say({2146, "No reply yet (slow link). Press Enter to retry reading."});
    else if (outcome != tg_outcome::answered)
        console.say({2147, "Could not load recent messages now (error %d)."}, static_cast<int>(outcome));
    show_draft();
    print_news();
    pause_.start(read_every);
}

void tg_console_chat::show_draft()
{
    const tg_draft draft = tg_gui_draft_of_open_place(session);
    if (draft.text.empty())
        return;
    tg_console_page page;
    page.colour(tg_console_role::meta);
    page.say({2160, "Draft: "});
    page.colour(tg_console_role::base);
    page.received(draft.text.utf8(), tg_line_breaks::kept);
    page.end_line();
    console.print(page);
}

tg_outcome tg_console_chat::show_page(std::uint32_t limit, std::uint32_t& count, std::string_view words)
{
    // What has gathered goes out first, so that in_page_ afterwards tells of this page alone.
    print_messages();
    // Whoever asks for them wants to see his own ones, too.
    const std::vector<std::uint32_t> sent = std::exchange(sent_, {});
    tg_place_page messages;
    const tg_outcome outcome = messages.fetch(session, {.limit = limit}, words);
    count = outcome == tg_outcome::answered ? messages.show(session, *this) : 0;
    // Put back, so that a message that was sent but not read yet still isn't printed twice.
    sent_ = sent;
    // latest.take keeps the larger id, so an older hit would lose: with 900 in latest and a hit at
    // 120, the id has to become 0 first. Kinds that the page doesn't hold keep their ids.
    if (!words.empty()) {
        // Whoever looks for something means that, however old it is.
        if (in_page_.any != 0)
            latest.any = 0;
        if (in_page_.with_poll != 0)
            latest.with_poll = 0;
        if (in_page_.with_buttons != 0)
            latest.with_buttons = 0;
    }
    print_messages();
    return outcome;
}

void tg_console_chat::on_place_end(std::string_view why)
{
    place_end_ = why;
}

void tg_console_chat::on_message(const tg_chat_message_view& message)
{
    // A 0 says that the message isn't of that kind. The ids wait in in_page_ and reach latest when
    // the page is printed, so that commands go by what is on the screen.
    in_page_.take({.any = message.id,
                   .received = !message.own && !message.service ? message.id : 0,
                   .with_buttons = message.extras.buttons != 0 ? message.id : 0,
                   .keyboard = message.extras.keyboard,
                   .with_poll = message.extras.poll_id != 0 ? message.id : 0,
                   .poll_id = message.extras.poll_id});
    // A message that send has noted already stands on the screen. Its id is used up here. One that
    // the user wrote on another device isn't in the list and gets printed.
    const bool stands_as_typed = message.own && std::erase(sent_, message.id) > 0;
    if (!stands_as_typed)
        lines.print(page_, message);
}

void tg_console_chat::print_messages()
{
    // Below the messages, where the user would write.
    if (!place_end_.empty()) {
        page_.received(std::exchange(place_end_, {}));
        page_.end_line();
    }
    if (!page_.empty())
        console.print(page_);
    page_ = {};
    // Needed even when nothing was printed: a message that stands as typed leaves its id here but
    // adds no text to page_.
    latest.take(std::exchange(in_page_, {}));
}

// --- sending ---

void tg_console_chat::send(std::string_view text, bool is_silent)
{
    const tg_mtproto_quiet_stream log(nullptr);
    // The session writes into a local stream, so its pointer is taken back before the method can
    // return. What was logged is shown only if sending failed.
    session.log = log;
    tg_sent sent;
    const tg_outcome outcome =
        tg_gui_session_send(session, tg_console_utf8(text), {.silent = is_silent, .is_typed = true}, sent);
    session.log = nullptr;
    if (outcome != tg_outcome::answered) {
        keep_unsent(text);
        say_not_sent(outcome);
        console.print(log);
        return;
    }
    latest.any = std::max(latest.any, sent.message_id);
    sent_.push_back(sent.message_id);
    tg_console_page page;
    page.colour(tg_console_role::sent);
    page.put(tg_console_ui_charset() == tg_console_charset::utf8 ? "[\u2713]" : "[ok]");
    page.colour(tg_console_role::base);
    // While the preview is still to come, the line end carries its id, and on_web_page completes
    // it there later. A preview that is ready is printed right below.
    page.end_line(sent.preview.pending ? sent.preview.id : 0);
    if (!sent.preview.pending && !sent.preview.text.empty()) {
        page.received(sent.preview.text, tg_line_breaks::kept);
        page.end_line();
    }
    console.print(page);
    print_news();
}

// It may not be there, and waits as the place's draft until it is.
void tg_console_chat::keep_unsent(std::string_view text)
{
    if (!keeps_drafts())
        return;
    tg_take_kept_drafts(session);
    tg_gui_draft_give_back(session, tg_gui_draft_here(session, tg_console_utf8(text)));
    tg_keep_drafts(session);
}

void tg_console_chat::say_not_sent(tg_outcome outcome, const tg_wording& otherwise)
{
    const std::string_view refusal = session.refusal();
    // Nobody knows whether the message arrived, so the newest id is forgotten. A command for the
    // newest message could otherwise hit an older one.
    if (outcome == tg_outcome::no_answer) {
        latest.any = 0;
        console.say({2283, "Message not confirmed. Press Enter to refresh."});
    } else if (!say_refusal(refusal)) {
        console.say(otherwise, refusal);
    }
}

bool tg_console_chat::say_refusal(std::string_view refusal)
{
    const tg_display_text<80> line = tg_refusal_line(refusal);
    if (!line.empty())
        console.say({0, "%s"}, tg_console_ui_text(line.c_str()));
    return !line.empty();
}

// --- news ---

// What has changed on messages that are there already. Also a user who reads no new ones sees that.
void tg_console_chat::print_changes()
{
    // Reactions reach changes_ through on_reactions, so both calls come before the test for an
    // empty page.
    tg_chat_reactions_apply(session);
    tg_apply_web_pages(session);
    if (!changes_.empty())
        console.print(changes_);
    changes_ = {};
}

void tg_console_chat::print_news()
{
    print_changes();
    if (console.has_typed_ahead())
        return;
    tg_gui_session_apply_pushes(session);
    // That may have taken a while, too.
    if (console.has_typed_ahead())
        return;
    // The open place shows its messages by itself, but for those that came before its first page could be read. Those
    // that the next reading brings are told if the user leaves before.
    std::vector<tg_chat_notify_slot> to_come;
    // With first_id 100 and newest_id 120, message 125 of the open place is put by, 110 is dropped
    // as shown already, and 90 is told now. The copy has to come before the erasing, which takes
    // out 125 as well.
    std::ranges::copy_if(notices_, std::back_inserter(to_come), [this](const tg_chat_notify_slot& message) {
        return is_here(message) && message.message_id > session.open.newest_id;
    });
    std::erase_if(notices_, [this](const tg_chat_notify_slot& message) {
        return is_here(message) && message.message_id >= session.open.first_id;
    });
    if (!notices_.empty())
        print_notices();
    // If the user leaves before 125 is read, is_here turns false and a later call tells it. If it
    // was read, it lies behind first_id and is dropped without a word.
    notices_ = std::move(to_come);
}

// In a forum a console shows all topics together, or the chosen one.
bool tg_console_chat::is_here(const tg_chat_notify_slot& message) const
{
    // A message without a topic counts as one of the general topic, so its 0 is raised before the
    // comparison.
    const std::uint32_t topic = session.open.topic;
    return session.is_open_chat(message.peer) && (topic == 0 || topic == std::max(message.topic_id, tg_general_topic));
}

void tg_console_chat::on_deletion(std::uint32_t message_id)
{
    latest.forget(message_id);
    // The same id can occur in another chat, so the chat is compared as well.
    std::erase_if(notices_, [&](const tg_chat_notify_slot& message) {
        return message.message_id == message_id && session.is_open_chat(message.peer);
    });
}

void tg_console_chat::on_reactions(std::uint32_t message_id, const tg_message_reactions& reactions, bool from_edit)
{
    if (from_edit)
        return;
    changes_.say({2148, "Reactions on message %lu:"}, message_id);
    if (reactions.items().empty())
        changes_.put(" none");
    tg_print_reactions(changes_, reactions);
    changes_.end_line();
}

bool tg_console_chat::on_web_page(const tg_web_page& page, bool /*photo_is_here*/)
{
    tg_console_page preview;
    preview.received(page.text, tg_line_breaks::kept);
    preview.end_line();
    if (!page.text.empty())
        console.complete(page.id, preview);
    return false;
}

void tg_console_chat::on_service_notice(std::string_view text)
{
    tg_console_page page;
    page.colour(tg_console_role::status);
    page.put("Telegram: ");
    page.received(text, tg_line_breaks::kept);
    page.colour(tg_console_role::base);
    page.end_line();
    console.print(page);
}

void tg_console_chat::on_notification(const tg_chat_notify_slot& message)
{
    // Whether it is told is decided in print_news, since the open place may yet show it by itself.
    notices_.push_back(message);
}

void tg_console_chat::on_chat_list_changed(tg_gui_list, std::span<const tg_session_chat_row>)
{
    tabs_are_old_ = true;
}

// Perhaps it was read on another device.
void tg_console_chat::on_unread(const tg_row_id& id, std::uint32_t count)
{
    if (count == 0 && id.kind == tg_row_kind::chat && std::erase(with_news_, id.peer) > 0)
        tabs_are_old_ = true;
}

void tg_console_chat::print_notices()
{
    constexpr std::size_t most = 8;
    constexpr std::uint32_t last_tab = 10;
    const tg_peer_cache& known = tg_gui_session_load_known(session);
    std::vector<tg_chat_notice> notices;
    std::size_t count = 0;
    for (const tg_chat_notify_slot& message : notices_) {
        const tg_peer_cache_entry* const chat = known.find(message.peer);
        const std::uint32_t number = number_of(message.peer);
        std::string_view name = chat != nullptr ? chat->label() : std::string_view();
        if (name.empty())
            name = message.sender_name;
        notices.push_back({number, message.peer, name, message.text});
        count += message.count;
        // Noted before the test for the open place, so that those messages count for the sound,
        // too. It is played at the end, below the printed notices.
        tg_gui_notify_ring_note(notifications, message.peer, message.silent, message.own, std::time(nullptr));
        // From before the first page: its chat is open.
        if (is_here(message))
            continue;
        // A mark needs a tab, and these go up to 10. Number 0 means that the chat isn't listed.
        if (number != 0 && number <= last_tab && std::ranges::find(with_news_, message.peer) == with_news_.end())
            with_news_.push_back(message.peer);
        // What comes this far from the open chat belongs to another topic. switch_to then opens
        // all topics instead of the chosen one.
        has_news_in_other_topics_ |= session.is_open_chat(message.peer);
    }
    if (notices.size() > most)
        keep_newest_of_each_chat(notices);
    // What finds no room is only counted: 12 single messages from 3 chats give 3 lines and a rest
    // of 9, while more than 8 chats are cut to 8 lines.
    notices.resize(std::min(notices.size(), most));
    tg_console_page page;
    const std::uint32_t elsewhere =
        tg_print_notices(page, notices, static_cast<std::uint32_t>(count - notices.size()), console.numbers());
    if (!page.empty())
        console.print(page);
    console.add_news_elsewhere(elsewhere);
    show_tabs();
    ring();
}

void tg_console_chat::ring()
{
    while (const auto sound = tg_gui_notify_ring_take_sound(notifications, open_chat(), session.notify_settings,
                                                            session.server_time(), std::time(nullptr)))
        tg_notify_sound.play(sound->c_str());
}

// --- chats ---

std::optional<std::string> tg_console_chat::answer_or_end(std::optional<std::string> answer)
{
    if (!answer)
        end(input_ended);
    return answer;
}

std::optional<std::string> tg_console_chat::ask_chat_number()
{
    return answer_or_end(console.ask_chat_number({2170, "Chat number: "}));
}

void tg_console_chat::switch_to(const tg_peer& chat)
{
    // Copied before the session moves on. Choosing the open chat again leaves previous_ alone, so
    // going back still leads to a different chat.
    const tg_peer before = open_chat();
    if (before && before != chat)
        previous_ = before;
    // The number of news from another topic doesn't lead back to the chosen one.
    const bool keeps_topic = before == chat && !has_news_in_other_topics_;
    // Whether there was news in other topics had to be read before this, as forget_messages clears
    // it. The topic is kept only when the open chat is chosen again; any other chat opens with
    // topic 0.
    tg_gui_session_go_to(session, chat, {.topic = keeps_topic ? session.open.topic : 0});
    forget_messages();
    show_anew();
    std::erase(with_news_, chat);

    tg_console_page page;
    if (chat.kind == tg_peer_kind::self) {
        page.say({2229, "Current chat: Saved Messages\n"});
    } else {
        page.say({2191, "Current chat: "});
        page.received(session.open.label);
    }
    page.finish();
    console.print(page);
    console.show_chat(session.open.label);
    show_tabs();
}

bool tg_console_chat::switch_back()
{
    // It may have left the list.
    const tg_peer chat = tg_gui_session_peer(session, previous_) ? previous_ : tg_peer();
    // chat has to be a copy, because switch_to writes previous_ while it still uses its argument.
    // After A and then B, going back twice leads to A and to B again.
    if (chat)
        switch_to(chat);
    return static_cast<bool>(chat);
}

void tg_console_chat::forget_latest()
{
    // Printing moves the ids of in_page_ into latest, so it comes first. The other way round, ids
    // that should be forgotten would come back.
    print_messages();
    latest = {};
    has_news_in_other_topics_ = false;
}

// What commands go by. It lasts as long as the chat is open.
void tg_console_chat::forget_messages()
{
    forget_latest();
    later = {};
    topics = {};
    sent_.clear();
}

void tg_console_chat::leave()
{
    tg_gui_session_leave_place(session);
    forget_messages();
    console.show_chat("");
    show_tabs();
}

std::uint32_t tg_console_chat::number_of(const tg_peer& chat) const
{
    // Saved Messages take no number: in the order A, Saved Messages, B the last one has 2. A chat
    // that isn't listed gets 0.
    std::uint32_t number = 0;
    for (const tg_peer_cache_entry& entry : session.known.entries()) {
        if (entry.self)
            continue;
        ++number;
        if (entry.peer == chat)
            return number;
    }
    return 0;
}

tg_peer tg_console_chat::chat_of(std::string_view number)
{
    std::uint32_t wanted = 0;
    if (tg_take_fields(number, wanted) != 1 || !number.empty() || wanted == 0)
        return {};
    const tg_peer_cache& known = tg_gui_session_load_known(session);
    // The numbers printed last go first, since the order may have changed meanwhile. If the chat
    // behind a number is gone, the answer is none, and not the chat that has moved into its place.
    if (const tg_peer* const shown = console.numbers().find(wanted))
        return known.find(*shown) != nullptr ? *shown : tg_peer();
    // Counts as number_of does: for 2, the second entry that isn't Saved Messages brings wanted
    // down to 0.
    for (const tg_peer_cache_entry& entry : known.entries())
        if (!entry.self && --wanted == 0)
            return entry.peer;
    return {};
}

// The file of known chats says how much was unread when they were listed last. Those with news are on the first page.
void tg_console_chat::renew_list()
{
    constexpr std::uint32_t patience = 5;
    const tg_session_step step(session, patience);
    tg_chat_walk walk;
    if (tg_gui_session_read_chats(session, tg_dialogs_per_page, walk) != tg_outcome::answered)
        return;
    tg_ask_about_noted_chats(session);
    // A number that was typed meanwhile is from the list before.
    if (!console.has_typed_ahead())
        tg_forget_noted_chats(session);
}

void tg_console_chat::print_chats(const tg_wording& before)
{
    // The list is made and renewed before tabs and lines are drawn from it. The numbers handed on
    // below are those that chat_of looks up first.
    tg_gui_session_make_chat_list(session);
    renew_list();
    show_tabs();
    tg_console_page page;
    page.say(before);
    if (!page.open_line().empty())
        page.put("\n\n");
    tg_print_chat_list(page, tg_gui_session_numbered_chats(session), console.numbers());
    console.print(page);
}

void tg_console_chat::show_tabs()
{
    // While a line waits the drawing is put off, and the flag stays set so that a later turn does
    // it.
    tabs_are_old_ = console.has_typed_ahead();
    if (tabs_are_old_)
        return;
    constexpr std::size_t most = 10;
    std::vector<tg_chat_tab> tabs;
    session.chats.hidden.load();
    std::size_t number = 0;
    for (const tg_peer_cache_entry& chat : tg_gui_session_load_known(session).entries()) {
        if (chat.self)
            continue;
        if (++number > most)
            break;
        // Its place stays empty: the others keep their numbers.
        if (session.chats.hidden.contains(tg_hidden_chat(chat.peer)))
            continue;
        const bool has_news = std::ranges::find(with_news_, chat.peer) != with_news_.end();
        const std::string at = chat.title.empty() && !chat.username.empty() ? "@" : "";
        // This fills the gap that hidden chats leave with empty tabs: if chat 2 is hidden, chat 3
        // makes the list grow from 1 to 3 and takes the last place.
        tabs.resize(number);
        tabs.back() = {chat.peer, at + std::string(chat.label()), has_news};
    }
    console.show_tabs(std::move(tabs), open_chat());
}

int tg_mtproto_auth_chat_file(std::string_view host, std::string_view port, const char* api_file, const char* auth_file,
                              std::string_view dc_id, const char* peer_cache_file, std::FILE* out)
{
    // Some 300 KB.
    const auto chat = std::make_unique<tg_console_chat>(tg_session_files{api_file, auth_file, peer_cache_file},
                                                        tg_console_fills_screen, out);
    // A dc_id that can't be read counts as 0. The address has to be set before run, which opens
    // the session.
    const std::int32_t dc = tg_mtproto_parse_dc_id(dc_id).value_or(0);
    chat->session.address = {host, port, static_cast<std::uint32_t>(dc)};
    return chat->run();
}
