// The chat list at the left: a search box, bands for folders and the archive, and the rows.
#pragma once

#include "tg_gui_primitives.hpp"

// --- where things are ---

std::int32_t tg_gui_sidebar_w(tg_gui_draw_ops& ops);
std::int32_t tg_gui_search_box_h(tg_gui_draw_ops& ops);
std::int32_t tg_gui_search_text_x(tg_gui_draw_ops& ops);
// The first byte that is in view of what was typed there: a long text is cut so that the caret can be seen.
std::size_t tg_gui_search_first_shown(const tg_gui_state& state, tg_gui_draw_ops& ops);
std::int32_t tg_gui_folder_band_h(const tg_gui_state& state, tg_gui_draw_ops& ops);
std::int32_t tg_gui_archive_band_h(const tg_gui_state& state, tg_gui_draw_ops& ops);
// Of the first chat row.
std::int32_t tg_gui_sidebar_list_top(const tg_gui_state& state, tg_gui_draw_ops& ops);
std::int32_t tg_gui_chat_row_h(tg_gui_draw_ops& ops);
// The row before which a dragged one would be dropped. Pinned rows stay among themselves.
std::int32_t tg_gui_chat_drop_target(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t y);

// --- painting ---

void tg_gui_paint_sidebar(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t width, std::int32_t height);
void tg_gui_paint_search_box(tg_gui_state& state, tg_gui_draw_ops& ops);

// A person or chat that a search found, by its place among the finds.
void tg_gui_chat_set_search_result(tg_gui_chat_row& row, std::string_view title, std::int32_t index);
