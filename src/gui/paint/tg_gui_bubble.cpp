/*
 * Paints one message as a bubble, and the centred lines that stand between messages. The painter
 * works out the whole geometry in its constructor, and paint() then goes over it: the ground comes
 * before the quote, picture, text and footer that stand on it, and the reactions follow below. The
 * parts compare themselves with the clip, so a bubble may lie partly out of sight. Style and link
 * state run through the text from its beginning, so lines must be painted in ascending order and a
 * painter serves for one pass.
 */
#include "tg_gui_bubble.hpp"

#include <algorithm>

#include "tg_gui_links.hpp"

namespace {

// Looks like a link, but is switched by itself: a link may stand inside of it.
constexpr std::uint32_t underline = 0x80;

// Gives one bit to toggle: paint_runs applies it with an exclusive or, so the first marker of a
// kind switches its style on and the next one switches it off. Ordinary letters give 0 and change
// nothing, which lets the catching-up loop pass them through here as well.
std::uint32_t style_of(char marker)
{
    switch (marker) {
        case tg_marker_bold:
            return tg_style_bold;
        case tg_marker_italic:
            return tg_style_italic;
        case tg_marker_code:
            return tg_style_code;
        case tg_marker_strike:
            return tg_style_strike;
        case tg_marker_spoiler:
            return tg_style_spoiler;
        case tg_marker_note:
            return tg_style_note;
        case tg_marker_link:
            return tg_style_link;
        case tg_marker_underline:
            return underline;
        default:
            return 0;
    }
}

// Chosen once per message, by whose it is. The meta pen serves the quote, the footer and the label
// that replaces a picture.
struct pens {
    std::int32_t ground;
    std::int32_t text;
    std::int32_t meta;
    std::int32_t link;
};

// Keeps references to most of what it is given, so it must not outlive the call that made it.
class bubble_painter {
public:
    bubble_painter(tg_gui_draw_ops& ops, const tg_gui_message_row& row, const tg_gui_column& column,
                   const tg_gui_grouping& grouping, std::int32_t y, const tg_gui_clip& clip)
        : ops_(ops), row_(row), column_(column), grouping_(grouping), y_(y), clip_(clip)
    {
        // Has to come first: the sticker test below reads the box height from the shape.
        tg_gui_bubble_geometry(ops, row, column, grouping, shape_);
        const bool is_own = row.own;
        pens_ = {is_own ? tg_pen_accent : tg_pen_panel, is_own ? tg_pen_on_accent : tg_pen_text,
                 is_own ? tg_pen_on_accent : tg_pen_dim, is_own ? tg_pen_read : tg_pen_heading};
        // A sticker stands on the page itself.
        if (column.inline_photos && shape_.box_height > 0 && tg_gui_message_is_sticker_still(row))
            pens_.ground = tg_pen_page, pens_.meta = tg_pen_dim;
    }

    tg_gui_painted_bubble paint(const tg_gui_text_range& selection);

private:
    std::int32_t line_height() const { return column_.line_height; }
    std::int32_t inner_x() const { return shape_.x + shape_.padding; }
    std::int32_t inner_width() const { return shape_.width - 2 * shape_.padding; }
    // The reactions hang below this edge, so the ground and they have to be placed by the same
    // value.
    std::int32_t fill_bottom() const { return y_ + shape_.fill_bottom(line_height()); }

    void paint_sender();
    void paint_ground();
    void paint_reply();
    tg_gui_rect paint_picture();
    void paint_line(const tg_gui_line& line, std::int32_t top, const tg_gui_text_range& selection);
    void paint_runs(const tg_gui_line& line, std::int32_t baseline);
    void find_link(std::size_t place);
    std::uint32_t style_at(std::size_t place) const;
    void paint_footer();
    std::int32_t paint_views_mark(std::int32_t x, std::int32_t baseline);

    tg_gui_draw_ops& ops_;
    const tg_gui_message_row& row_;
    const tg_gui_column& column_;
    const tg_gui_grouping& grouping_;
    std::int32_t y_;
    const tg_gui_clip& clip_;
    tg_gui_bubble shape_;
    pens pens_{};

