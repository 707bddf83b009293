// The shapes and texts that the painter makes everything of.
#pragma once

#include <string_view>

#include "tg_gui_state.hpp"

std::int32_t tg_gui_font_height(tg_gui_draw_ops& ops);
// A line of text in the sidebar, the header and the settings: lower than one of a message.
std::int32_t tg_gui_navigation_line_height(tg_gui_draw_ops& ops);
// The lowest line of the window.
std::int32_t tg_gui_status_h(tg_gui_draw_ops& ops);

// Where to put text so that it stands in the middle of a band.
std::int32_t tg_gui_centred_baseline(tg_gui_draw_ops& ops, std::int32_t top, std::int32_t height);
std::int32_t tg_gui_navigation_baseline(tg_gui_draw_ops& ops, std::int32_t top, std::int32_t height);

// Without the markers in the text.
std::int32_t tg_gui_marked_width(tg_gui_draw_ops& ops, std::string_view text);
// How many bytes of the text are no wider than that; whole emoji, and possibly none.
std::size_t tg_gui_fit(tg_gui_draw_ops& ops, std::string_view text, std::int32_t width);
// Both leave out markers. What doesn't fit ends in "..".
void tg_gui_draw_clipped(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t x, std::int32_t baseline,
                         std::string_view text, std::int32_t width);
void tg_gui_draw_centered(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t width, std::int32_t baseline,
                          std::string_view text);

// One pixel wide, inside of the rectangle.
void tg_gui_draw_frame(tg_gui_draw_ops& ops, std::int32_t pen, const tg_gui_rect& area);
void tg_gui_draw_seg(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t x0, std::int32_t y0, std::int32_t x1,
                     std::int32_t y1, std::int32_t thickness);
// A triangle with its point down, in so many rows around a column.
void tg_gui_draw_arrow_down(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t centre_x, std::int32_t y,
                            std::int32_t rows);
void tg_gui_draw_one_check(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t x, std::int32_t y, std::int32_t size,
                           std::int32_t thickness);
std::int32_t tg_gui_pin_mark_width(std::int32_t size);
void tg_gui_draw_pin_mark(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t x, std::int32_t centre_y,
                          std::int32_t size);
// The chat's picture, or its initials on a disc.
void tg_gui_draw_avatar(tg_gui_draw_ops& ops, const tg_gui_options& options, const tg_gui_chat_row& chat,
                        const tg_gui_rect& area);
void tg_gui_draw_caret(tg_gui_draw_ops& ops, std::int32_t x, std::int32_t baseline);

// Gives where the track and the thumb are. The thumb fills the track when all is visible.
tg_gui_scrollbar tg_gui_paint_scrollbar(tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y, std::int32_t height,
                                        std::int32_t total, std::int32_t visible, std::int32_t first);
std::int32_t tg_gui_scrollbar_width(tg_gui_draw_ops& ops);
