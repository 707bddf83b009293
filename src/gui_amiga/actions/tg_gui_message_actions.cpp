/*
 * Carries out what the user picks in the menu of a message, and also begins replies and opens
 * Telegram links. tg_gui_window_aim_message_menu comes first: it stores the row, the message's id
 * and what the menu may offer in window.state.menu. tg_gui_window_run_message_action later finds
 * that message again, closes the menu, copies the row and hands the copy to the function that the
 * actions table gives for the item. Many of these functions call the session and turn its outcome
 * into a text for the user.
 */
#include "tg_gui_message_actions.hpp"

#include <algorithm>

#include "tg_comments.hpp"
#include "tg_gui_clipboard.hpp"
#include "tg_gui_composer_actions.hpp"
#include "tg_gui_editing.hpp"
#include "tg_gui_forwarding.hpp"
#include "tg_gui_links.hpp"
#include "tg_gui_message_menus.hpp"
#include "tg_gui_photo_saving.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_saved_files.hpp"
#include "tg_gui_selection.hpp"
#include "tg_gui_text.hpp"
#include "tg_hidden_messages.hpp"
#include "tg_message_changes.hpp"
#include "tg_message_pins.hpp"
#include "tg_polls.hpp"
#include "tg_send.hpp"
#include "tg_session_drafts.hpp"
#include "tg_transfers.hpp"

