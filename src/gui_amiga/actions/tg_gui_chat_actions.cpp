/*
 * Gathers what a chat's menu has to know before it opens, and carries out the item that is picked.
 * Aiming keeps a copy of the row in the menu together with the state of its chat; running finds
 * that row again in the present list. The item is then looked up in two tables. Simple requests
 * share one path of progress, call and result text, while the other actions have functions of
 * their own that get the whole row.
 */
#include "tg_gui_chat_actions.hpp"

#include <algorithm>
#include <array>

#include "tg_chat_archive.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_chat_pins.hpp"
#include "tg_gui_chat_search.hpp"
#include "tg_gui_leaving_actions.hpp"
#include "tg_gui_list_actions.hpp"
#include "tg_gui_mute_actions.hpp"
#include "tg_gui_people_actions.hpp"
#include "tg_hidden_messages.hpp"
#include "tg_notify_prefs.hpp"
#include "tg_open_chat.hpp"
#include "tg_people.hpp"
#include "tg_topics.hpp"

namespace {

// --- what the session does ---

// A call that sets something of a chat to a value.
template <auto set, auto value>
tg_outcome to(tg_session& session, const tg_peer& chat)
{
    // Both parameters are fixed at compile time, which makes a plain function that fits
    // chat_request::run. So to<tg_gui_session_set_pinned, true> pins a chat, and with false it
    // unpins it.
    return set(session, chat, value);
}

// With the last one, the archive has nothing to show any more.
tg_outcome bring_back(tg_session& session, const tg_peer& chat)
{
    const tg_outcome outcome = tg_gui_session_set_archived(session, chat, false);
    // The view is left only when the request was answered, the archive is on show, it has no
    // entries left, and it is known in full. While archive_is_partial is set, an empty list
    // doesn't prove an empty archive.
    if (outcome == tg_outcome::answered && session.chats.shows_archive && session.chats.archived.entries().empty() &&
        !session.chats.archive_is_partial)
        tg_gui_session_set_archive_view(session, false);
    return outcome;
}

// Its progress is on the screen before the request that it announces.
struct chat_request {
    tg_gui_action item;
    tg_wording progress;
    tg_outcome (*run)(tg_session& session, const tg_peer& chat);
    tg_wording done;
    tg_wording failed;
    // Left out, its id is 0, and text_of uses the failed text instead.
    tg_wording too_many = {};  // where Telegram has a limit
};
// clang-format off
constexpr std::array chat_requests{
    chat_request{tg_gui_action::mark_read, {274, "Marking..."}, to<tg_gui_session_mark_unread, false>,
                 {277, "Marked as read"}, {275, "Could not change it (network?)"}},
    chat_request{tg_gui_action::mark_unread, {274, "Marking..."}, to<tg_gui_session_mark_unread, true>,
                 {276, "Marked as unread"}, {275, "Could not change it (network?)"}},
    chat_request{tg_gui_action::unarchive, {279, "Bringing it back..."}, bring_back,
                 {281, "Back in your chats"}, {280, "Could not move the chat"}},
    chat_request{tg_gui_action::archive, {278, "Archiving..."}, to<tg_gui_session_set_archived, true>,
                 {282, "Archived (Chats menu, Archived chats)"}, {280, "Could not move the chat"}},
    chat_request{tg_gui_action::unpin_chat, {284, "Unpinning..."}, to<tg_gui_session_set_pinned, false>,
                 {286, "Unpinned"}, {288, "Could not change the pin"}},
    chat_request{tg_gui_action::pin_chat, {283, "Pinning..."}, to<tg_gui_session_set_pinned, true>,
                 {285, "Pinned to the top"}, {288, "Could not change the pin"},
                 {287, "Too many pinned chats - unpin one"}},
};
// clang-format on

const tg_wording& text_of(const chat_request& request, tg_outcome outcome, std::string_view refusal)
{
    if (outcome == tg_outcome::answered)
        return request.done;
    // Without an answer the request may still have reached Telegram, so this is told apart from a
    // failure.
    if (outcome == tg_outcome::no_answer)
        return tg_not_confirmed;
    // A refusal that contains PINNED is taken for the limit of pinned chats. Only pin_chat has a
    // text for it; for another request the same refusal gives its failed text.
    const bool is_limit = outcome == tg_outcome::refused && refusal.find("PINNED") != refusal.npos;
    return is_limit && request.too_many.id != 0 ? request.too_many : request.failed;
}

void run(tg_gui_chat_window& window, const chat_request& request, const tg_peer& chat)
{
    window.announce(request.progress);
    const tg_outcome outcome = request.run(window.session, chat);
    // The refusal is read after the call, as it belongs to the request that has just ended.
    window.say(text_of(request, outcome, window.session.refusal()));
    // Archiving and pinning move rows, so a cursor that stayed in its place could stand on another
    // chat.
    window.state.chats.cursor.reset();
    // A pin changes where the chat stands, perhaps to a part of the list that is scrolled away, so
    // the list is asked to bring it into view.
    if (request.item == tg_gui_action::pin_chat || request.item == tg_gui_action::unpin_chat)
        window.state.chats.bring_into_view = true;
}

// --- what takes more than one request, or none ---

void show_hidden_messages(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    // The messages are released first. If this chat is on the screen, it is then opened again, so
    // that its history is read with them; the other way round they would still be missing.
    tg_gui_session_show_hidden(window.session, chat.peer);
    if (chat.peer == tg_gui_open_chat_peer(window.state))
        tg_gui_session_open_chat(window.session, chat.peer);
    window.say(273, "Hidden messages shown again");
}

// Gets the whole row and gives no outcome back, so such a function tells the user itself how it
// ended.
struct chat_action {
    tg_gui_action item;
    void (*run)(tg_gui_chat_window& window, const tg_gui_chat_row& chat);
};
// An item belongs in one of the two tables. One that stood in both would run as a request, because
// that table is tried first, and one that stands in neither does nothing.
constexpr std::array chat_actions{
    chat_action{tg_gui_action::remove_chat, tg_gui_window_remove_chat},
    chat_action{tg_gui_action::leave, tg_gui_window_leave_chat},
    chat_action{tg_gui_action::mute, tg_gui_window_mute},
    chat_action{tg_gui_action::unmute, tg_gui_window_unmute},
    chat_action{tg_gui_action::ring, tg_gui_window_ring},
    chat_action{tg_gui_action::no_ring, tg_gui_window_stop_ringing},
    chat_action{tg_gui_action::sound, tg_gui_window_choose_sound},
    chat_action{tg_gui_action::default_sound, tg_gui_window_default_sound},
    chat_action{tg_gui_action::show_hidden, show_hidden_messages},
    chat_action{tg_gui_action::open_chat, tg_gui_window_open_found},
    chat_action{tg_gui_action::contact, tg_gui_window_contact_chat},
    chat_action{tg_gui_action::block, tg_gui_window_block_chat},
};

void run(tg_gui_chat_window& window, tg_gui_action item, const tg_gui_chat_row& chat)
{
    const auto* const request = std::ranges::find(chat_requests, item, &chat_request::item);
    const auto* const action = std::ranges::find(chat_actions, item, &chat_action::item);
    if (request != chat_requests.end())
        run(window, *request, chat.peer);
    else if (action != chat_actions.end())
        action->run(window, chat);
}

}  // namespace

