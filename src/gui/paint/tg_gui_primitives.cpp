/*
 * Measures and draws the small shapes and texts that the painters are made of, with the back end's
 * operations alone. Nothing is kept between calls: sizes are asked of the back end again whenever
 * they are needed. Text goes through a chain: centring picks a place and hands over to clipping,
 * which drops markers, measures, and has the fitting search cut what is too long. The two baseline
 * functions differ in what they centre, the cell of a message line or the bare font height. Marks,
 * frames, caret and scrollbar are all filled rectangles.
 */
#include "tg_gui_primitives.hpp"

#include <algorithm>
#include <cstdlib>

#include "tg_gui_text.hpp"

namespace {

// Lines stand this far apart.
std::int32_t line_gap(tg_gui_draw_ops& ops)
{
    return ops.sized(2);
}

std::int32_t cell_height(tg_gui_draw_ops& ops)
{
    // At least 1, so the caret keeps some height however small the line is.
    return std::max<std::int32_t>(ops.line_height() - line_gap(ops), 1);
}

// Of the pin mark beside a line of text.
std::int32_t pin_height(std::int32_t size)
{
    // A size of 16 gives 12. The floor of 9 leaves the mark room for two strokes of 1, a needle of
    // 4 and a body of 3.
    return std::max<std::int32_t>((size + 8) / 2, 9);
}

std::int32_t ascent_of(tg_gui_draw_ops& ops)
{
    const std::int32_t cell = cell_height(ops);
    const std::int32_t ascent = ops.font_ascent(cell);
    // An ascent that is missing or larger than the line is replaced by the whole cell, which puts
    // the baseline at the cell's bottom.
    return ascent > 0 && ascent <= ops.line_height() ? ascent : cell;
}

}  // namespace

std::int32_t tg_gui_font_height(tg_gui_draw_ops& ops)
{
    constexpr std::int32_t unless_known = 8;
    const std::int32_t height = ops.font_height();
    // Callers add this up into row heights and divide by those, so it must not be zero.
    return height > 0 ? height : unless_known;
}

std::int32_t tg_gui_navigation_line_height(tg_gui_draw_ops& ops)
{
    return tg_gui_font_height(ops) + line_gap(ops);
}

std::int32_t tg_gui_status_h(tg_gui_draw_ops& ops)
{
    return ops.line_height() + ops.sized(6);
}

std::int32_t tg_gui_centred_baseline(tg_gui_draw_ops& ops, std::int32_t top, std::int32_t height)
{
    // With a line of 10, a gap of 2 and an ascent of 6, a band of 20 at the top gives (20 - 8) / 2
    // + 6 = 12. Without a line height there is nothing to centre, and the top comes back.
    return ops.line_height() > 0 ? top + (height - cell_height(ops)) / 2 + ascent_of(ops) : top;
}

std::int32_t tg_gui_navigation_baseline(tg_gui_draw_ops& ops, std::int32_t top, std::int32_t height)
{
    const std::int32_t font = tg_gui_font_height(ops);
    // For a font of 8, a gap of 2 and a line of 14, the line has 4 rows to spare, so 2 come off
    // the ascent: 9 becomes 7.
    std::int32_t ascent = ops.font_ascent(0);
    // A line may be higher than its font, and the ascent then counts from the line's top.
    if (ops.line_height() > font + line_gap(ops))
        ascent -= (ops.line_height() - font - line_gap(ops)) / 2;
    // An ascent that can't belong to this font counts as the full font height, so the text rests
    // on the bottom of the centred box.
    if (ascent <= 0 || ascent > font)
        ascent = font;
    return top + (height - font) / 2 + ascent;
}

std::int32_t tg_gui_marked_width(tg_gui_draw_ops& ops, std::string_view text)
{
    std::int32_t width = 0;
    while (!text.empty()) {
        // Each run between markers is measured by itself; the markers add no width.
        const auto length = static_cast<std::size_t>(std::ranges::find_if(text, tg_is_marker) - text.begin());
        if (length > 0)
            width += ops.text_width(text.substr(0, length));
        // Takes the run and the marker behind it. The last run may have no marker, and removing
        // more than is left would be undefined.
        text.remove_prefix(std::min(length + 1, text.size()));
    }
    return width;
}

