/*
 * Carries the open chat's unsent text between the composer, the session's own drafts and Telegram.
 * Leaving a place compares the composer with the draft known for it, and a difference is sent to
 * Telegram and kept here whatever the answer is. Entering a place does the reverse and fills the
 * composer from the kept draft. Both work on the place in session.open, so leaving has to happen
 * before that changes and entering after it. Fetching takes over Telegram's whole list, and drafts
 * missing from it are emptied here too.
 */
#include "tg_composer_draft.hpp"

#include <algorithm>

#include "tg_dialog_requests.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_markdown_to_send.hpp"
#include "tg_session_drafts.hpp"
#include "tg_update_walk.hpp"

namespace {

// --- to Telegram ---

void log_end(const tg_session& session, tg_outcome outcome, bool is_deleted)
{
    const std::string_view refusal = session.refusal();
    if (outcome != tg_outcome::answered)
        tg_gui_log("draft: save failed (%.48s)", refusal.empty() ? "no answer" : refusal);
    else
        tg_gui_log(is_deleted ? "draft: deleted" : "draft: saved");
}

// Telegram's copy is no longer than a message.
std::string_view first_message(std::string_view text)
{
    // The cut concerns the copy for Telegram alone: keep() stores draft.text in full.
    const std::size_t length = tg_gui_message_part(text, tg_longest_saved_draft).length;
    if (length < text.size())
        tg_gui_log("draft: a long text keeps its first message");
    return text.substr(0, length);
}

// Turns the typed markdown into plain text with entities and sends that for the open chat. An
// empty text is sent as well, which is how a draft is deleted at Telegram. The styled text is
// static, so each call overwrites what the last one left in it.
tg_outcome save(tg_session& session, const tg_draft& draft)
{
    static tg_gui_styled_text styled;
    const std::string utf8 = session.utf8_of_typed(first_message(draft.text));
    tg_send_options options{.topic = draft.topic, .reply_to = draft.reply_to};
    const std::string_view text = tg_gui_markdown_for_send(session, utf8, styled, options.entities);
    const tg_outcome outcome =
        session.tell("messages.saveDraft", tg_mtproto_build_messages_save_draft, text, options, session.open.chat);
    log_end(session, outcome, text.empty());
    return outcome;
}

// Keeps it here in any case. What Telegram didn't take is sent again the next time.
tg_outcome keep(tg_session& session, tg_draft& draft)
{
    const tg_outcome outcome = save(session, draft);
    // Set before the draft goes into the store, so that the stored copy carries the mark.
    // tg_gui_draft_leave sends a marked draft again even when its text is unchanged.
    draft.is_unsaved = outcome != tg_outcome::answered;
    if (session.drafts.set(draft))
        session.drafts.have_changed = true;
    return outcome;
}

// Chat and topic come from session.open, so this has to run while the place that the text belongs
// to is still open. The reply isn't filled in; a caller that has one adds it.
tg_draft draft_here(const tg_session& session, std::string_view text)
{
    return {.chat = session.chat_with(session.open.chat),
            .topic = session.open.topic,
            .text = std::string(text),
            .time = session.server_time()};
}

// --- in the window ---

bool shows_composer(const tg_session& session)
{
    const tg_gui_state* const state = session.state();
    return state != nullptr && state->mode == tg_gui_mode::chat;
}

// Whom the draft answers, as far as it can be seen.
void set_reply(tg_gui_state& state, std::uint32_t message_id)
{
    // Everything is cleared first, so an id of 0 leaves no quote from the place before.
    state.reply = {};
    state.reply.id = message_id;
    if (message_id == 0)
        return;
    const std::span rows = state.messages.rows();
    // A service row with that id doesn't count as the answered message.
    const auto answered = std::ranges::find_if(
        rows, [message_id](const tg_gui_message_row& row) { return row.id == message_id && !row.service; });
    if (answered != rows.end()) {
        state.reply.sender = answered->sender;
        tg_gui_line_of(state.reply.text, answered->body());
    }
    // Reached for a message that isn't among the loaded rows, and also for one whose body gives no
    // line of text. In the second case the sender found above stays.
    if (state.reply.text.empty())
        state.reply.text = tg_str(1778, "a message further up");
}

}  // namespace

