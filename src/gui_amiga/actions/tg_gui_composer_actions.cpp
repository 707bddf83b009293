/*
 * Sends what is in the composer as messages, saves it as an edit, or starts a bot with it, and
 * completes mentions while it is written. tg_gui_window_send_input chooses the way, and
 * tg_gui_window_send_parts does the sending piece by piece. The user can type on while a request
 * runs, so the ways out after a failure ask window.has_typing() before they leave a text in the
 * composer. What can't stay there becomes a draft or a line of the history.
 * tg_gui_window_mention_refresh belongs behind every change of the text, as it also takes note of
 * an emptied draft.
 */
#include "tg_gui_composer_actions.hpp"

#include "tg_gui_editing.hpp"
#include "tg_gui_markdown.hpp"
#include "tg_gui_selection.hpp"
#include "tg_gui_typing.hpp"
#include "tg_mentioning.hpp"
#include "tg_message_changes.hpp"
#include "tg_open_chat.hpp"
#include "tg_scheduled.hpp"
#include "tg_send.hpp"
#include "tg_session_drafts.hpp"

namespace {

constexpr std::size_t longest_name = 55;  // that is looked for

// --- sending ---

// The chat's draft is back then.
void leave_edit(tg_gui_chat_window& window)
{
    // Without an edit this does nothing, so it can be called after any sending.
    if (window.state.composer.edited_id == 0)
        return;
    // The text is emptied before the edit ends, since ending it may bring the chat's draft back,
    // which would be wiped otherwise.
    tg_gui_composer_set(window.state, {});
    tg_gui_window_end_edit(window);
    tg_gui_hold_other_message(window.state);
    window.hands.done();
}

// Its text has gone out. An edited text was a new message then.
void clear_composer(tg_gui_chat_window& window)
{
    tg_gui_composer_sent(window.state);
    leave_edit(window);
}

// The rest of a long text is the place's draft until it has left, too.
void show_unsent(tg_gui_composer& composer, std::string_view text)
{
    composer.text = text;
    // The old caret may lie behind the shorter text: when 4095 of 5000 have left, it moves from
    // 5000 to 905.
    composer.caret = static_cast<std::int32_t>(text.size());
}

// What didn't go out, and isn't in the composer. Where the user types on, that is another message, and this one a line
// to recall.
void keep_unsent(tg_gui_chat_window& window, const std::string& text, bool is_typed_for_now, bool may_be_there)
{
    tg_gui_state& state = window.state;
    // An empty composer that no typing waits for simply takes the text back. Otherwise it goes to
    // the history or becomes a draft: a recalled line without an answer goes to the history, a
    // refused one is put aside.
    if (state.composer.text.empty() && !window.has_typing()) {
        tg_gui_composer_set(state, text);
        return;
    }
    if (may_be_there)
        window.say_again_behind_next();
    // What may have arrived is no draft when it is the rest of an old line, or may wait there for its time.
    if (may_be_there && !is_typed_for_now)
        tg_gui_history_add(state.history, text);
    else
        tg_gui_draft_put_aside(window.session, text, may_be_there);
}

void say_failure(tg_gui_chat_window& window, tg_outcome outcome)
{
    const bool is_gone = outcome == tg_outcome::refused && window.session.refusal() == "REPLY_MESSAGE_ID_INVALID";
    // Or each try would end like this one.
    if (is_gone && window.state.reply.id != 0 && !window.has_typing()) {
        // With the reply dropped, the next ENTER sends the same text as a plain message. This is
        // left out when the user has typed on, as ENTER would then send something else.
        window.state.reply = {};
        window.say(2940, "What you answer was deleted - ENTER sends all the same");
        return;
    }
    // Without an answer the text may have arrived all the same, so that isn't called a failure.
    const tg_gui_send_end end =
        outcome == tg_outcome::no_answer ? tg_gui_send_end::unconfirmed : tg_gui_send_end::failed;
    window.say_text(tg_gui_send_failure_line(end, window.session.refusal()));
}

// One line has to do, so the order is by weight: an unread line about an earlier message of this
// place, the lost quote, the missing sound, and then the usual one.
void say_sent(tg_gui_chat_window& window, tg_gui_send_result result, bool silent)
{
    // Nobody has read yet what was said of the message before.
    if (window.pass.said_again_in == window.shown_place())
        window.say_text(window.pass.said_again);
    else if (result == tg_gui_send_result::sent_without_quote)
        window.say(560, "Sent without the quote (not found in the text)");
    else if (silent)
        window.say(510, "Sent without sound");
    else
        window.say_ready();
}

void send_text(tg_gui_chat_window& window, bool silent)
{
    const tg_gui_send_result result = tg_gui_window_send_parts(window, {.silent = silent});
    // tg_gui_window_send_parts has said why, and neither the view nor that line may change now.
    if (result == tg_gui_send_result::failed)
        return;
    tg_gui_window_mention_refresh(window);
    tg_gui_window_jump_to_bottom(window);
    say_sent(window, result, silent);
}

// Without a text there is nothing to edit any more. The next one would take the old message's place.
void leave_empty(tg_gui_chat_window& window)
{
    // Also reached with an empty composer and nothing edited; then just the status line changes.
    leave_edit(window);
    say_sent(window, tg_gui_send_result::sent, false);
}

void start_bot(tg_gui_chat_window& window)
{
    // The command takes the way of a typed text, so that a failed start leaves it in the composer
    // for another ENTER.
    tg_gui_composer_set(window.state, "/start");
    tg_gui_window_write(window);
    send_text(window, false);
}

// --- editing ---

// True also for a text that nobody has changed.
bool tg_gui_window_save_edit(tg_gui_chat_window& window)
{
    const tg_gui_composer& composer = window.state.composer;
    // Telegram refuses an edit that changes nothing, so an equal text counts as saved and no
    // request is made. False stands for a refusal as well as for a missing answer; the caller
    // tells them apart by the refusal.
    return composer.text == window.session.edited.shown ||
           tg_gui_session_edit(window.session, composer.edited_id, composer.text) == tg_outcome::answered;
}

void save_edited(tg_gui_chat_window& window)
{
    if (tg_gui_window_save_edit(window)) {
        leave_edit(window);
        say_sent(window, tg_gui_send_result::sent, false);
        return;
    }
    const std::string_view refusal = window.session.refusal();
    const bool is_over = refusal == "MESSAGE_EDIT_TIME_EXPIRED" || refusal == "MESSAGE_ID_INVALID";
    // Two cases end the edit without success: Telegram won't take it any more, or the user is
    // already typing something else. In all others the edit stays open, so that ENTER can try
    // again.
    if (is_over || window.has_typing()) {
        if (is_over)
            window.say_with({2941, "Not saved: %s - Up has its text"}, refusal);
        else
            window.say(2872, "Edit not confirmed: check the chat - Up has its text");
        // What he types on is a message of its own.
        if (window.has_typing())
            window.say_again_behind_next();
        // Before leave_edit, which empties the composer: this is the text that Up brings back.
        tg_gui_history_add(window.state.history, window.state.composer.text);
        leave_edit(window);
        return;
    }
    // The next message may be typed behind it, and would go into the old one.
    window.state.unseen.note(tg_gui_unseen::change::text);
    if (refusal == "MESSAGE_TOO_LONG") {
        window.say(454, "Too long: an edit is one message");
    } else if (refusal == tg_upload_caption_too_long) {
        window.say(2820, "The caption is longer than 1024 characters");
    } else {
        window.say(455, "Not saved - ENTER tries again, ESC gives up");
    }
}

// It is said of this place alone, and goes with it.
void say_closed(tg_gui_chat_window& window, std::string_view why)
{
    window.say_text(why);
    window.session.open.failure = window.state.status;
}

tg_wording what_saving_does(const tg_edited_text& edited)
{
    return edited.keeps_formatting ? tg_wording() : tg_wording{299, "Editing - saving changes the formatting"};
}

}  // namespace

