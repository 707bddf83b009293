/*
 * Deletes the messages picked in the open chat, or ends the picking. In a private chat the picked
 * ids go out in one call, for the user alone or for both sides. Elsewhere they are split: the
 * user's own are deleted for everyone, and those of others are hidden one by one. Both ways ask
 * first and leave the picking untouched on a cancel; after that they end it whatever the outcome,
 * and say one line about the result.
 */
#include "tg_gui_pick_actions.hpp"

#include "tg_gui_requesters.hpp"
#include "tg_gui_selection.hpp"
#include "tg_hidden_messages.hpp"
#include "tg_message_changes.hpp"

namespace {

constexpr tg_wording one_deleted{435, "%d message deleted"};
constexpr tg_wording some_deleted{436, "%d messages deleted"};
constexpr tg_wording none_deleted{188, "The messages could not be deleted"};

// Telegram takes a hundred at once, and no more are ever shown.
tg_outcome remove(tg_gui_chat_window& window, std::span<const std::uint32_t> picked, bool for_all)
{
    // An empty list counts as answered without a request. delete_in_group relies on this when just
    // messages of others are picked: hiding them can then still count as a full success.
    return picked.empty() ? tg_outcome::answered : tg_gui_session_delete_list(window.session, picked, for_all);
}

void end_with(tg_gui_chat_window& window, std::size_t count, const tg_wording& one, const tg_wording& several)
{
    tg_gui_pick_end(window.state);
    window.say_with(count == 1 ? one : several, count);
}

// --- a private chat: for the user alone, or for both ---

void delete_private(tg_gui_chat_window& window)
{
    // Gathered once, before the question, so that the number asked about, the ids sent and the
    // number told at the end agree.
    const std::vector picked = tg_gui_pick_ids(window.state, tg_gui_pick_filter::all);
    tg_plain_text<128> question;
    tg_format(question, picked.size() == 1 ? tg_str(639, "Delete %d message?") : tg_str(640, "Delete %d messages?"),
              picked.size());
    const tg_gui_sides sides = tg_gui_amiga_ask_both_sides(window.window, tg_str(631, "Delete messages"),
                                                           question.c_str(), window.state.header.title);
    if (sides == tg_gui_sides::cancelled)
        return;
    window.announce({187, "Deleting..."});
    const bool for_both = sides == tg_gui_sides::both;
    const tg_outcome outcome = remove(window, picked, for_both);
    if (outcome != tg_outcome::answered) {
        tg_gui_pick_end(window.state);
        // Without an answer it is unknown whether the messages are gone, so the line says that it
        // isn't confirmed rather than that it failed.
        window.say(outcome == tg_outcome::no_answer ? tg_not_confirmed : none_deleted);
    } else if (for_both) {
        end_with(window, picked.size(), {437, "%d message deleted for both"}, {438, "%d messages deleted for both"});
    } else {
        end_with(window, picked.size(), one_deleted, some_deleted);
    }
}

// --- elsewhere: the user's own for everyone, while those of others are only hidden ---

tg_plain_text<256> question_for(std::size_t own, std::size_t others)
{
    tg_plain_text<256> text;
    // Three own and none of others gives "Delete 3 messages for everyone?"; two own and five of
    // others gives the last text with both numbers. Nothing picked at all doesn't get here, as
    // tg_gui_window_delete_picked returns before.
    if (others == 0)
        tg_format(
            text,
            own == 1 ? tg_str(641, "Delete %d message for everyone?") : tg_str(642, "Delete %d messages for everyone?"),
            own);
    else if (own == 0)
        tg_format(text,
                  others == 1 ? tg_str(643,
                                       "Hide %d message of other people?\n\nThey leave this chat here only; the "
                                       "chat's menu\nshows them again.")
                              : tg_str(644,
                                       "Hide %d messages of other people?\n\nThey leave this chat here only; the "
                                       "chat's menu\nshows them again."),
                  others);
    else
        tg_format(text, tg_str(403, "Delete %d of your messages for everyone\nand hide %d of other people here?"), own,
                  others);
    return text;
}

void delete_in_group(tg_gui_chat_window& window)
{
    const std::vector own = tg_gui_pick_ids(window.state, tg_gui_pick_filter::own);
    const std::vector others = tg_gui_pick_ids(window.state, tg_gui_pick_filter::others);
    const auto question = question_for(own.size(), others.size());
    // "Delete" gives 1 and "Cancel" 0. The picking stays on a cancel.
    if (tg_gui_amiga_easyreq_args(
            window.window, {tg_str(631, "Delete messages"), question.c_str(), tg_str(612, "Delete|Cancel")}) != 1)
        return;
    window.announce({187, "Deleting..."});
    const tg_outcome outcome = remove(window, own, true);
    const bool are_gone = outcome == tg_outcome::answered;
    std::size_t hidden = 0;
    // Hiding goes on even when the deletion failed, and one message that can't be hidden doesn't
    // stop the rest; the count tells afterwards how many were.
    for (const std::uint32_t id : others)
        if (tg_gui_session_hide(window.session, id) == tg_outcome::answered)
            ++hidden;
    // With two own deleted and three of three hidden, the line speaks of 5 messages deleted.
    if (are_gone && hidden == others.size()) {
        end_with(window, own.size() + hidden, one_deleted, some_deleted);
        return;
    }
    tg_gui_pick_end(window.state);
    // An empty own list is "answered" without anything being gone, hence the extra test. With no
    // own messages and none of three hidden, the line is that nothing could be deleted, not that
    // some couldn't.
    const bool is_some_gone = hidden > 0 || (are_gone && !own.empty());
    window.say(outcome == tg_outcome::no_answer ? tg_not_confirmed
               : is_some_gone                   ? tg_wording{189, "Some messages could not be deleted"}
                                                : none_deleted);
}

}  // namespace

void tg_gui_window_end_picking(tg_gui_chat_window& window)
{
    tg_gui_pick_end(window.state);
    window.say_ready();
}

void tg_gui_window_delete_picked(tg_gui_chat_window& window)
{
    // Set before the early return, so the whole is painted again even when nothing turns out to be
    // picked.
    window.state.unpainted.all = true;
    if (tg_gui_pick_ids(window.state, tg_gui_pick_filter::all).empty())
        return;
    if (window.session.open.chat.kind == tg_peer_kind::user)
        delete_private(window);
    else
        delete_in_group(window);
}
