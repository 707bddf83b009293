/*
 * Passes a key to the first part of the window that claims it, so the order of the tests is the
 * order of priority. Characters go through one chain and keys without a character through another;
 * both look at whether the chats are shown, whether a menu is open and which field has the keys.
 * When no field has them, they work on the chat list and the messages. Escape has a chain of its
 * own, which takes one step back for each press.
 */
#include "tg_gui_window_keys.hpp"

// Which part of the chat window gets a key. Characters and keys without one come apart.
#include <algorithm>

#include "tg_comments.hpp"
#include "tg_gui_chat_search.hpp"
#include "tg_gui_composer_actions.hpp"
#include "tg_gui_composer_keys.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_list_actions.hpp"
#include "tg_gui_pick_actions.hpp"
#include "tg_gui_search_keys.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_gui_window_login.hpp"
#include "tg_gui_window_menu.hpp"
#include "tg_gui_window_transfer.hpp"
#include "tg_log.hpp"

namespace {

constexpr std::int32_t lines_per_key = 3;
constexpr std::int32_t function_keys = 10;

void run_shortcut(tg_gui_chat_window& window, std::uint16_t character)
{
    const tg_gui_window_command command = tg_gui_window_shortcut(character);
    if (command == tg_gui_window_command::none)
        return;
    tg_gui_log("menu: pick");
    // What the pointer holds is let go before the command runs, since that may change what lies
    // under it.
    window.let_go();
    tg_gui_window_run_command(window, command);
}

void leave_comments(tg_gui_chat_window& window)
{
    window.announce({531, "Back to the channel..."});
    tg_gui_session_comments_back(window.session);
    window.say_ready();
}

void press_escape(tg_gui_chat_window& window, const tg_gui_event& event)
{
    // A running transfer comes first: this press ends it and does nothing else, so the composer or
    // the search box keeps its state until the next one.
    if (tg_gui_window_cancel_transfer(window) != nullptr)
        return;
    if (window.state.keys == tg_gui_keys::composer) {
        tg_gui_window_composer_key(window, event);
    } else if (window.state.keys == tg_gui_keys::search_box) {
        tg_gui_window_search_key(window, event);
    } else if (window.state.sidebar.shows == tg_gui_list::topics) {
        // Its first row leads back.
        tg_gui_window_open_selection(window, 0);
    } else if (window.session.open.is_thread) {
        leave_comments(window);
    } else if (window.state.sidebar.is_in_archive()) {
        tg_gui_window_show_archive(window, false);
    }
}

// Opens the chat that the cursor is on, or else begins a message to the open one.
void press_return(tg_gui_chat_window& window)
{
    const tg_gui_chat_list& chats = window.state.chats;
    const std::int32_t cursor = chats.place_of(chats.cursor);
    if (!window.session.is_open)
        return;
    // A cursor on the chat that is already open counts as none, so Return then starts the bot or
    // begins a message. The bot is started only while the composer is empty; otherwise a draft
    // would go out with it.
    if (cursor != tg_gui_none && cursor != chats.selected)
        tg_gui_window_open_row(window, cursor);
    else if (window.state.header.bot_to_start && window.state.composer.text.empty())
        tg_gui_window_send_input(window, false);
    else
        tg_gui_window_write(window);
}

// With the pointer over the chat list the keys are for it.
void move_up_or_down(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const std::int32_t down = event.code == raw_down ? 1 : -1;
    tg_gui_chat_list& chats = window.state.chats;
    if (event.x >= tg_gui_sidebar_w(window.backend)) {
        // The offset grows towards older messages, so the sign turns round: cursor down gives -3,
        // three lines towards the newest.
        tg_gui_window_scroll_messages(window, -lines_per_key * down);
    } else if (chats.count > 0) {
        const std::int32_t cursor = chats.place_of(chats.cursor);
        const std::int32_t from = cursor != tg_gui_none ? cursor : chats.selected;
        // Without a cursor the move starts from the open chat. It stops at both ends: with 5
        // chats, down from place 4 gives 5, which is held at 4. This moves the cursor and opens
        // nothing; Return does that.
        chats.cursor = *chats.at(std::clamp<std::int32_t>(from + down, 0, chats.count - 1));
        chats.bring_into_view = window.state.unpainted.all = true;
    }
}

}  // namespace

std::int32_t tg_gui_window_row_of_key(const tg_gui_state& state, const tg_gui_event& event)
{
    // F3 gives place 2, and with Shift 12, counted from the first row in view.
    return tg_gui_row_seen_at(state, event.code - raw_f1 + (event.has(IEQUALIFIER_SHIFT) ? function_keys : 0));
}

// Commands are tested first, so shortcuts work on the login page and in a field too. While
// messages are being picked, a character other than Escape is dropped, unless the list of forward
// targets is shown: there the tests below apply, so that its search box can be used.
void tg_gui_window_vanilla_key(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const bool is_escape = event.code == vanilla_escape;
    tg_gui_state& state = window.state;
    if (event.is_command()) {
        run_shortcut(window, event.code);
    } else if (!window.shows_chats()) {
        tg_gui_window_login_key(window, event);
    } else if (state.picking.active && state.sidebar.shows != tg_gui_list::forward_targets) {
        if (is_escape)
            tg_gui_window_end_picking(window);
    } else if (state.menu.open) {
        // The key that closes the menu is used up by that, Escape included.
        tg_gui_close_menu(window.state);
    } else if (is_escape) {
        press_escape(window, event);
    } else if (state.keys == tg_gui_keys::composer) {
        tg_gui_window_composer_key(window, event);
    } else if (state.keys == tg_gui_keys::search_box) {
        tg_gui_window_search_key(window, event);
    } else if (event.is_return()) {
        press_return(window);
    } else if (event.code == vanilla_delete) {
        tg_gui_window_run_command(window, tg_gui_window_command::remove_chat);
    }
}

// A composer with the keys takes all that reach it here, function keys included. The search box
// may answer false, and then the key goes on to the list as if the box didn't have the keys.
void tg_gui_window_raw_key(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const tg_gui_state& state = window.state;
    if (!window.shows_chats())
        return;
    if (state.menu.open)
        tg_gui_close_menu(window.state);
    else if (state.keys == tg_gui_keys::composer)
        tg_gui_window_composer_raw_key(window, event);
    else if (state.keys == tg_gui_keys::search_box && tg_gui_window_search_raw_key(window, event))
        return;
    else if (event.is_function_key())
        tg_gui_window_open_row(window, tg_gui_window_row_of_key(state, event));
    else if (event.code == raw_up || event.code == raw_down)
        move_up_or_down(window, event);
}