    // These run on from line to line.
    std::uint32_t style_ = 0;
    // The first place whose marker is not yet counted in style_.
    std::size_t styled_to_ = 0;
    // Read as the link that holds the place last looked at, or else as the next one behind it.
    tg_gui_text_range link_;
};

void bubble_painter::paint_sender()
{
    if (shape_.name_height == 0 || !clip_.shows(y_, line_height()))
        return;
    // A colour out of range falls back to 0, so the sum below stays within the pens for senders.
    const std::int32_t colour = row_.sender_colour >= 0 && row_.sender_colour < tg_gui_colours ? row_.sender_colour : 0;
    // The name stands above the ground and may be as wide as the column, not just as the bubble.
    tg_gui_draw_clipped(ops_, tg_pen_first_sender + colour, shape_.x + 2,
                        tg_gui_centred_baseline(ops_, y_, line_height()), row_.sender, column_.width - 2);
}

// Fills the bubble from top to bottom in rectangles, narrower where a corner is round. Unlike the
// text, the ground is cut to the clip.
void bubble_painter::paint_ground()
{
    const std::int32_t top = y_ + shape_.name_height;
    const std::int32_t bottom = fill_bottom();
    const std::int32_t from = std::max(top, clip_.top);
    const std::int32_t to = std::min(bottom, clip_.bottom);
    // A corner is round where the true edge is in view. If the clip cuts the bubble, the cut stays
    // straight, as does an edge that joins a neighbour.
    const bool round_top = from == top && !grouping_.joined_above;
    const bool round_bottom = to == bottom && !grouping_.joined_below;
    const std::int32_t disc = ops_.sized(10);
    // A piece smaller than the disc in either direction stays square, since its corners would run
    // into each other.
    const bool has_room = std::min(shape_.width, to - from) >= disc;
    const auto inset_of = [&](std::int32_t y) {
        // The distance to the nearer round edge. A straight edge counts as a whole disc away,
        // which gives no inset. With a disc of 10, rows 0 to 4 from a round edge are inset and row
        // 5 is full width.
        const std::int32_t row = std::min(round_top ? y - from : disc, round_bottom ? to - 1 - y : disc);
        return has_room && row < disc / 2 ? tg_gui_round_inset(disc, row) : 0;
    };
    // Rows that begin in the same column are one rectangle.
    for (std::int32_t y = from; y < to;) {
        const std::int32_t first = y;
        const std::int32_t inset = inset_of(first);
        // Moves on by at least one row, because the first row has the inset that it is compared
        // with. So the outer loop ends.
        while (y < to && inset_of(y) == inset)
            ++y;
        ops_.fill_rect(pens_.ground, {shape_.x + inset, first, shape_.width - 2 * inset, y - first});
    }
}

void bubble_painter::paint_reply()
{
    const std::int32_t top = y_ + shape_.name_height + shape_.top;
    if (shape_.reply_height == 0 || !clip_.shows(top, line_height()))
        return;
    tg_display_text<100> line("> ");
    line.append(row_.reply_quote);
    tg_gui_draw_clipped(ops_, pens_.meta, inner_x(), tg_gui_centred_baseline(ops_, top, line_height()), line,
                        inner_width());
}

// Gives the box even when the picture could not be drawn, so the caller still learns its place.
// Without a box the result is empty.
tg_gui_rect bubble_painter::paint_picture()
{
    if (shape_.box_height == 0)
        return {};
    const std::int32_t top = y_ + shape_.name_height + shape_.top + shape_.reply_height;
    // Half of the gap goes above the box and the rest stays below it.
    const tg_gui_rect box{inner_x(), top + shape_.box_gap / 2, shape_.box_width, shape_.box_height};
    const tg_gui_rect clip{column_.x, clip_.top, column_.width, clip_.bottom - clip_.top};
    // Relies on the geometry: a box with a height means that the row has a picture.
    const tg_message_picture& picture = *row_.extras.picture;
    // The order matters: photo_image is asked for a picture just when its box overlaps the clip.
    // If it gives false, the label below takes the picture's place.
    const bool is_drawn = column_.inline_photos && box.bottom() > clip.y && box.y < clip.bottom() &&
                          ops_.photo_image(picture.id, picture.width, picture.height, box, clip);
    if (!is_drawn && clip_.shows(box.y, line_height()))
        tg_gui_draw_clipped(ops_, pens_.meta, box.x, tg_gui_centred_baseline(ops_, box.y, line_height()),
                            tg_gui_picture_label(row_), inner_width());
    return box;
}

// Searches again once the known link is passed. This holds for places that ascend; going back
// would keep a link that lies further on.
void bubble_painter::find_link(std::size_t place)
{
    if (place >= link_.end)
        link_ = tg_gui_link_span(row_.text, place);
}

std::uint32_t bubble_painter::style_at(std::size_t place) const
{
    // The underline bit is known in this file alone, so it is taken out here and turned into the
    // link style before it reaches set_style.
    std::uint32_t style = style_ & ~underline;
    if (place >= link_.begin || (style_ & underline) != 0)
        style |= tg_style_link;
    return row_.spoilers_revealed ? style & ~std::uint32_t{tg_style_spoiler} : style;
}

// Up to the next marker and the next end of a link, so that each run looks the same throughout.
void bubble_painter::paint_runs(const tg_gui_line& line, std::int32_t baseline)
{
    const std::string_view text = row_.text;
    const std::size_t end = line.start + line.length;
    std::int32_t x = inner_x();
    // Lines that are out of sight switch styles too, and links run on from them.
    for (; styled_to_ < line.start; ++styled_to_) {
        // Catches up on what lies between the last painted line and this one. The link search goes
        // along, so a link that began in a hidden line is found from its beginning and not from
        // its middle.
        style_ ^= style_of(text[styled_to_]);
        find_link(styled_to_);
    }
    for (std::size_t place = line.start; place < end;) {
        if (tg_is_marker(text[place])) {
            // A marker is used up here: it is not drawn and takes no width.
            style_ ^= style_of(text[place++]);
            continue;
        }
        find_link(place);
        const bool is_link = place >= link_.begin;
        // With a line from 0 to 30 and a link from 10 to 20, the runs are 0 to 10, 10 to 20 and 20
        // to 30. A marker in between shortens a run further.
        std::size_t run_end = std::min(end, is_link ? link_.end : link_.begin);
        for (std::size_t next = place + 1; next < run_end; ++next)
            if (tg_is_marker(text[next]))
                run_end = next;
        // Set before the run is drawn and measured, so both happen in the same style.
        ops_.set_style(style_at(place));
        const std::string_view run = text.substr(place, run_end - place);
        // Anybody can begin a message with words that look like the line above it, but not in its colour.
        const bool is_own_text = line.start >= row_.body_offset;
        // The check for the message's own text comes first, so a link in the lines before
        // body_offset keeps the meta pen too.
        ops_.draw_text(!is_own_text ? pens_.meta : is_link ? pens_.link : pens_.text, x, baseline, run);
        x += ops_.text_width(run);
        place = run_end;
    }
    // The next line catches up from here. Without it, markers would be toggled twice.
    styled_to_ = end;
    ops_.set_style(tg_style_plain);
}

void bubble_painter::paint_line(const tg_gui_line& line, std::int32_t top, const tg_gui_text_range& selection)
{
    const std::string_view text = row_.text;
    // The part of the selection on this line. A selection from 5 to 40 on a line from 20 to 50
    // gives 20 to 40; without overlap, from is not below to and nothing is filled.
    const std::size_t from = std::max<std::size_t>(selection.begin, line.start);
    const std::size_t to = std::min<std::size_t>(selection.end, line.start + line.length);
    if (from < to) {
        // These pieces may contain markers, so they are measured by tg_gui_marked_width and not by
        // text_width.
        const std::int32_t before = tg_gui_marked_width(ops_, text.substr(line.start, from - line.start));
        ops_.fill_rect(tg_pen_selected, {inner_x() + before, top + 1,
                                         tg_gui_marked_width(ops_, text.substr(from, to - from)), line_height() - 2});
    }
    paint_runs(line, tg_gui_centred_baseline(ops_, top, line_height()));
}

// An eye. Gives how wide it is.
std::int32_t bubble_painter::paint_views_mark(std::int32_t x, std::int32_t baseline)
{
    struct run {
        std::int32_t row, column, length;
    };
    // Nine units wide and five high: the lids in the first and last row, the pupil in the middle
    // one. The last row ends one unit above the baseline.
    constexpr std::array eye{run{0, 2, 5}, run{1, 1, 1}, run{1, 7, 1}, run{2, 0, 1}, run{2, 3, 3},
                             run{2, 8, 1}, run{3, 1, 1}, run{3, 7, 1}, run{4, 2, 5}};
    // A width of 0 means there is no mark, and then the footer's next part does not move either.
    const std::int32_t width = tg_gui_views_mark_width(ops_, row_);
    const std::int32_t unit = ops_.sized(1);
    if (width > 0)
        for (const run& each : eye)
            ops_.fill_rect(pens_.meta,
                           {x + unit * each.column, baseline - 6 * unit + unit * each.row, unit * each.length, unit});
    return width;
}

void bubble_painter::paint_footer()
{
    // The index behind the last line gives the place where the text ends.
    const std::int32_t top = y_ + shape_.text_top(line_height(), shape_.text.size()) + shape_.footer_extra;
    if (!shape_.has_footer || !clip_.shows(top, shape_.footer_height))
        return;
    const std::int32_t baseline = tg_gui_navigation_baseline(ops_, top, shape_.footer_height);
    // Stands at the right, but begins at the left inner edge when the footer is wider than the
    // bubble's inside.
    std::int32_t x = std::max(inner_x(), inner_x() + inner_width() - shape_.footer_width);
    x += paint_views_mark(x, baseline);
    if (!row_.time_line.empty()) {
        // The time line alone gives way when there is too little room. With a footer of 120 in
        // 100, a time line of 60 gets 40, and the checks keep their place.
        const std::int32_t too_wide = std::max<std::int32_t>(shape_.footer_width - inner_width(), 0);
        const std::int32_t room = ops_.text_width(row_.time_line) - too_wide;
        tg_gui_draw_clipped(ops_, pens_.meta, x, baseline, row_.time_line, room);
        x += room + ops_.sized(4);
    }
    const std::int32_t size = tg_gui_check_size(row_, line_height());
    if (size == 0)
        return;
    const std::int32_t thickness = line_height() > 17 ? ops_.sized(2) : 1;
    const bool is_read = row_.delivery == tg_gui_delivery::read;
    const std::int32_t pen = is_read ? tg_pen_read : pens_.meta;
    tg_gui_draw_one_check(ops_, pen, x, baseline - size, size, thickness);
    // Read messages get a second check, half a check to the right and rounded up: 4 for a size of
    // 7.
    if (is_read)
        tg_gui_draw_one_check(ops_, pen, x + (size + 1) / 2, baseline - size, size, thickness);
}

tg_gui_painted_bubble bubble_painter::paint(const tg_gui_text_range& selection)
{
    paint_sender();
    paint_ground();
    paint_reply();
    const tg_gui_rect picture = paint_picture();
    // Hidden lines are skipped, and the next visible one catches up on their markers. The order
    // must stay ascending for that.
    for (std::size_t i = 0; i < shape_.text.size(); ++i) {
        const std::int32_t top = y_ + shape_.text_top(line_height(), i);
        if (clip_.shows(top, line_height()))
            paint_line(shape_.text[i], top, selection);
    }
    paint_footer();
    tg_gui_paint_reactions(ops_, row_.reactions, {inner_x(), fill_bottom() + 2, inner_width(), 0}, line_height(),
                           clip_.top, clip_.bottom);
    return {shape_.x, picture};
}

}  // namespace

