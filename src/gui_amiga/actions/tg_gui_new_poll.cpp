/*
 * Asks for a poll in a dialog and sends it to the open chat, once it is certain that the chat can
 * be written to and is not with a single person. A draft that Telegram has not confirmed is kept
 * in memory and fills the dialog the next time, while a cancelled one is dropped.
 */
#include "tg_gui_new_poll.hpp"

#include "tg_gui_composer_actions.hpp"
#include "tg_gui_poll_dialog.hpp"
#include "tg_voting.hpp"

namespace {

tg_outcome send(tg_session& session, tg_gui_poll_draft& draft)
{
    std::size_t count = 0;
    (void)tg_gui_poll_draft_tidy(draft, count);
    // Views into the draft, which therefore has to outlive the request. Only the first `count`
    // options are sent: of ten fields with `count` at 3, the first three.
    const std::vector<std::string_view> answers(draft.options.begin(),
                                                draft.options.begin() + static_cast<std::ptrdiff_t>(count));
    tg_new_poll poll{.question = draft.question,
                     .answers = answers,
                     .several_answers = draft.several_answers,
                     .public_voters = draft.public_votes,
                     .solution = draft.explanation};
    // Left unset for an ordinary poll, even if the draft holds a number there.
    if (draft.quiz)
        poll.right_answer = static_cast<std::uint32_t>(draft.right_answer);
    return tg_gui_session_poll_create(session, poll);
}

}  // namespace

void tg_gui_window_create_poll(tg_gui_chat_window& window)
{
    // The one that wasn't sent is there again the next time.
    static std::optional<tg_gui_poll_draft> unsent;
    tg_session& session = window.session;
    if (!window.shows_chats() || !session.is_open || !session.open.chat) {
        window.say(141, "Open a chat first");
        return;
    }
    if (tg_gui_window_cannot_write(window))
        return;
    if (session.open.chat.kind == tg_peer_kind::user) {
        window.say(142, "Polls are for groups and channels");
        return;
    }
    // Moves the kept draft out and leaves `unsent` empty, so cancelling the dialog forgets it.
    tg_gui_poll_draft draft = std::exchange(unsent, std::nullopt).value_or(tg_gui_poll_draft());
    // The menu that led here goes first.
    window.paint();
    if (!tg_gui_window_poll_dialog(window, draft)) {
        window.say(143, "Poll cancelled");
        return;
    }
    window.announce({144, "Sending the poll..."});
    const tg_outcome outcome = send(session, draft);
    // Covers a missing answer as well as a refusal, so nothing has to be typed again in either
    // case.
    if (outcome != tg_outcome::answered)
        unsent = draft;
    tg_gui_window_end_sending(window, outcome, {353, "Poll sent"}, {354, "Poll not sent (Create poll... tries again)"},
                              {391, "Poll not sent: %.30s"});
}