void tg_gui_window_aim_chat_menu(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    // The user waits for the menu.
    constexpr std::uint32_t patience = 3;
    tg_session& session = window.session;
    tg_gui_menu& menu = window.state.menu;
    // This is a copy, so it still names the chat when the list changes under the open menu.
    // tg_gui_window_run_chat_action looks for its row with it.
    menu.row = chat;
    if (chat.kind == tg_row_kind::topic) {
        // A topic that the session doesn't know counts as open.
        const tg_forum_topic* const topic = tg_gui_session_topic(session, chat.item_id);
        menu.topic_closed = topic != nullptr && topic->closed;
    }
    // What follows is asked only of chats and Saved Messages; a topic has all it needs by now.
    if (chat.kind != tg_row_kind::chat && chat.kind != tg_row_kind::saved_messages)
        return;
    menu.chat_pinned = session.chats.pins.contains({chat.peer});
    menu.chat_archived = session.chats.archived.contains(tg_archived_chat(chat.peer));
    using rule = tg_notify_override::kind;
    // This rule comes from the program's own file of chats. What Telegram says goes into
    // chat_muted below, apart from it, since a chat can be muted in one and not in the other.
    const rule here = tg_notify_override_get(window.state.notifications.chat_file, chat.peer.id).rule;
    menu.muted_here = here == rule::mute;
    menu.rings_here = here == rule::ring;
    if (session.is_open && chat.kind == tg_row_kind::chat) {
        // Lives only until the end of this block, so the short patience holds for this one
        // question. Saved Messages and a closed session skip it.
        const tg_session_step step(session, patience);
        menu.chat_muted = tg_gui_session_chat_muted(session, chat.peer);
    }
    // There are three answers: blocked, not blocked and unknown. The last two both leave blocked
    // false, and block_known tells them apart.
    const std::optional<bool> is_blocked = tg_gui_session_user_blocked(session, chat.peer, tg_if_unknown::say_no);
    menu.block_known = is_blocked.has_value();
    menu.blocked = is_blocked.value_or(false);
    // Hidden messages are counted for groups only; for any other chat this is false.
    menu.has_hidden_messages = chat.peer.is_group() && tg_gui_session_hidden_count(session, chat.peer) > 0;
}

void tg_gui_window_run_chat_action(tg_gui_chat_window& window, tg_gui_action item)
{
    const tg_gui_chat_list& chats = window.state.chats;
    // The place is worked out anew, because rows can move or go while the menu is open. For a chat
    // that has gone this is null, and then only back_to_chats still works.
    const tg_gui_chat_row* const chat = chats.at(chats.place_of(window.state.menu.row));
    tg_gui_close_menu(window.state);
    // Also when the archive has lost its last row.
    if (item == tg_gui_action::back_to_chats)
        tg_gui_window_show_archive(window, false);
    else if (chat != nullptr && item != tg_gui_action::none)
        // Another one may stand in its place before the action ends.
        run(window, item, tg_gui_chat_row(*chat));
}