std::size_t tg_gui_fit(tg_gui_draw_ops& ops, std::string_view text, std::int32_t width)
{
    // A long text isn't measured whole, since little of it fits.
    std::size_t fitting = 0;
    // Doubles the probe until it is too wide, then halves the span between. At 8 pixels a byte and
    // a width of 200, 8 and 16 fit and 32 doesn't; then 24 fits, 28 and 26 don't, 25 does.
    std::size_t probe = std::min<std::size_t>(8, text.size());
    while (tg_gui_marked_width(ops, text.substr(0, probe)) <= width) {
        fitting = probe;
        if (probe == text.size())
            return fitting;
        probe = std::min(probe * 2, text.size());
    }
    // Here the first `fitting` bytes fit and the first `probe` bytes don't, and each turn keeps it
    // so. A negative width gets here with nothing fitting.
    while (fitting + 1 < probe) {
        const std::size_t middle = fitting + (probe - fitting) / 2;
        if (tg_gui_marked_width(ops, text.substr(0, middle)) <= width)
            fitting = middle;
        else
            probe = middle;
    }
    // The search counts bytes and can stop within an emoji, so tg_cut_display has the last word on
    // the length.
    return tg_cut_display::length(text, fitting);
}

void tg_gui_draw_clipped(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t x, std::int32_t baseline,
                         std::string_view text, std::int32_t width)
{
    constexpr std::string_view dots = "..";
    // Declared out here because the text may point into it until the end of the function.
    tg_display_text<4096> plain;
    if (std::ranges::any_of(text, tg_is_marker)) {
        tg_gui_strip_markers(plain, text);
        text = plain;
    }
    if (text.empty())
        return;
    if (ops.text_width(text) <= width) {
        ops.draw_text(pen, x, baseline, text);
        return;
    }
    // Room for the dots is set aside first. With 8 pixels a character and a width of 80, twelve
    // characters are cut to eight, and the dots fill the last 16. If nothing fits beside the dots,
    // they aren't drawn either.
    const std::int32_t room = width - ops.text_width(dots);
    const std::string_view shown = room > 0 ? text.substr(0, tg_gui_fit(ops, text, room)) : std::string_view();
    if (shown.empty())
        return;
    ops.draw_text(pen, x, baseline, shown);
    ops.draw_text(pen, x + ops.text_width(shown), baseline, dots);
}

void tg_gui_draw_centered(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t width, std::int32_t baseline,
                          std::string_view text)
{
    if (text.empty() || baseline < 0)
        return;
    const std::int32_t rest = width - ops.text_width(text);
    // Keeps 2 pixels free at either side. A text of 60 in a width of 100 starts at 20; one of 120
    // starts at 2 and is clipped to 96.
    const std::int32_t x = rest > 3 ? rest / 2 : 2;
    if (width - x - 2 > 0)
        tg_gui_draw_clipped(ops, pen, x, baseline, text, width - x - 2);
}

void tg_gui_draw_frame(tg_gui_draw_ops& ops, std::int32_t pen, const tg_gui_rect& area)
{
    ops.fill_rect(pen, {area.x, area.y, area.width, 1});
    ops.fill_rect(pen, {area.x, area.bottom() - 1, area.width, 1});
    ops.fill_rect(pen, {area.x, area.y, 1, area.height});
    ops.fill_rect(pen, {area.right() - 1, area.y, 1, area.height});
}

void tg_gui_draw_seg(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t x0, std::int32_t y0, std::int32_t x1,
                     std::int32_t y1, std::int32_t thickness)
{
    // One step for each pixel of the longer axis leaves no holes. The 1 keeps a segment of no
    // length from dividing by zero; it still draws its square.
    const std::int32_t steps = std::max<std::int32_t>({std::abs(x1 - x0), std::abs(y1 - y0), 1});
    for (std::int32_t i = 0; i <= steps; ++i)
        ops.fill_rect(pen, {x0 + i * (x1 - x0) / steps, y0 + i * (y1 - y0) / steps, thickness, thickness});
}

void tg_gui_draw_arrow_down(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t centre_x, std::int32_t y,
                            std::int32_t rows)
{
    // Three rows are 5, 3 and 1 pixels wide.
    for (std::int32_t half = rows - 1; half >= 0; --half, ++y)
        ops.fill_rect(pen, {centre_x - half, y, 2 * half + 1, 1});
}

void tg_gui_draw_one_check(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t x, std::int32_t y, std::int32_t size,
                           std::int32_t thickness)
{
    // For a size of 10 at the origin, the strokes go from (0, 5) to (4, 9) and on to (9, 0).
    const std::int32_t middle = x + 2 * size / 5;
    const std::int32_t bottom = y + size - 1;
    tg_gui_draw_seg(ops, pen, x, y + (size + 1) / 2, middle, bottom, thickness);
    tg_gui_draw_seg(ops, pen, middle, bottom, x + size - 1, y, thickness);
}

