// The open chat: the header, what is pinned, the messages with their scroll bar and buttons, and the
// composer. Where all of it came to lie is noted in the state, for whoever asks what was clicked.
#pragma once

#include "tg_gui_layout.hpp"
#include "tg_gui_text.hpp"

// `height` ends above the status line.
void tg_gui_paint_main(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t sidebar, std::int32_t height);

void tg_gui_paint_header(const tg_gui_state& state, tg_gui_draw_ops& ops, const tg_gui_rect& area);
std::int32_t tg_gui_header_height(tg_gui_draw_ops& ops);
// The bubbles' column, right of a sidebar of this width.
tg_gui_column tg_gui_transcript_column(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t sidebar);
// What is selected of a message's text, in whole characters; nothing without a selection.
tg_gui_text_range tg_gui_selected_range(const tg_gui_text_selection& selection);