tg_gui_painted_bubble tg_gui_paint_bubble(tg_gui_draw_ops& ops, const tg_gui_message_row& row,
                                          const tg_gui_column& column, const tg_gui_grouping& grouping, std::int32_t y,
                                          const tg_gui_clip& clip, const tg_gui_text_range& selection)
{
    return bubble_painter(ops, row, column, grouping, y, clip).paint(selection);
}

// Draws the text without its markers on a pill in the middle of the column, cut to one line.
void tg_gui_paint_system_line(tg_gui_draw_ops& ops, std::string_view text, const tg_gui_column& column, std::int32_t y,
                              const tg_gui_clip& clip)
{
    constexpr std::string_view dots = "...";
    const std::int32_t line_height = column.line_height;
    const std::int32_t inset = line_height / 2;
    const std::int32_t edge = ops.sized(2);
    // Leaves space for the round ends and a little of the page beside them. In a column too narrow
    // for that, nothing is painted.
    const std::int32_t room = column.width - 2 * inset - ops.sized(8);
    if (room <= 0 || !clip.shows(y + edge, line_height + edge))
        return;
    tg_display_text<4096> line;
    tg_gui_strip_markers(line, text);
    if (ops.text_width(line) > room) {
        // The dots get their width first, and the text is cut to the rest: with room for 100 and
        // dots of 9, it gets 91. If nothing is left, the dots stand alone.
        const std::int32_t rest = room - ops.text_width(dots);
        line = line.view().substr(0, rest > 0 ? tg_gui_fit(ops, line, rest) : 0);
        line.append(dots);
    }
    const std::int32_t width = ops.text_width(line);
    // In a column of 400, a text of 100 with insets of 8 makes a pill of 116 that begins 142 from
    // the left.
    const tg_gui_rect pill{column.x + (column.width - width - 2 * inset) / 2, y + edge, width + 2 * inset,
                           line_height + edge};
    // The page surrounds the pill, so it is named as the background before the pill is filled.
    ops.background_pen = tg_pen_page;
    ops.fill_pill(tg_pen_panel, pill);
    ops.draw_text(tg_pen_dim, pill.x + inset, tg_gui_centred_baseline(ops, pill.y, pill.height), line);
}
