/*
 * Edits the composer's text and the search box's at a caret, and steps through lines that were
 * sent before. A stored caret may lie outside its text, so it is brought within it before it
 * serves as a place. A selection is the stretch between anchor and caret while the composer's
 * selecting flag is set. While an old line is shown, the history keeps its index and the user's
 * own text as a draft; once that line is edited, tg_gui_history_settle makes it the user's own.
 */
#include "tg_gui_editing.hpp"

#include <algorithm>
#include <string>
#include <utility>

#include "tg_gui_text.hpp"

namespace {

std::int32_t as_caret(std::size_t place)
{
    return static_cast<std::int32_t>(place);
}

// The place beyond the next character.
std::size_t step(std::string_view text, std::size_t place, tg_gui_side side)
{
    if (side == tg_gui_side::behind)
        return place < text.size() ? place + tg_gui_text_unit_len(text, place) : place;
    // An emoji takes two bytes, and a caret between them would let an edit split it. At place 0
    // neither case moves.
    const bool is_emoji = place > 1 && tg_is_emoji_code(text[place - 2], text[place - 1]);
    return place - (is_emoji ? 2 : std::min<std::size_t>(place, 1));
}

// A caret as a place in the text, wherever it was left.
std::size_t place_of(std::int32_t caret, std::string_view text)
{
    return static_cast<std::size_t>(std::clamp<std::int32_t>(caret, 0, as_caret(text.size())));
}

// Puts a piece into the place of another one, unless it doesn't fit.
template <std::size_t room>
bool replace(tg_display_text<room>& text, std::size_t at, std::size_t length, std::string_view piece)
{
    // This view, and perhaps the piece, points into the text itself, so the result is built aside
    // and assigned last. The stretch from at must lie within the text.
    const std::string_view before = text;
    if (before.size() - length + piece.size() > text.capacity())
        return false;
    tg_display_text<room> changed(before.substr(0, at));
    changed.append(piece);
    changed.append(before.substr(at + length));
    text = changed;
    return true;
}

struct selected_part {
    std::size_t start = 0;
    std::size_t length = 0;
};
selected_part part_of(const tg_gui_composer& composer)
{
    if (!composer.selecting)
        return {};
    // The caret may stand on either side of the anchor, and both may lie beyond the text. Anchor 9
    // and caret 2 in a text of 6 give start 2, length 4.
    const auto [from, to] = std::minmax(composer.selection_anchor, composer.caret);
    const auto size = as_caret(composer.text.size());
    const std::int32_t start = std::clamp<std::int32_t>(from, 0, size);
    return {static_cast<std::size_t>(start), static_cast<std::size_t>(std::clamp<std::int32_t>(to, 0, size) - start)};
}

}  // namespace

std::size_t tg_gui_composer_caret(const tg_gui_composer& composer)
{
    return place_of(composer.caret, composer.text);
}

bool tg_gui_composer_replace(tg_gui_composer& composer, std::size_t at, std::size_t length, std::string_view piece)
{
    return replace(composer.text, at, length, piece);
}

std::size_t tg_gui_composer_insert(tg_gui_composer& composer, std::string_view text)
{
    // Goes first, as it frees room and moves the caret. The inserted text mustn't be a view of the
    // composer's own, which changes here.
    tg_gui_window_input_delete_sel(composer);
    const std::size_t caret = tg_gui_composer_caret(composer);
    const std::size_t room = composer.text.capacity() - composer.text.size();
    const std::size_t length = tg_cut_display::length(text, room);
    tg_gui_composer_replace(composer, caret, 0, text.substr(0, length));
    composer.caret = as_caret(caret + length);
    return length;
}

bool tg_gui_composer_erase(tg_gui_composer& composer, tg_gui_side side)
{
    if (composer.selecting) {
        tg_gui_window_input_delete_sel(composer);
        return true;
    }
    const std::size_t caret = tg_gui_composer_caret(composer);
    // The braces make minmax return values; with two plain arguments it would return references,
    // one of them to a temporary. Whichever side is erased, the caret ends at the start of the
    // gap.
    const auto [start, end] = std::minmax({caret, step(composer.text, caret, side)});
    tg_gui_composer_replace(composer, start, end - start, {});
    composer.caret = as_caret(start);
    return end > start;
}

void tg_gui_composer_set(tg_gui_state& state, std::string_view text)
{
    tg_gui_composer& composer = state.composer;
    composer.text = text;
    composer.caret = as_caret(composer.text.size());
    composer.selecting = false;
    composer.emoticon_position = tg_gui_none;
    // Whatever waited in the draft is dropped here, so a caller that wants it back must take it
    // before.
    state.history.recalled = tg_gui_none;
    state.history.draft.clear();
}

void tg_gui_hold_other_message(tg_gui_state& state)
{
    if (state.composer.text.empty())
        return;
    state.unseen.note(tg_gui_unseen::change::text);
    state.unseen.hold_text();
}

std::string_view tg_gui_composer_selected(const tg_gui_composer& composer)
{
    const selected_part part = part_of(composer);
    return composer.text.view().substr(part.start, part.length);
}

