#include "tg_gui_chat_actions.hpp"

#include <algorithm>
#include <array>

#include "tg_chat_archive.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_pins.hpp"
#include "tg_gui_list_actions.hpp"

namespace {

// --- when an item means what its row does ---

bool always(const tg_gui_state&, const tg_gui_chat_row&)
{
    return true;
}

bool is_unread(const tg_gui_state&, const tg_gui_chat_row& chat)
{
    return chat.unread > 0 || chat.marked_unread;
}

bool is_pinned(const tg_gui_state&, const tg_gui_chat_row& chat)
{
    return chat.pinned;
}

bool is_archived(const tg_gui_state& state, const tg_gui_chat_row&)
{
    return state.sidebar.shows == tg_gui_list::archive;
}

// --- what the session does ---

// A call that sets something of a chat to a value.
template <auto set, auto value>
tg_outcome to(tg_session& session, const tg_peer& chat)
{
    return set(session, chat, value);
}

// The first row that applies runs. Its progress is on the screen before the request that it announces.
struct chat_action {
    tg_gui_action item;
    bool (*applies)(const tg_gui_state& state, const tg_gui_chat_row& chat);
    tg_wording progress;
    tg_outcome (*run)(tg_session& session, const tg_peer& chat);
    tg_wording done;
    tg_wording failed;
    tg_wording refused = {};  // where that has a text of its own
};
// clang-format off
constexpr std::array chat_actions{
    chat_action{tg_gui_action::mark_read, is_unread, {274, "Marking..."}, to<tg_gui_session_mark_unread, false>,
                {277, "Marked as read"}, {275, "Could not change it (network?)"}},
    chat_action{tg_gui_action::mark_read, always, {274, "Marking..."}, to<tg_gui_session_mark_unread, true>,
                {276, "Marked as unread"}, {275, "Could not change it (network?)"}},
    chat_action{tg_gui_action::archive, is_archived, {279, "Bringing it back..."}, to<tg_gui_session_set_archived, false>,
                {281, "Back in your chats"}, {280, "Could not move the chat"}},
    chat_action{tg_gui_action::archive, always, {278, "Archiving..."}, to<tg_gui_session_set_archived, true>,
                {282, "Archived (Chats menu, Archived chats)"}, {280, "Could not move the chat"}},
    chat_action{tg_gui_action::pin_chat, is_pinned, {284, "Unpinning..."}, to<tg_gui_session_set_pinned, false>,
                {286, "Unpinned"}, {288, "Could not change the pin"}},
    chat_action{tg_gui_action::pin_chat, always, {283, "Pinning..."}, to<tg_gui_session_set_pinned, true>,
                {285, "Pinned to the top"}, {288, "Could not change the pin"},
                {287, "Too many pinned chats - unpin one"}},
};
// clang-format on

const tg_wording& text_of(const chat_action& action, tg_outcome outcome)
{
    if (outcome == tg_outcome::answered)
        return action.done;
    return outcome == tg_outcome::refused && action.refused.english != nullptr ? action.refused : action.failed;
}

}  // namespace

void tg_gui_window_run_chat_action(tg_gui_chat_window& window, tg_gui_action item)
{
    tg_gui_chat_list& chats = window.state.chats;
    const std::int32_t place = chats.place_of(window.state.menu.row);
    tg_gui_window_close_menu(window);
    if (place == tg_gui_none || item == tg_gui_action::none)
        return;
    if (item == tg_gui_action::remove_chat) {
        tg_gui_window_remove_chat(window, place);
        return;
    }
    const tg_gui_chat_row& chat = chats.rows()[static_cast<std::size_t>(place)];
    const auto* const action = std::ranges::find_if(
        chat_actions, [&](const chat_action& each) { return each.item == item && each.applies(window.state, chat); });
    if (action == chat_actions.end()) {
        window.say_missing();
        return;
    }
    window.announce(action->progress);
    // Not as it stands in the row, where another one may stand before the action ends.
    const tg_peer peer = chat.peer;
    window.say(text_of(*action, action->run(window.session, peer)));
    chats.cursor.reset();
    window.pass.repaint = true;
}
