// Help for whoever writes: emoji from a grid or typed as emoticons, and people to mention.
#pragma once

#include "tg_gui_composer.hpp"

// --- the emoji picker ---

void tg_gui_emoji_open(tg_gui_state& state);
void tg_gui_emoji_close(tg_gui_state& state);
// Where the window has no room for all rows.
void tg_gui_emoji_scroll(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t rows);
// By cells and by rows. The first step only shows where the keyboard is.
void tg_gui_emoji_move(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t across, std::int32_t down);
// Puts the selected one into the text, and remembers it as the latest.
bool tg_gui_emoji_pick(tg_gui_state& state, tg_gui_draw_ops& ops);
void tg_gui_emoji_recent_load(tg_gui_state& state);

// At the caret. False when there is no room.
bool tg_gui_composer_insert_emoji(tg_gui_state& state, std::uint32_t sheet_index);

// --- emoticons ---

// ":-)" before the caret becomes an emoji, as a word of its own.
bool tg_gui_composer_emoticon(tg_gui_state& state);
// And back again, once.
bool tg_gui_composer_emoticon_undo(tg_gui_state& state);

// --- mentions ---

struct tg_gui_mention_word {
    std::size_t start = 0;  // of its "@"
    std::string_view name;  // as far as it is typed
};
// Nothing when the caret stands behind no such word.
std::optional<tg_gui_mention_word> tg_gui_mention_token(std::string_view text, std::size_t caret);
bool tg_gui_mention_move(tg_gui_state& state, std::int32_t step, bool wrap);
// The name under a point; `tg_gui_none` for none.
std::int32_t tg_gui_mention_click(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);

// A text for the system's requesters, which draw no emoji; "..." stands for further lines.
tg_plain_text<4096> tg_gui_requester_text(std::string_view text, std::int32_t most_lines);