void tg_gui_composer_select_to(tg_gui_composer& composer, std::size_t place)
{
    // The anchor is set only when a selection begins, and from the caret before it moves. Coming
    // back to the anchor ends the selection.
    if (!composer.selecting)
        composer.selection_anchor = as_caret(tg_gui_composer_caret(composer));
    composer.caret = as_caret(place);
    composer.selecting = composer.caret != composer.selection_anchor;
}

void tg_gui_window_input_delete_sel(tg_gui_composer& composer)
{
    // Must be read before the flag is cleared below, as without the flag the part is empty.
    const selected_part part = part_of(composer);
    if (!std::exchange(composer.selecting, false) || part.length == 0)
        return;
    tg_gui_composer_replace(composer, part.start, part.length, {});
    composer.caret = as_caret(part.start);
}

bool tg_gui_composer_move(tg_gui_composer& composer, tg_gui_side side, bool selects)
{
    const std::size_t caret = tg_gui_composer_caret(composer);
    const std::size_t target = step(composer.text, caret, side);
    const bool was_selecting = composer.selecting;
    if (selects) {
        tg_gui_composer_select_to(composer, target);
    } else {
        composer.selecting = false;
        composer.caret = as_caret(target);
    }
    // At the text's end the caret can't go on, but dropping a selection there still counts as a
    // change.
    return target != caret || was_selecting != composer.selecting;
}

bool tg_gui_is_recalling(const tg_gui_state& state)
{
    // An edit makes the texts differ while the index stays set. That state, an old line now
    // changed, is what tg_gui_history_settle looks for.
    const tg_gui_history& history = state.history;
    return history.recalled != tg_gui_none &&
           history.lines[static_cast<std::size_t>(history.recalled)] == state.composer.text.view();
}

std::string_view tg_gui_typed(const tg_gui_state& state)
{
    return tg_gui_is_recalling(state) ? state.history.draft.view() : state.composer.text.view();
}

void tg_gui_history_settle(tg_gui_state& state)
{
    tg_gui_history& history = state.history;
    if (history.recalled == tg_gui_none || tg_gui_is_recalling(state))
        return;
    // The composer's text stays as it is. Only the index goes, so tg_gui_history_add has no shown
    // line to follow when it moves the others.
    history.recalled = tg_gui_none;
    tg_gui_history_add(history, history.draft);
    history.draft.clear();
}

void tg_gui_composer_sent(tg_gui_state& state)
{
    const tg_gui_history& history = state.history;
    // Copied out first, because tg_gui_composer_set clears the draft.
    const std::string waiting(history.recalled != tg_gui_none ? history.draft.view() : std::string_view());
    tg_gui_composer_set(state, waiting);
}

void tg_gui_history_add(tg_gui_history& history, std::string_view text)
{
    const auto count = static_cast<std::size_t>(history.count);
    if (text.empty() || (count > 0 && history.lines[count - 1] == text))
        return;
    // The oldest line drops out and the others move down by one. The text mustn't be a view of one
    // of these lines, as they move before it is read.
    if (count == history.lines.size()) {
        std::move(history.lines.begin() + 1, history.lines.end(), history.lines.begin());
        history.lines.back() = text;
        // The line that is shown has moved, too.
        if (history.recalled != tg_gui_none)
            history.recalled = std::max<std::int32_t>(history.recalled - 1, 0);
        return;
    }
    history.lines[count] = text;
    ++history.count;
}

bool tg_gui_history_recall(tg_gui_state& state, tg_gui_side side)
{
    tg_gui_history& history = state.history;
    tg_gui_composer& composer = state.composer;
    const bool was_selecting = std::exchange(composer.selecting, false);
    // Before anything else is read from the history: this may add a line, and it decides whether
    // the text counts as the user's own.
    tg_gui_history_settle(state);
    const bool is_own = history.recalled == tg_gui_none;
    if (history.count == 0 || (is_own && side == tg_gui_side::behind))
        return was_selecting;
    if (is_own)
        history.draft = composer.text;
    std::int32_t line = is_own ? history.count : history.recalled;
    line = std::max<std::int32_t>(side == tg_gui_side::before ? line - 1 : line + 1, 0);
    const bool is_draft = line >= history.count;
    history.recalled = is_draft ? tg_gui_none : line;
    composer.text = is_draft ? history.draft.view() : std::string_view(history.lines[static_cast<std::size_t>(line)]);
    composer.caret = as_caret(composer.text.size());
    return true;
}

bool tg_gui_search_type(tg_gui_search& search, char letter)
{
    const std::size_t caret = place_of(search.caret, search.text);
    // When the text is full, neither it nor the caret changes.
    if (!replace(search.text, caret, 0, {&letter, 1}))
        return false;
    search.caret = as_caret(caret + 1);
    return true;
}

bool tg_gui_search_erase(tg_gui_search& search, tg_gui_side side)
{
    const std::size_t caret = place_of(search.caret, search.text);
    const auto [start, end] = std::minmax({caret, step(search.text, caret, side)});
    search.caret = as_caret(start);
    return end > start && replace(search.text, start, end - start, {});
}

bool tg_gui_search_move(tg_gui_search& search, tg_gui_side side)
{
    const std::size_t caret = place_of(search.caret, search.text);
    const std::size_t target = step(search.text, caret, side);
    search.caret = as_caret(target);
    // Compared with the caret as brought into the text, so correcting a stray one alone isn't
    // reported as a move.
    return target != caret;
}