std::int32_t tg_gui_pin_mark_width(std::int32_t size)
{
    // Always odd, so that the needle, odd as well, has a middle column to stand in.
    return (7 * pin_height(size) / 9) | 1;
}

void tg_gui_draw_pin_mark(tg_gui_draw_ops& ops, std::int32_t pen, std::int32_t x, std::int32_t centre_y,
                          std::int32_t size)
{
    const std::int32_t s = pin_height(size);
    const std::int32_t stroke = (s + 4) / 9;
    const std::int32_t width = tg_gui_pin_mark_width(size);
    const std::int32_t cap = (width + 3) / 7;
    const std::int32_t waist = width / 7;
    const std::int32_t needle = 4 * s / 9;
    // The body takes what the others leave, so the parts add up to the full height. For a size of
    // 16: cap 1, body 5, plate 1, needle 5, together 12, in widths of 7, 5, 9 and 1.
    const std::int32_t body = s - 2 * stroke - needle;
    const std::int32_t top = centre_y - s / 2;
    ops.fill_rect(pen, {x + cap, top, width - 2 * cap, stroke});
    ops.fill_rect(pen, {x + waist + cap, top + stroke, width - 2 * cap - 2 * waist, body});
    ops.fill_rect(pen, {x, top + stroke + body, width, stroke});
    ops.fill_rect(pen, {x + (width - (waist | 1)) / 2, top + 2 * stroke + body, waist | 1, needle});
}

void tg_gui_draw_avatar(tg_gui_draw_ops& ops, const tg_gui_options& options, const tg_gui_chat_row& chat,
                        const tg_gui_rect& area)
{
    const bool may_have_picture = chat.kind == tg_row_kind::chat || chat.kind == tg_row_kind::person;
    // When the back end has no picture to draw, the disc and initials below take its place.
    if (options.avatars && may_have_picture && ops.avatar_image(chat.peer.id, area))
        return;
    ops.avatar_fill(chat.colour, area);
    const std::int32_t x = area.x + std::max<std::int32_t>((area.width - ops.text_width(chat.initials)) / 2, 0);
    ops.draw_text(tg_pen_text, x, tg_gui_navigation_baseline(ops, area.y, area.height), chat.initials);
}

void tg_gui_draw_caret(tg_gui_draw_ops& ops, std::int32_t x, std::int32_t baseline)
{
    if (ops.line_height() > 0)
        ops.fill_rect(tg_pen_text, {x, baseline - ascent_of(ops), ops.sized(2), cell_height(ops)});
}

std::int32_t tg_gui_scrollbar_width(tg_gui_draw_ops& ops)
{
    return ops.sized(14);
}

tg_gui_scrollbar tg_gui_paint_scrollbar(tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y, std::int32_t height,
                                        std::int32_t total, std::int32_t visible, std::int32_t first)
{
    const std::int32_t width = tg_gui_scrollbar_width(ops);
    const std::int32_t margin = ops.sized(2);
    // The answer for a bar that can't scroll: the thumb is as long as the track.
    tg_gui_scrollbar bar{{x, y, width, height}, y, std::max<std::int32_t>(height, 0), 0};
    if (height < 1)
        return bar;
    ops.fill_rect(tg_pen_selected, bar.track);
    if (visible <= 0 || visible >= total)
        return bar;
    // In 64 bits, since a height times a row total can overflow 32.
    const auto part = [height](std::int64_t numerator, std::int64_t denominator) {
        return static_cast<std::int32_t>(std::int64_t{height} * numerator / denominator);
    };
    // No shorter than the bar is wide, yet never longer than the track. A track of 200 with 100 of
    // 1000 visible gets a thumb of 20.
    bar.thumb_height = std::min(std::max(part(visible, total), width), height);
    first = std::clamp<std::int32_t>(first, 0, total - visible);
    // The thumb travels only the part of the track it doesn't cover, so the last position ends
    // exactly at the track's end. In that example, first = 450 gives 450 * 180 / 900 = 90. The
    // return above keeps the divisor from being zero.
    bar.thumb_y = y + static_cast<std::int32_t>(std::int64_t{first} * (height - bar.thumb_height) / (total - visible));
    ops.fill_rect(tg_pen_dim, {x + margin, bar.thumb_y, width - 2 * margin, bar.thumb_height});
    return bar;
}