void tg_gui_draft_enter(tg_session& session)
{
    // Cleared even where no composer is shown. While it is set, leaving with an empty composer
    // keeps the stored draft instead of deleting it.
    session.drafts.is_kept = false;
    if (!shows_composer(session))
        return;
    tg_gui_state& state = session.window->state;
    const tg_draft* const draft = tg_gui_draft_of_open_place(session);
    // A stored reply comes back only together with a text. A draft that holds nothing but a reply
    // gives an empty composer that answers nobody.
    const bool has_text = draft != nullptr && !draft->text.empty();
    tg_gui_composer& composer = state.composer;
    composer.text = has_text ? std::string_view(draft->text) : std::string_view();
    // Measured on the composer's text after the assignment, so the caret stands at the end of what
    // the composer really holds.
    composer.caret = static_cast<std::int32_t>(composer.text.size());
    composer.selecting = false;
    composer.emoticon_position = tg_gui_none;
    state.history.recalled = tg_gui_none;
    set_reply(state, has_text ? draft->reply_to : 0);
}

void tg_gui_draft_leave(tg_session& session)
{
    if (!session.is_open || !shows_composer(session) || !tg_gui_session_can_write(session))
        return;
    const tg_gui_state& state = session.window->state;
    const std::string_view text = state.composer.text;
    // While a message is being edited, the composer holds that message's text and not a draft.
    if (state.composer.edited_id != 0 || (text.empty() && session.drafts.is_kept))
        return;
    tg_draft draft = draft_here(session, text);
    // An emptied composer drops the reply too, so that the draft is deleted as a whole.
    draft.reply_to = text.empty() ? 0 : state.reply.id;
    const tg_draft* const known = tg_gui_draft_of_open_place(session);
    // Decides whether anything must be sent. With no known draft and an empty composer there is
    // nothing to do. With "abc" known and the composer emptied, the two differ, and the empty
    // draft goes out to delete the old one. A known draft that Telegram hasn't taken yet is sent
    // even if it says the same.
    const bool is_known = known != nullptr ? !known->is_unsaved && known->says_the_same(draft) : text.empty();
    if (!is_known)
        (void)keep(session, draft);
}

// Sends without comparing with the known draft, and without a reply.
tg_outcome tg_gui_session_save_draft(tg_session& session, std::string_view text)
{
    tg_draft draft = draft_here(session, text);
    return keep(session, draft);
}

tg_outcome tg_gui_session_fetch_drafts(tg_session& session)
{
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "messages.getAllDrafts", tg_mtproto_build_messages_get_all_drafts);
    // Returning here leaves the drafts as they are. Without an answer, all of them would count as
    // gone below and be emptied.
    if (outcome != tg_outcome::answered) {
        tg_gui_log("drafts: fetch failed");
        return outcome;
    }
    const std::span all = session.drafts.all();
    // A copy, since tg_gui_draft_take is called while the drafts are gone through. It starts with
    // every known draft and loses each one that Telegram names: with A and B known and only A in
    // the answer, B is left and gets emptied.
    std::vector<tg_draft> gone(all.begin(), all.end());
    int count = 0;
    tg_update_walk walk(answer);
    for (tg_update update; walk.next(update);) {
        tg_draft draft;
        if (update.constructor != tg_id::updateDraftMessage || !tg_chat_draft_read(session, update.in, draft))
            continue;
        ++count;
        // The topic is compared as well, because one chat can have a draft in several topics.
        std::erase_if(gone,
                      [&draft](const tg_draft& each) { return each.chat == draft.chat && each.topic == draft.topic; });
        tg_gui_draft_take(session, draft);
    }
    // The others were sent or deleted meanwhile.
    for (const tg_draft& each : gone)
        tg_gui_draft_take(session, {.chat = each.chat, .topic = each.topic});
    tg_gui_log("drafts: %d read", count);
    return outcome;
}