void tg_gui_window_write(tg_gui_chat_window& window, const tg_wording& status)
{
    tg_gui_state& state = window.state;
    // The keys stay where they were then, and by that tg_gui_window_paste_text notices that it
    // can't go on.
    if (state.composer.is_closed()) {
        say_closed(window, state.composer.closed);
        return;
    }
    tg_gui_give_keys(state, tg_gui_keys::composer);
    state.composer.selecting = false;
    state.composer.caret = static_cast<std::int32_t>(state.composer.text.size());
    state.composer.caret_shown = true;
    // During an edit the caller's status gives way to the warning about formatting.
    window.say(state.composer.edited_id != 0 ? what_saving_does(window.session.edited) : status);
}

void tg_gui_window_toggle_emoji(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    if (!window.shows_chats() || state.composer.is_closed())
        return;
    window.state.unpainted.all = true;
    if (state.emoji.open) {
        tg_gui_emoji_close(state);
        return;
    }
    // Taken before the picker opens, so that it tells who had the keys until now.
    const bool begins = state.options.emoji && state.keys != tg_gui_keys::composer;
    tg_gui_emoji_open(state);
    if (begins && state.composer.edited_id != 0)
        window.say(what_saving_does(window.session.edited));
    state.composer.selecting = false;
}

void tg_gui_window_end_edit(tg_gui_chat_window& window)
{
    window.state.reply = {};
    tg_gui_draft_end_edit(window.session);
    // The text may be another one by now, with the draft back in its place.
    tg_gui_window_mention_refresh(window);
}

