/*
 * Handles the keys pressed while the composer has them: letters and control keys in
 * `tg_gui_window_composer_key`, arrows in `tg_gui_window_composer_raw_key`. An open emoji panel or
 * list of mentions gets certain keys before the text does. Typing, erasing and caret moves go
 * through `edit`, which runs a change and repaints only when it returns true; larger steps, such
 * as Escape, ask for a full repaint instead.
 */
#include "tg_gui_composer_keys.hpp"

// The keys while they are for the composer.
#include "tg_gui_composer_actions.hpp"
#include "tg_gui_editing.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_typing.hpp"

namespace {

// Where something changes, paints no more than that needs.
template <class change>
void edit(tg_gui_chat_window& window, const change& run)
{
    tg_gui_state& state = window.state;
    // Height and open list are noted before the change, as the painting at the end is told how
    // they were.
    const std::int32_t height = tg_gui_input_layout_height(state, window.backend);
    const bool had_names = state.mentions.open;
    if (!run(state))
        return;
    tg_gui_window_mention_refresh(window);
    state.composer.caret_shown = true;
    window.caret_ticks = 0;
    tg_gui_window_paint_composer_edit(state, window.backend, height, had_names);
}

bool type(tg_gui_state& state, char letter)
{
    // The selection goes first, so in a full text a letter can still replace what is selected.
    tg_gui_window_input_delete_sel(state.composer);
    if (state.composer.text.size() == state.composer.text.capacity())
        return false;
    // An emoticon is looked for when the word ends, before the blank stands behind it.
    if (letter == ' ' || letter == '\n')
        tg_gui_composer_emoticon(state);
    return tg_gui_composer_insert(state.composer, {&letter, 1}) > 0;
}

// Beyond the first and the last line are the messages that were sent before.
bool move_by_line(tg_gui_chat_window& window, tg_gui_side side, bool selects)
{
    tg_gui_composer& composer = window.state.composer;
    const std::int32_t place = tg_gui_input_caret_beside(window.state, window.backend, side);
    if (place == tg_gui_none)
        return tg_gui_history_recall(window.state, side);
    if (selects) {
        tg_gui_composer_select_to(composer, static_cast<std::size_t>(place));
    } else {
        composer.selecting = false;
        composer.caret = place;
    }
    return true;
}

void leave_composer(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    // The key may have been meant for something else. An old message that nobody changed is still there.
    const tg_gui_composer& composer = state.composer;
    // The text has to reach the history before the composer is emptied below.
    if (composer.edited_id == 0 || composer.text != window.session.edited.shown)
        tg_gui_history_add(state.history, composer.text);
    tg_gui_composer_set(state, {});
    // Nobody is meant any more by a name that was picked, either.
    tg_gui_window_end_edit(window);
    tg_gui_give_keys(state, tg_gui_keys::nobody);
}

void press_escape(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    // One Escape undoes one thing. With the emoji panel open over a recalled message, the first
    // closes the panel, the second brings back what was typed, the third leaves the composer.
    if (state.emoji.open)
        tg_gui_emoji_close(state);
    else if (state.mentions.open)
        state.mentions.open = false;
    else if (tg_gui_is_recalling(state))
        tg_gui_composer_set(state, tg_gui_typed(state));
    else
        leave_composer(window);
    window.state.unpainted.all = true;
}

void press_return(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    // A panel worked by keyboard takes Return as its choice. Another one is closed by a plain
    // Return, which then goes on to send; with Shift it stays and the line breaks.
    if (state.emoji.open && state.emoji.by_keyboard) {
        tg_gui_emoji_pick(state, window.backend);
        window.state.unpainted.all = true;
        return;
    }
    const bool breaks_line = event.has(IEQUALIFIER_SHIFT);
    if (state.emoji.open && !breaks_line) {
        tg_gui_emoji_close(state);
        window.state.unpainted.all = true;
    }
    if (state.mentions.open) {
        tg_gui_window_mention_complete(window);
    } else if (breaks_line) {
        edit(window, [](tg_gui_state& changed) { return type(changed, '\n'); });
    } else {
        // A message may end in an emoticon with no blank behind it; from the text's end it is
        // still converted before sending.
        state.composer.caret = static_cast<std::int32_t>(state.composer.text.size());
        tg_gui_composer_emoticon(state);
        tg_gui_window_send_input(window, event.has(IEQUALIFIER_ALT));
    }
}

}  // namespace

void tg_gui_window_composer_key(tg_gui_chat_window& window, const tg_gui_event& event)
{
    // Only the very next key puts an emoticon back.
    if (event.code != vanilla_backspace)
        window.state.composer.emoticon_position = tg_gui_none;
    // The order matters for Delete: its code, 127, is also in the range of letters at the end, so
    // it must be caught before.
    if (event.code == vanilla_escape)
        press_escape(window);
    else if (event.is_return())
        press_return(window, event);
    else if (event.code == vanilla_tab)
        tg_gui_window_mention_complete(window);
    else if (event.code == vanilla_backspace)
        edit(window, [](tg_gui_state& state) {
            // Erasing is tried only when there is no emoticon to put back.
            return tg_gui_composer_emoticon_undo(state) || tg_gui_composer_erase(state.composer, tg_gui_side::before);
        });
    else if (event.code == vanilla_delete)
        edit(window, [](tg_gui_state& state) { return tg_gui_composer_erase(state.composer, tg_gui_side::behind); });
    else if (event.code >= ' ' && event.code <= 0xFF)
        edit(window, [&event](tg_gui_state& state) { return type(state, static_cast<char>(event.code)); });
}

void tg_gui_window_composer_raw_key(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_state& state = window.state;
    const bool is_up = event.code == raw_up;
    const bool is_vertical = is_up || event.code == raw_down;
    const bool is_left = event.code == raw_left;
    // Other raw keys leave here, before the emoticon's place is forgotten.
    if (!is_vertical && !is_left && event.code != raw_right)
        return;
    state.composer.emoticon_position = tg_gui_none;
    if (is_vertical && state.mentions.open) {
        if (tg_gui_mention_move(state, is_up ? -1 : 1, true))
            tg_gui_window_paint_caret(state, window.backend);
    } else if (state.emoji.open) {
        // Columns first, then rows: Up is (0, -1), Right is (1, 0).
        tg_gui_emoji_move(state, window.backend, is_vertical ? 0 : is_left ? -1 : 1, is_vertical ? is_up ? -1 : 1 : 0);
        window.state.unpainted.all = true;
    } else {
        const tg_gui_side side = is_up || is_left ? tg_gui_side::before : tg_gui_side::behind;
        const bool selects = event.has(IEQUALIFIER_SHIFT);
        // A vertical step may recall a sent message in place of the text, so it needs the same
        // repaint as typing.
        edit(window, [&](tg_gui_state& changed) {
            return is_vertical ? move_by_line(window, side, selects)
                               : tg_gui_composer_move(changed.composer, side, selects);
        });
    }
}
