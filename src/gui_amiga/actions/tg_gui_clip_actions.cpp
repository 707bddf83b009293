/*
 * Moves text between the clipboard and the composer, the search box or the messages, depending on
 * what has the keys and what is selected. Cutting writes to the clipboard first and removes the
 * text after that, so a failed write loses nothing. A change of the composer's text is followed by
 * tg_gui_window_mention_refresh, and one of the search text by tg_gui_window_follow_search_text,
 * or the lists that hang on them would show what fits the old text.
 */
#include "tg_gui_clip_actions.hpp"

#include <algorithm>

#include "tg_gui_clipboard.hpp"
#include "tg_gui_composer_actions.hpp"
#include "tg_gui_editing.hpp"
#include "tg_gui_markdown.hpp"
#include "tg_gui_message_search.hpp"
#include "tg_gui_selection.hpp"

namespace {

constexpr tg_wording cut{241, "Cut to clipboard"};
constexpr tg_wording nothing_to_cut{243, "Nothing to cut"};

// The message that was clicked last; null when there is none.
const tg_gui_message_row* marked_message(const tg_gui_state& state)
{
    return state.messages.at(state.messages.selected);
}

// The first source that applies wins: the part selected in the composer, then the message that the
// selection is in, then the one clicked last. A composer that has the keys but no selection falls
// through to the messages.
std::string text_to_copy(const tg_gui_state& state)
{
    if (state.keys == tg_gui_keys::composer && state.composer.selecting)
        return std::string(tg_gui_composer_selected(state.composer));
    const std::span rows = state.messages.rows();
    const auto selected =
        std::ranges::find_if(rows, [&state](const tg_gui_message_row& row) { return state.selection.is_in(row); });
    if (selected != rows.end())
        return tg_gui_copied_text(state, *selected);
    // The message may have gone since.
    if (state.selection.active)
        return std::string(tg_gui_selection_get(state));
    const tg_gui_message_row* const message = marked_message(state);
    return message != nullptr ? tg_gui_copied_text(state, *message) : "";
}

// A loss is said before anything else: 200 characters taken of 500 give "Pasted 200 of 500", even
// if the text has also become several messages.
void say_pasted(tg_gui_chat_window& window, std::size_t pasted, std::size_t wanted)
{
    // Counted over the whole composer, not just what was pasted, since ENTER sends all of it.
    const std::size_t messages = tg_gui_message_parts(window.state.composer.text, tg_gui_longest_message);
    if (pasted < wanted)
        window.say_with({409, "Pasted %lu of %lu characters (composer full)"}, pasted, wanted);
    else if (messages > 1)
        window.say_with({410, "Pasted - ENTER sends %lu messages"}, messages);
    else
        window.say(364, "Pasted");
}

// --- the search box, of which all is cut ---

void cut_search(tg_gui_chat_window& window)
{
    tg_gui_search& search = window.state.search;
    if (!tg_gui_clip_write_text(search.text)) {
        window.say(nothing_to_cut);
        return;
    }
    // The caret has to go back with the text, or it would stand behind its end.
    search.text.clear();
    search.caret = 0;
    tg_gui_window_follow_search_text(window);
    window.say(cut);
}

void paste_into_search(tg_gui_chat_window& window, std::string_view clip)
{
    tg_gui_search& search = window.state.search;
    // With room for 10 more, a clip of 25 is shortened before the first letter is typed, and the
    // rest is dropped without a message.
    const std::size_t room = search.text.capacity() - search.text.size();
    for (const char letter : clip.substr(0, tg_cut_display::length(clip, room)))
        tg_gui_search_type(search, letter == '\n' ? ' ' : letter);
    // Once for the whole clip, and not after each letter.
    tg_gui_window_follow_search_text(window);
}

}  // namespace

void tg_gui_window_copy_text(tg_gui_chat_window& window)
{
    const tg_gui_state& state = window.state;
    if (tg_gui_clip_write_text(text_to_copy(state)))
        window.say(238, "Copied to clipboard");
    else if (marked_message(state) == nullptr)
        window.say(239, "Right-click a message first");
    else
        window.say(240, "Nothing to copy");
}

void tg_gui_window_cut_text(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    tg_gui_composer& composer = state.composer;
    // Every program reads the clipboard, and so nobody's password goes there.
    const bool is_secret = state.login.masked && !window.shows_chats();
    // Comes before both ways to cut, as each of them writes to the clipboard. A mask that is still
    // set while the chats are shown doesn't count.
    if (is_secret) {
        window.say(nothing_to_cut);
        return;
    }
    if (state.keys == tg_gui_keys::search_box) {
        cut_search(window);
        return;
    }
    const bool cuts_part = state.keys == tg_gui_keys::composer && composer.selecting;
    // This may be a view into the composer, so it has to be written out before anything there is
    // deleted.
    const std::string_view text = cuts_part ? tg_gui_composer_selected(composer) : composer.text.view();
    if (!tg_gui_clip_write_text(text)) {
        window.say(cuts_part && !text.empty() ? tg_wording{242, "Copy failed"} : nothing_to_cut);
        return;
    }
    if (cuts_part)
        tg_gui_window_input_delete_sel(composer);
    else
        tg_gui_composer_set(state, {});
    tg_gui_window_mention_refresh(window);
    window.say(cut);
}

void tg_gui_window_paste_text(tg_gui_chat_window& window)
{
    static tg_typed_text clip;
    tg_gui_state& state = window.state;
    window.state.unpainted.all = true;
    // Kept beside the clip itself, since say_pasted compares what the composer took with this
    // count.
    const std::size_t copied = tg_gui_clip_read_text(clip);
    if (clip.empty()) {
        window.say(244, "Clipboard is empty");
        return;
    }
    // Asked before the check for an open chat, because a search needs none.
    if (state.keys == tg_gui_keys::search_box && window.shows_chats()) {
        paste_into_search(window, clip);
        return;
    }
    if (!window.session.is_open || !window.shows_chats()) {
        window.say(141, "Open a chat first");
        return;
    }
    if (state.keys != tg_gui_keys::composer) {
        // tg_gui_window_write moves the caret to the text's end. With the caret at 5 in a text of
        // 20 it would be at 20 then, and the clip would land there instead of at 5. A closed
        // composer doesn't get the keys, and tg_gui_window_write has said why by then.
        const std::int32_t caret = state.composer.caret;
        tg_gui_window_write(window);
        if (state.keys != tg_gui_keys::composer)
            return;
        state.composer.caret = caret;
    }
    const std::size_t pasted = tg_gui_composer_insert(state.composer, clip);
    tg_gui_window_mention_refresh(window);
    say_pasted(window, pasted, copied);
}