namespace {

bool is_saved_messages(const tg_gui_chat_window& window)
{
    return window.session.open.chat.kind == tg_peer_kind::self;
}

bool is_private(const tg_gui_chat_window& window)
{
    return window.session.open.chat.kind == tg_peer_kind::user;
}

// --- writing ---

void reply(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    // Replies work by row, so the place where the message stands now is looked up by its id.
    tg_gui_window_reply_to(window, tg_gui_driver_index_of(window.state, message.id));
}

// What stands unsent in the composer waits as the chat's draft.
void edit(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    // Own messages can be edited, in Saved Messages all of them, and elsewhere those of others
    // with can_edit_all. Otherwise the item does nothing.
    if (!message.own && !is_saved_messages(window) && !window.state.messages.can_edit_all)
        return;
    tg_gui_state& state = window.state;
    tg_gui_draft_leave(window.session);
    if (tg_gui_session_edit_begin(window.session, message.id) != tg_outcome::answered) {
        window.drop_typed_ahead();
        window.say(tg_gui_not_loaded);
        return;
    }
    // Editing and replying exclude each other, so a begun reply is dropped here, and
    // tg_gui_window_reply_to ends an edit in turn. This waits until the session has begun the
    // edit, so that a failure above keeps the reply.
    state.reply = {};
    state.composer.edited_id = message.id;
    // The text comes from what the session prepared for the edit, not from the row.
    tg_gui_composer_set(state, window.session.edited.shown);
    tg_gui_window_write(window);
}

void copy_text(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    tg_gui_state& state = window.state;
    if (message.text.empty())
        return;
    // The menu is closed by now, so closing it must leave menu.message in place; select reads it
    // in the same way.
    state.messages.selected = state.menu.message;
    window.say(tg_gui_clip_write_text(tg_gui_copied_text(state, message)) ? tg_wording{238, "Copied to clipboard"}
                                                                          : tg_wording{242, "Copy failed"});
}

void forward(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    tg_gui_window_begin_forward_pick(window, {message.id});
}

void forward_to_saved(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    // No chat is picked here: the target is the user's own chat, named by its kind alone.
    const tg_outcome outcome = tg_gui_session_forward(window.session, message.id, {tg_peer_kind::self});
    if (outcome == tg_outcome::answered)
        window.say(311, "Forwarded to Saved Messages");
    else
        tg_gui_window_say_not_forwarded(window, outcome);
}

void select(tg_gui_chat_window& window, const tg_gui_message_row&)
{
    tg_gui_pick_begin(window.state, window.state.menu.message);
    window.say(290, "Click to select, Shift+click a range, ESC ends");
}

void save_photo(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    if (message.extras.picture)
        tg_gui_window_save_photo(window, message.extras.picture->id);
}

void send_again(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    // Whatever isn't a sticker is reported as a GIF, so the item is meant for these two kinds.
    const bool is_sticker = message.extras.document == tg_document_kind::sticker;
    tg_gui_window_end_sending(window, tg_gui_session_resend(window.session, message.id),
                              is_sticker ? tg_wording{570, "Sticker sent"} : tg_wording{571, "GIF sent"});
}

// --- hiding, deleting and pinning ---

void hide(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    const bool is_hidden = tg_gui_session_hide(window.session, message.id) == tg_outcome::answered;
    window.say(is_hidden ? tg_wording{301, "Message hidden; the chat's menu shows it again"}
                         : tg_wording{302, "Could not hide this message"});
}

// Nothing when the user thinks better of it.
std::optional<bool> ask_for_whom(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    const char* const title = tg_str(609, "Delete message");
    const char* const question = tg_str(610, "Delete this message?");
    window.paint();
    if (is_private(window)) {
        const tg_gui_sides sides =
            tg_gui_amiga_ask_both_sides(window.window, title, question, window.state.header.title);
        // Three answers become an optional: both gives true, mine gives false, and cancelled gives
        // no value. The caller passes the value on as the reach of the deletion.
        return sides == tg_gui_sides::cancelled ? std::nullopt : std::optional(sides == tg_gui_sides::both);
    }
    const bool is_saved = is_saved_messages(window);
    // Here messages of others need can_delete_all. Without it no requester opens, and the caller
    // treats that like a cancelled one. Private chats have returned above and don't get this test.
    if (!message.own && !is_saved && !window.state.messages.can_delete_all)
        return std::nullopt;
    const char* const for_everyone = tg_str(611, "Delete this message for everyone?");
    const std::int32_t button = tg_gui_amiga_easyreq_args(
        window.window, {title, is_saved ? question : for_everyone, tg_str(612, "Delete|Cancel")});
    // The requester numbers its buttons from 1 at the left, and the rightmost one is 0, so Delete
    // gives 1 and Cancel gives 0. Saved Messages gives true as well, having no other side to
    // choose.
    return button == 1 ? std::optional(true) : std::nullopt;
}

void remove(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    const std::optional<bool> for_all = ask_for_whom(window, message);
    if (!for_all)
        return;
    // Read before the deletion, because the edit may have ended and edited_id may have changed
    // afterwards.
    const bool was_edited = window.state.composer.edited_id == message.id;
    // The call takes a list of ids, so the single one is passed as a span of length 1 that points
    // into the message. The message has to live through the call, which the copy held by
    // tg_gui_window_run_message_action ensures.
    const tg_outcome outcome = tg_gui_session_delete_list(window.session, std::span(&message.id, 1), *for_all);
    if (outcome != tg_outcome::answered) {
        window.say(outcome == tg_outcome::no_answer ? tg_not_confirmed
                                                    : tg_wording{300, "Could not delete this message"});
    } else if (was_edited) {
        // The chat's draft is back, and he writes on there.
        tg_gui_window_mention_refresh(window);
        tg_gui_window_write(window);
    } else if (!*for_all && window.state.keys == tg_gui_keys::nobody) {
        // The line may still say of others that they are gone for both.
        window.say_ready();
    }
}

// Nothing when the user thinks better of it. In Saved Messages there is nobody else to tell.
std::optional<tg_pin_reach> ask_how_to_pin(tg_gui_chat_window& window)
{
    const char* const title = tg_str(636, "Pin message");
    if (is_saved_messages(window))
        return tg_pin_reach::quiet;
    window.paint();
    // Both requesters put their answer in this number, so tg_gui_sides::cancelled has to be 0,
    // like the Cancel button, for the test below to catch it.
    std::int32_t button = 0;
    if (is_private(window))
        button = static_cast<std::int32_t>(tg_gui_amiga_ask_both_sides(
            window.window, title, tg_str(931, "Pin this message?"), window.state.header.title));
    else
        button = tg_gui_amiga_easyreq_args(window.window, {title, tg_str(637, "Pin this message for everyone here?"),
                                                           tg_str(638, "Pin and notify|Pin quietly|Cancel")});
    if (button == 0)
        return std::nullopt;
    // In a private chat, both means all and mine means quiet. Elsewhere button 1, which notifies,
    // means all, and button 2 means quiet.
    const bool reaches_all = is_private(window) ? button == static_cast<std::int32_t>(tg_gui_sides::both) : button == 1;
    return reaches_all ? tg_pin_reach::all : tg_pin_reach::quiet;
}

// The same reach reads differently by chat: quiet keeps the pin to the user himself in a private
// chat, but elsewhere everyone gets the pin and just isn't notified.
tg_wording pinned_text(const tg_gui_chat_window& window, tg_pin_reach reach)
{
    const bool reaches_all = reach == tg_pin_reach::all;
    if (is_private(window) || is_saved_messages(window))
        return reaches_all ? tg_wording{305, "Pinned for both"} : tg_wording{306, "Pinned, for you only"};
    return reaches_all ? tg_wording{307, "Pinned, members notified"} : tg_wording{308, "Pinned for everyone"};
}

void pin(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    const std::optional<tg_pin_reach> reach = ask_how_to_pin(window);
    if (!reach) {
        window.say(304, "Not pinned");
        return;
    }
    window.announce({283, "Pinning..."});
    // The three texts stand for success, a missing connection and a refusal by Telegram, and the
    // outcome decides between them.
    window.say_end(tg_gui_session_pin_message_as(window.session, message.id, true, *reach),
                   {pinned_text(window, *reach), tg_gui_no_link, {309, "Telegram refused: you cannot pin here"}});
}

void unpin(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    window.announce({284, "Unpinning..."});
    // The user isn't asked for a reach here, so it is fixed to quiet.
    window.say_end(tg_gui_session_pin_message_as(window.session, message.id, false, tg_pin_reach::quiet),
                   {{286, "Unpinned"}, tg_gui_no_link, {310, "Telegram refused: you cannot unpin here"}});
}

// --- ways to other places ---

void end_way(tg_gui_chat_window& window, tg_way_end end)
{
    // The search is left once the new place has opened. If it hasn't, the search stays, and what
    // was typed during the wait is dropped. Callers run this before they set their final text.
    if (end == tg_way_end::opened)
        tg_gui_window_leave_search(window);
    else
        window.drop_typed_ahead();
}

void open_comments(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    window.announce({528, "Opening the comments..."});
    // The comments belong to the post that post_of finds, whose id may differ from that of the
    // clicked row.
    const tg_way_end end = tg_gui_session_open_comments(window.session, window.state.messages.post_of(message).id);
    end_way(window, end);
    switch (end) {
        case tg_way_end::opened:
            window.say(529, "Comments: ESC goes back to the channel");
            break;
        case tg_way_end::nobody:
            window.say(530, "This post takes no comments");
            break;
        // Refused and failed share one text here, while write_to_sender tells them apart.
        case tg_way_end::refused:
        case tg_way_end::failed:
            window.say(tg_gui_not_loaded);
            break;
    }
}

void write_to_sender(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    window.announce({293, "Opening the chat..."});
    const tg_way_end end = tg_gui_session_message_sender(window.session, message.id);
    end_way(window, end);
    switch (end) {
        case tg_way_end::opened:
            window.say_ready();
            break;
        case tg_way_end::nobody:
            window.say(294, "There is nobody to write to here");
            break;
        case tg_way_end::refused:
            window.say_refusal(tg_gui_refused);
            break;
        case tg_way_end::failed:
            window.say(tg_gui_no_link);
            break;
    }
}

// --- the menu's items ---

struct message_action {
    tg_gui_action item;
    void (*run)(tg_gui_chat_window& window, const tg_gui_message_row& message);
};
// The functions share one signature, so a simple new item needs just its line here. An action that
// is neither listed nor handled in run is ignored without a word.
constexpr std::array actions{
    message_action{tg_gui_action::reply, reply},
    message_action{tg_gui_action::edit, edit},
    message_action{tg_gui_action::remove, remove},
    message_action{tg_gui_action::hide_message, hide},
    message_action{tg_gui_action::copy_text, copy_text},
    message_action{tg_gui_action::forward, forward},
    message_action{tg_gui_action::forward_to_saved, forward_to_saved},
    message_action{tg_gui_action::send_again, send_again},
    message_action{tg_gui_action::select, select},
    message_action{tg_gui_action::save_photo, save_photo},
    message_action{tg_gui_action::pin_message, pin},
    message_action{tg_gui_action::unpin_message, unpin},
    message_action{tg_gui_action::comments, open_comments},
    message_action{tg_gui_action::message_sender, write_to_sender},
    message_action{tg_gui_action::react, tg_gui_window_offer_reactions},
    message_action{tg_gui_action::more_reactions, tg_gui_window_offer_more_reactions},
    message_action{tg_gui_action::vote, tg_gui_window_offer_answers},
    message_action{tg_gui_action::send_vote, tg_gui_window_send_vote},
    message_action{tg_gui_action::take_back_vote, tg_gui_window_take_back_vote},
    message_action{tg_gui_action::stop_poll, tg_gui_window_stop_poll},
    message_action{tg_gui_action::who_voted, tg_gui_window_poll_voters},
    message_action{tg_gui_action::who_read, tg_gui_window_show_readers},
    message_action{tg_gui_action::buttons, tg_gui_window_offer_buttons},
    message_action{tg_gui_action::translate, tg_gui_window_translate},
    message_action{tg_gui_action::download, tg_gui_window_download},
    message_action{tg_gui_action::play, tg_gui_window_play},
    message_action{tg_gui_action::open_file, tg_gui_window_file_open},
    message_action{tg_gui_action::show_in_drawer, tg_gui_window_show_in_drawer},
};

void run(tg_gui_chat_window& window, const tg_gui_context_item& item, tg_gui_menu_kind list,
         const tg_gui_message_row& message)
{
    // Reactions and list entries are handled apart, since they need item.place and the table's
    // functions get the message alone. A list entry also needs the kind of menu it was picked
    // from, because its place counts within that list.
    const auto* const action = std::ranges::find(actions, item.action, &message_action::item);
    if (item.action == tg_gui_action::reaction)
        tg_gui_window_react(window, message.id, item.place);
    else if (item.action == tg_gui_action::list_item)
        tg_gui_window_pick_listed(window, message, list, item.place);
    else if (action != actions.end())
        action->run(window, message);
}

}  // namespace