bool tg_gui_window_cannot_write(tg_gui_chat_window& window, tg_sent_kind kind)
{
    const std::string_view refusal = kind == tg_sent_kind::any ? tg_gui_session_refusal_here(window.session)
                                                               : tg_gui_session_refusal_of_file(window.session, kind);
    // A missing topic is said first, and isn't kept as the place's failure as a refusal is.
    if (!window.session.open.is_chosen())
        window.say(114, "Choose a topic in the list first");
    else if (!refusal.empty())
        say_closed(window, tg_refusal_line(refusal));
    else
        return false;
    return true;
}

tg_gui_send_result tg_gui_window_send_parts(tg_gui_chat_window& window, const tg_gui_send_manner& manner)
{
    tg_gui_state& state = window.state;
    if (window.session.is_open && !window.session.open.chat) {
        window.say(141, "Open a chat first");
        return tg_gui_send_result::failed;
    }
    if (state.composer.is_read_only()) {
        say_closed(window, state.composer.closed);
        return tg_gui_send_result::failed;
    }
    // Settled before the loop, because clear_composer ends the edit on the way. A typed text shows
    // its rest in the composer after each piece; a recalled or edited one leaves it after the
    // first.
    const bool is_typed = state.composer.edited_id == 0 && !tg_gui_is_recalling(state);
    // A copy, since the composer changes while the pieces, which are views into this string, are
    // still being sent.
    const std::string text(state.composer.text.view());
    const std::size_t parts = tg_gui_message_parts(text, tg_gui_longest_message);
    std::string unsent = text;
    auto result = tg_gui_send_result::sent;
    std::size_t number = 0;
    tg_gui_message_piece piece;
    // A text of 5000 whose first piece takes 4095 is sent from 0 and from 4095, and the loop ends
    // at 5000. The step is next and not length, so what lies between two pieces can be left out.
    // It must be at least 1, or the loop wouldn't end.
    for (std::size_t start = 0; start < text.size(); start += piece.next) {
        piece = tg_gui_message_part(std::string_view(text).substr(start), tg_gui_longest_message);
        const std::string_view part = std::string_view(text).substr(start, piece.length);
        // Where there is nothing else, Telegram says what it thinks of it.
        if (parts > 0 && tg_gui_message_part_blank(part))
            continue;
        tg_sent sent;
        // The number counts pieces that are sent, not blank ones. With two parts, 1 < 2 announces
        // another one and 2 < 2 doesn't.
        const tg_outcome outcome = tg_gui_session_send(window.session, part,
                                                       {.reply_to = state.reply.id,
                                                        .quote = tg_gui_reply_quote_for_send(state),
                                                        .silent = manner.silent,
                                                        .schedule_date = manner.schedule_date,
                                                        .more_parts = ++number < parts,
                                                        .is_typed = is_typed},
                                                       sent);
        if (outcome != tg_outcome::answered) {
            if (outcome == tg_outcome::no_answer && manner.schedule_date != 0)
                window.say_with(tg_later_not_confirmed, tg_str(1461, "Scheduled..."));
            else
                say_failure(window, outcome);
            // The user's new typing is a message of its own and mustn't be appended to the failed
            // one. The emptied composer then differs from the unsent text, so keep_unsent looks
            // after it below.
            if (is_typed && window.has_typing())
                clear_composer(window);
            // A typed text is still in the composer and needs nothing more. A recalled line left
            // it after its first piece, so its rest would be lost here.
            if (state.composer.text != unsent)
                keep_unsent(window, unsent, is_typed && manner.schedule_date == 0, sent.may_be_there);
            return tg_gui_send_result::failed;
        }
        // The end of a piece may be the end of the text, which gives an empty rest, but not beyond
        // it, or substr would throw.
        unsent = text.substr(start + piece.next);
        // The other kind is cleared once, after the first piece: the chat's draft may be back in
        // the composer by then, and later pieces mustn't wipe it.
        if (is_typed)
            show_unsent(state.composer, unsent);
        else if (number == 1)
            clear_composer(window);
        // Just the first message that goes out is the answer; the following ones carry neither
        // reply nor quote.
        state.reply = {};
        if (sent.without_quote)
            result = tg_gui_send_result::sent_without_quote;
    }
    if (is_typed)
        clear_composer(window);
    // The whole text is one line to recall, and it gets there when all pieces have left.
    tg_gui_history_add(state.history, text);
    return result;
}

