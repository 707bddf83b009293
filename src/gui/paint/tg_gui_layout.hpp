// How the transcript's rows lie: which belong together, how their text breaks into lines, and how high
// each is. What was measured stays with the row until something changes.
#pragma once

#include <vector>

#include "tg_gui_primitives.hpp"

// --- lines ---

struct tg_gui_line {
    std::uint32_t start = 0;
    std::uint32_t length = 0;
};
using tg_gui_lines = std::vector<tg_gui_line>;
// Between words where it can, and never inside of an emoji. An empty text is one line.
tg_gui_lines tg_gui_wrap(tg_gui_draw_ops& ops, std::string_view text, std::int32_t width);

// --- neighbours ---

// Whether a line with the day stands above the row.
bool tg_gui_message_day_break(const tg_gui_state& state, std::size_t index);

struct tg_gui_grouping {
    bool same_sender = false;   // as the row before, whose name stands for both
    bool joined_above = false;  // in an album
    bool joined_below = false;
};
tg_gui_grouping tg_gui_message_grouped(const tg_gui_state& state, std::size_t index);

// --- one message ---

// How wide the transcript is and how it is drawn.
struct tg_gui_column {
    std::int32_t x = 0;
    std::int32_t width = 0;
    std::int32_t line_height = 0;
    bool inline_photos = false;
};

// From top to bottom; what isn't there is 0 high.
struct tg_gui_bubble {
    std::int32_t padding = 0;  // left and right of all that is in it
    std::int32_t x = 0;
    std::int32_t width = 0;
    std::int32_t name_height = 0;  // above the bubble
    std::int32_t top = 0;
    std::int32_t reply_height = 0;
    std::int32_t box_width = 0;  // of the picture, or of the words that stand for it
    std::int32_t box_height = 0;
    std::int32_t box_gap = 0;
    tg_gui_lines text;
    std::int32_t below_text = 0;
    std::int32_t footer_extra = 0;
    std::int32_t footer_height = 0;
    std::int32_t footer_width = 0;
    bool has_footer = false;
    std::int32_t reactions_height = 0;

    std::int32_t text_top(std::int32_t line_height, std::size_t line = 0) const
    {
        return name_height + top + reply_height + box_height + box_gap + static_cast<std::int32_t>(line) * line_height;
    }
    // Of its colour, which the reactions stand below.
    std::int32_t fill_bottom(std::int32_t line_height) const
    {
        return text_top(line_height, text.size()) + below_text + (has_footer ? footer_extra + footer_height : 0);
    }
};
void tg_gui_bubble_geometry(tg_gui_draw_ops& ops, const tg_gui_message_row& row, const tg_gui_column& column,
                            const tg_gui_grouping& grouping, tg_gui_bubble& bubble);

// A sticker that is shown as a picture.
bool tg_gui_message_is_sticker_still(const tg_gui_message_row& row);
// The words for a picture that isn't drawn.
std::string_view tg_gui_picture_label(const tg_gui_message_row& row);
// Of the check marks that say how far an own message got; 0 for none.
std::int32_t tg_gui_check_size(const tg_gui_message_row& row, std::int32_t line_height);
std::int32_t tg_gui_views_mark_width(tg_gui_draw_ops& ops, const tg_gui_message_row& row);

struct tg_gui_reactions_size {
    std::int32_t width = 0;
    std::int32_t height = 0;
};
tg_gui_reactions_size tg_gui_reactions_layout(tg_gui_draw_ops& ops, const tg_message_reactions& reactions,
                                              std::int32_t width, std::int32_t line_height);
// Only the pills that lie between the two edges.
void tg_gui_paint_reactions(tg_gui_draw_ops& ops, const tg_message_reactions& reactions, const tg_gui_rect& area,
                            std::int32_t line_height, std::int32_t clip_top, std::int32_t clip_bottom);

// --- all of them ---

std::int32_t tg_gui_service_line_height(tg_gui_draw_ops& ops);
// What stands above the message's bubble: the day and the sender.
std::int32_t tg_gui_message_head_height(const tg_gui_state& state, tg_gui_draw_ops& ops, std::size_t index);
// Stands for all that the heights depend on besides the rows: measured once for a paint.
std::uint32_t tg_gui_measure_key(tg_gui_draw_ops& ops, const tg_gui_column& column);
// With the day above it.
std::int32_t tg_gui_message_height_kept(tg_gui_state& state, tg_gui_draw_ops& ops, std::size_t index,
                                        const tg_gui_column& column, std::uint32_t measure_key);