void tg_gui_window_aim_message_menu(tg_gui_chat_window& window, std::int32_t row)
{
    tg_gui_state& state = window.state;
    tg_gui_menu& menu = state.menu;
    const tg_gui_message_row& message = *state.messages.at(row);
    // A selection stays active if it lies in this message, and is switched off otherwise. The old
    // values are compared before they are overwritten, so a repaint is asked for when something
    // changes.
    const bool has_selection = state.selection.is_in(message);
    menu.message = row;
    menu.message_id = message.id;
    // From now on, copying takes this one.
    state.unpainted.all |= state.messages.selected != row || state.selection.active != has_selection;
    state.messages.selected = row;
    state.selection.active = has_selection;
    // A document counts as downloaded when the session has a saved path for this message and
    // document.
    menu.file_downloaded = message.extras.document &&
                           !tg_gui_session_saved_path(window.session, message.id, message.extras.document_id).empty();
    menu.can_send_again = state.composer.closed.empty() && !window.session.open.is_thread;
    const tg_poll_entry* const poll = tg_mtproto_poll_find(window.session.polls, message.extras.poll_id);
    if (message.extras.poll_id == 0 || poll == nullptr)
        return;
    // An open poll that the user has answered can't be voted in again, but he can take the vote
    // back unless it is a quiz. A closed poll allows neither, yet its voters can be seen if it has
    // names. In an open one he sees them after voting, or if the message is his own.
    const bool has_voted = poll->has_chosen();
    menu.can_vote = !poll->closed && !has_voted;
    menu.can_take_back_vote = !poll->closed && has_voted && !poll->quiz;
    menu.can_stop_poll = !poll->closed;
    menu.can_see_voters =
        tg_mtproto_poll_has_names(*poll) && (has_voted || poll->closed || message.own || is_saved_messages(window));
}

