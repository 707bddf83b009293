/*
 * Handles the keys while the search box has them: text keys change what is typed, Return acts on
 * it or on the selected row, and the cursor keys move the caret or the selection. Characters and
 * raw keys come in through separate functions, which share the search text and the chat list in
 * the window's state.
 */
#include "tg_gui_search_keys.hpp"

// The keys while they are for the search box.
#include "tg_gui_chat_search.hpp"
#include "tg_gui_editing.hpp"
#include "tg_gui_message_search.hpp"

namespace {

// Starts the count anew with the caret visible, so that it can be seen right after the key.
void show_caret(tg_gui_chat_window& window)
{
    window.state.composer.caret_shown = true;
    window.caret_ticks = 0;
}

bool edit(tg_gui_search& search, std::uint16_t code)
{
    if (code == vanilla_backspace)
        return tg_gui_search_erase(search, tg_gui_side::before);
    if (code == vanilla_delete)
        return tg_gui_search_erase(search, tg_gui_side::behind);
    // Control codes and codes above 0xFF are turned away: what is left fits into one char.
    return code >= ' ' && code <= 0xFF && tg_gui_search_type(search, static_cast<char>(code));
}

// The selected row, or a search for what is typed.
void press_return(tg_gui_chat_window& window)
{
    const tg_gui_state& state = window.state;
    // The next list may begin with a chat, and a second Return would send the messages there.
    if (state.sidebar.shows == tg_gui_list::forward_targets)
        window.hands.done();
    if (state.search.messages)
        tg_gui_window_search_messages(window);
    else if (state.sidebar.lists_found() && state.chats.count > 0)
        tg_gui_window_choose_found(window, state.chats.selected);
    else
        tg_gui_window_run_search(window);
}

}  // namespace

void tg_gui_window_search_key(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (event.code == vanilla_escape) {
        tg_gui_window_end_search(window);
    } else if (event.is_return()) {
        press_return(window);
    } else if (edit(window.state.search, event.code)) {
        show_caret(window);
        tg_gui_window_follow_search_text(window);
    }
}

bool tg_gui_window_search_raw_key(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    tg_gui_chat_list& list = state.chats;
    if (event.code == raw_left || event.code == raw_right) {
        tg_gui_search_move(state.search, event.code == raw_left ? tg_gui_side::before : tg_gui_side::behind);
        show_caret(window);
        tg_gui_window_paint_caret(state, window.backend);
        return true;
    }
    const bool is_vertical = event.code == raw_up || event.code == raw_down;
    if (!is_vertical || !state.sidebar.lists_found() || list.count == 0)
        return false;
    // With 5 rows, Down on row 4 stays at 4 and Up on row 0 stays at 0. An empty list has left
    // above: its upper bound would be -1, and std::clamp doesn't allow one below the lower bound.
    list.selected = std::clamp<std::int32_t>(list.selected + (event.code == raw_down ? 1 : -1), 0, list.count - 1);
    list.bring_into_view = window.state.unpainted.all = true;
    return true;
}
