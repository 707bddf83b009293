/*
 * Fetches older messages for the open place, at most one batch in a call, when the user looks back
 * and the view is at its oldest end. What window.older holds lasts from call to call: the place it
 * is about, whether that has no more, and how many calls to sit out.
 */
#include "tg_gui_window_history.hpp"

// Older messages, which come when the user reads back to the first one that is there.
#include "tg_open_chat.hpp"

namespace {

bool is_at_top(const tg_gui_state& state)
{
    // The offset grows towards older messages. A chat that fits has 0 for both and counts as being
    // at the top.
    return state.layout.scrollbar.largest <= state.messages.scroll_offset;
}

void follow_place(tg_gui_chat_window& window)
{
    const tg_open_place& open = window.session.open;
    auto& older = window.older;
    // Another place starts afresh, without a pause. In the same one, scrolling away from the top
    // lets the next arrival there ask again.
    if (older.chat != open.chat || older.topic != open.topic)
        older = {.chat = open.chat, .topic = open.topic};
    else if (!is_at_top(window.state) || window.state.messages.more_older)
        older.are_over = false;
}

void load(tg_gui_chat_window& window)
{
    constexpr int passes_between = 1;
    tg_gui_state& state = window.state;
    const bool could_scroll = state.layout.scrollbar.largest > 0;
    const auto added =
        tg_gui_session_load_older(window.session, could_scroll ? tg_when_full::drop_newest : tg_when_full::drop_older);
    if (!added)
        return;
    if (*added == 0) {
        window.older.are_over = true;
        state.messages.more_older = false;
        return;
    }
    window.older.pause = passes_between;
    window.state.unpainted.all = true;
    if (could_scroll)
        return;
    // What has just come is above what was there.
    window.paint();
    // This has to follow the paint: before it, the largest offset was still 0.
    state.messages.scroll_offset = state.layout.scrollbar.largest;
}

}  // namespace

void tg_gui_window_load_older(tg_gui_chat_window& window)
{
    if (!window.session.is_open || !window.shows_chats())
        return;
    follow_place(window);
    auto& older = window.older;
    if (older.pause > 0)
        --older.pause;
    else if (window.pass.looks_back && is_at_top(window.state) && !older.are_over)
        load(window);
}
