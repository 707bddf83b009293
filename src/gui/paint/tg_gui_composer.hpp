// The row where the user writes, with what opens above it: the reply bar, people to mention, emoji. While
// messages are picked, buttons for them stand in its place.
#pragma once

#include "tg_gui_layout.hpp"

// --- where things are ---

// Where the text begins, right of the attach button.
std::int32_t tg_gui_input_text_x(tg_gui_draw_ops& ops);
// The text's lines, as bytes of the whole text. Of a very long one only the end, or those around the caret.
tg_gui_lines tg_gui_input_wrap(const tg_gui_state& state, tg_gui_draw_ops& ops);
std::size_t tg_gui_input_caret_line(const tg_gui_state& state, const tg_gui_lines& lines);
// How many of them are shown: up to four.
std::int32_t tg_gui_input_rows(const tg_gui_state& state, tg_gui_draw_ops& ops);
// They stay where they are as long as the caret is there: most often they are the last ones.
std::size_t tg_gui_input_first_shown(const tg_gui_state& state, const tg_gui_lines& lines);
// Of the whole area, with the reply bar.
std::int32_t tg_gui_input_layout_height(const tg_gui_state& state, tg_gui_draw_ops& ops);
// The box with the text and its buttons, below the reply bar.
tg_gui_rect tg_gui_composer_box(const tg_gui_state& state, tg_gui_draw_ops& ops);
// Between the box and the status line.
std::int32_t tg_gui_composer_gap(tg_gui_draw_ops& ops);
// How wide the attach button is, at the box's left end, and the emoji button, before the Send button.
std::int32_t tg_gui_composer_icon_w(tg_gui_draw_ops& ops);
// From here on a press on the reply bar closes it.
std::int32_t tg_gui_reply_close_x(tg_gui_draw_ops& ops);
// The box ends with the Send button, which begins here. Large letters make it wider.
std::int32_t tg_gui_send_button_x(tg_gui_draw_ops& ops);
// How many messages are picked.
std::int32_t tg_gui_picked_count(const tg_gui_state& state);

// Whom to mention: a row for each, from the first that is in view.
struct tg_gui_mention_list {
    tg_gui_rect area;  // without its frame
    std::int32_t row_height = 0;
    std::int32_t visible = 0;
    std::int32_t top = 0;
};
// Nothing when it isn't open.
std::optional<tg_gui_mention_list> tg_gui_mention_layout(const tg_gui_state& state, tg_gui_draw_ops& ops);

// The emoji: a row of those that were used last, and the sheet.
struct tg_gui_emoji_grid {
    tg_gui_rect area;
    std::int32_t edge = 0;  // around the cells
    std::int32_t cell = 0;
    std::int32_t columns = 0;
    std::int32_t top = 0;     // the first row in view,
    std::int32_t rows = 0;    // and how many are
    std::int32_t recent = 0;  // cells of the first row, 0 without one
    std::int32_t cells = 0;

    std::int32_t row_of(std::int32_t index) const;
    bool shows(std::int32_t index) const { return row_of(index) >= top && row_of(index) < top + rows; }
    // Of a cell that is shown.
    tg_gui_rect place_of(std::int32_t index) const;
};
tg_gui_emoji_grid tg_gui_emoji_geometry(const tg_gui_state& state, tg_gui_draw_ops& ops);
// The sheet's emoji in a cell.
std::uint32_t tg_gui_emoji_in_cell(const tg_gui_state& state, const tg_gui_emoji_grid& grid, std::int32_t index);

void tg_gui_paint_input_row(tg_gui_state& state, tg_gui_draw_ops& ops);