void tg_gui_window_send_input(tg_gui_chat_window& window, bool silent)
{
    tg_gui_state& state = window.state;
    state.composer.selecting = false;
    // An edit with an empty text isn't saved and starts no bot either: it ends in leave_empty, and
    // the old message stays as it is.
    if (state.composer.edited_id != 0 && !state.composer.text.empty())
        save_edited(window);
    else if (!state.composer.text.empty())
        send_text(window, silent);
    else if (state.header.bot_to_start && state.composer.edited_id == 0)
        start_bot(window);
    else
        leave_empty(window);
}

void tg_gui_window_jump_to_bottom(tg_gui_chat_window& window)
{
    tg_gui_transcript& messages = window.state.messages;
    // The loaded messages stop short of the newest ones then, so scrolling alone wouldn't reach
    // them and the chat is loaded again.
    if (messages.newer_cut && window.session.is_open)
        tg_gui_session_open_chat(window.session, window.session.chat_with(window.session.open.chat));
    messages.scroll_offset = 0;
    messages.new_below = 0;
    messages.newer_cut = false;
    window.state.unpainted.all = true;
}

void tg_gui_window_end_sending(tg_gui_chat_window& window, tg_outcome outcome, const tg_wording& sent,
                               const tg_wording& not_sent, const tg_wording& refused)
{
    if (outcome == tg_outcome::answered)
        tg_gui_window_jump_to_bottom(window);
    window.say_sending_end(outcome, {sent, not_sent, refused});
}

void tg_gui_window_mention_refresh(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    tg_gui_mentions& mentions = state.mentions;
    // Closed first, so that each early return below leaves no list of an older word behind.
    mentions.open = false;
    mentions.count = mentions.selected = mentions.top = 0;
    // An empty text mentions nobody, and its draft is noted as empty. This comes before the check
    // of the keys, as the text may also be emptied while they are elsewhere.
    if (state.composer.text.empty()) {
        tg_gui_session_mentions_forget(window.session);
        tg_gui_draft_note(window.session);
        tg_gui_session_show_rights(window.session);
    }
    if (state.keys != tg_gui_keys::composer || !window.shows_chats() || !window.session.is_open)
        return;
    const auto word = tg_gui_mention_token(state.composer.text, tg_gui_composer_caret(state.composer));
    if (!word || word->name.size() > longest_name)
        return;
    mentions.count =
        static_cast<std::int32_t>(tg_gui_session_mention_candidates(window.session, word->name, mentions.names));
    mentions.open = mentions.count > 0;
}

void tg_gui_window_mention_complete(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    tg_gui_composer& composer = state.composer;
    const std::size_t caret = tg_gui_composer_caret(composer);
    // Looked up again, since the text from the word's start to the caret is what gets replaced.
    const auto word = tg_gui_mention_token(composer.text, caret);
    if (!state.mentions.open || !word)
        return;
    tg_display_text<57> name(
        tg_gui_session_mention_pick(window.session, static_cast<std::size_t>(state.mentions.selected)));
    // Without a name the typed word stays untouched.
    if (name.empty())
        return;
    name.append(" ");
    const std::size_t start = word->start;
    composer.selecting = false;
    // Where the text is full, its end gives way.
    tg_display_text<16384> text(composer.text.view().substr(0, start));
    text.append(name);
    // Measured before the rest is added, to put the caret behind the name and its space. With the
    // word from 3 to 6 and a name of 5, the new text is the first 3, then 6 more, then the old
    // text from 6 on, and the caret is at 9.
    const std::size_t behind = text.size();
    text.append(composer.text.view().substr(caret));
    // Put together in a buffer of its own, because the parts are views into the text that is
    // replaced here.
    composer.text = text;
    composer.caret = static_cast<std::int32_t>(behind);
    state.mentions.open = false;
    state.mentions.count = 0;
    window.state.unpainted.all = true;
}