void tg_gui_window_run_message_action(tg_gui_chat_window& window, const tg_gui_context_item& item)
{
    // The rows may have changed since the menu opened, so menu.message has to be brought up to
    // date before it is used as a row below.
    if (!tg_gui_context_follow(window.state)) {
        window.say(272, "That message is no longer loaded.");
        return;
    }
    // Read before the menu is closed, as run still needs it for list entries.
    const tg_gui_menu_kind list = window.state.menu.kind;
    const tg_gui_message_row* const row = window.state.messages.at(window.state.menu.message);
    tg_gui_close_menu(window.state);
    if (row == nullptr)
        return;
    // Another one may stand in its place before the action ends.
    const auto message = std::make_unique<tg_gui_message_row>(*row);
    run(window, item, list, *message);
}

void tg_gui_window_reply_to(tg_gui_chat_window& window, std::int32_t row)
{
    tg_gui_state& state = window.state;
    const tg_gui_message_row* const message = state.messages.at(row);
    if (message == nullptr || state.composer.is_read_only())
        return;
    tg_gui_window_end_edit(window);
    // With a quote, the reply's text is left as this call set it; without one it is made from the
    // message's body.
    const bool has_quote = tg_gui_reply_quote_take(state, row);
    state.reply.id = message->id;
    state.reply.sender = message->sender;
    if (!has_quote)
        tg_gui_line_of(state.reply.text, message->body());
    tg_gui_window_write(window, has_quote ? tg_wording{559, "Reply quoting it - ENTER sends, ESC cancels"}
                                          : tg_wording{297, "Reply - ENTER sends, ESC cancels"});
}

bool tg_gui_window_open_tme(tg_gui_chat_window& window, std::string_view link)
{
    if (!window.shows_chats() || !window.session.is_open)
        return false;
    if (const auto chat = tg_gui_tme_link(link)) {
        window.announce({293, "Opening the chat..."});
        const tg_way_end end = tg_gui_session_open_username(window.session, chat->name, chat->message_id);
        end_way(window, end);
        if (end == tg_way_end::opened) {
            window.say_ready();
            return true;
        }
    }
    // Reached by links of another form and by chats that did not open. False leaves the link to
    // the caller, while a link for Telegram's own apps counts as handled once the user has been
    // told.
    if (!tg_gui_link_app_only(link))
        return false;
    window.say(537, "Only Telegram's own apps open that link");
    return true;
}
