// Text and shapes. What becomes of them in the end: tg_gui_window_buffer.cpp.
#include "tg_gui_amiga_backend.hpp"

#include <algorithm>

#include "tg_emoji.hpp"
#include "tg_gui_amiga_colours.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_gui_round_shapes.hpp"

namespace {

// Stands in while the target has no port or no font, so that layout always has a height to reckon
// with.
constexpr std::int32_t unknown_font_height = 8;

// As long as the graphics library takes them.
constexpr std::size_t longest_text = 32767;

// The first colour stands for those that a table doesn't have.
std::size_t known(std::int32_t colour, std::size_t count)
{
    // A negative number becomes a huge unsigned one here, so the single comparison catches both
    // ends: with 20 entries, -1 and 20 both give 0, while 19 stays 19.
    const auto number = static_cast<std::size_t>(colour);
    return number < count ? number : 0;
}

// Calls one function for each stretch of plain characters and one for each emoji.
template <typename for_plain, typename for_emoji>
void each_piece(std::string_view text, for_plain on_plain, for_emoji on_emoji)
{
    // Each round takes at least one byte off the front, a plain stretch or a pair or both, so the
    // loop ends. "ab", a pair and "c" come out as plain "ab", the emoji, plain "c".
    while (!text.empty()) {
        std::size_t length = 0;
        while (length < text.size() && !tg_gui_emoji_pair_at(text, length))
            ++length;
        // The stretch is empty when the text begins with an emoji or when two of them follow each
        // other.
        if (length > 0)
            on_plain(text.substr(0, length));
        text.remove_prefix(length);
        if (const std::optional<std::uint32_t> emoji = tg_gui_emoji_pair_at(text, 0)) {
            on_emoji(*emoji);
            text.remove_prefix(2);
        }
    }
}

}  // namespace

std::int32_t tg_gui_amiga_backend::font_height()
{
    const TextFont* const font = target_->port != nullptr ? target_->port->Font : nullptr;
    return font != nullptr ? font->tf_YSize : unknown_font_height;
}

std::int32_t tg_gui_amiga_backend::font_ascent(std::int32_t unless_known)
{
    // Without a font the caller's own value comes back unchanged: draw_text gives the emoji size,
    // draw_lines the font height.
    const TextFont* const font = target_->port != nullptr ? target_->port->Font : nullptr;
    return font != nullptr ? tg_gui_font_cell_ascent(state_, font->tf_YSize, font->tf_Baseline) : unless_known;
}

// Higher as long as emoji are shown, which the user can change at any time.
std::int32_t tg_gui_amiga_backend::line_height()
{
    return tg_gui_font_line_height(state_, font_height());
}

// 0 when emoji are shown as text.
std::int32_t tg_gui_amiga_backend::emoji_size()
{
    return tg_gui_emoji_inline_size(state_, font_height());
}

// --- text ---

std::int32_t tg_gui_amiga_backend::plain_width(std::string_view text)
{
    // Cut at the same length as in draw_plain, so that what is measured is also what is drawn.
    return target_->port != nullptr ? TextLength(target_->port, text.substr(0, longest_text)) : 0;
}

std::int32_t tg_gui_amiga_backend::text_width(std::string_view text)
{
    // Counts calls and bytes, not letters: an emoji adds two.
    ++texts.measured;
    texts.measured_characters += static_cast<std::uint32_t>(text.size());
    const std::int32_t size = emoji_size();
    std::int32_t width = 0;
    // Takes the same choices as draw_text, picture or text for each emoji. If the two differed,
    // whatever is placed by this width would no longer fit the drawn text.
    each_piece(
        text, [&](std::string_view plain) { width += plain_width(plain); },
        [&](std::uint32_t emoji) { width += size > 0 ? size : plain_width(tg_gui_session_emoji_text(emoji)); });
    return width;
}

// Gives where the text ends.
std::int32_t tg_gui_amiga_backend::draw_plain(std::int32_t pen, std::int32_t x, std::int32_t baseline,
                                              std::string_view text)
{
    // Under a spoiler nothing is drawn, but the end is still worked out, so that draw_lines can
    // cover exactly the room the text would take.
    if (!spoiler_) {
        SetAPen(target_->port, pens_->of(pen));
        // JAM1 sets only the letters' own pixels and leaves the ground between them as it is.
        SetDrMd(target_->port, JAM1);
        Move(target_->port, target_->x + x, target_->y + baseline);
        Text(target_->port, text.substr(0, longest_text));
    }
    return x + plain_width(text);
}

void tg_gui_amiga_backend::draw_text(std::int32_t pen, std::int32_t x, std::int32_t baseline, std::string_view text)
{
    // Without pens there is no drawing at all. draw_plain relies on this, as it uses the pens and
    // the port unchecked.
    if (!pens_)
        return;
    // The log takes a rectangle, so its four numbers carry the place, the length and the font
    // height here, not an area.
    tg_gui_prim_log("text", {x, baseline, static_cast<std::int32_t>(text.size()), font_height()});
    ++texts.drawn;
    texts.drawn_characters += static_cast<std::uint32_t>(text.size());
    const std::int32_t size = emoji_size();
    // A picture's top lies one ascent above the baseline. Without a font that is the picture's own
    // size, which puts its lower edge at the baseline.
    const std::int32_t top = baseline - font_ascent(size);
    std::int32_t end = x;
    each_piece(
        text, [&](std::string_view plain) { end = draw_plain(pen, end, baseline, plain); },
        [&](std::uint32_t emoji) {
            if (size < 1) {
                end = draw_plain(pen, end, baseline, tg_gui_session_emoji_text(emoji));
                return;
            }
            // The result isn't needed: the place is kept free even if no picture could be drawn,
            // as text_width has counted it too.
            if (!spoiler_)
                glyph_image(emoji, end, top, size);
            end += size;
        });
    // Comes last, since the line has to lie over the letters and needs the end that the pieces
    // have found.
    draw_lines(pen, x, end, baseline);
}

// Through the text, or over all of it.
void tg_gui_amiga_backend::draw_lines(std::int32_t pen, std::int32_t from, std::int32_t to, std::int32_t baseline)
{
    // With baseline 20 and ascent 6, a spoiler fills the rows 15 to 20 and a strike begins at row
    // 18, as 7 / 3 is 2. A spoiler wins when both are set.
    const std::int32_t ascent = font_ascent(font_height());
    if (spoiler_)
        fill_rect(pen, {from, baseline - ascent + 1, to - from, ascent});
    else if (strike_)
        fill_rect(pen, {from, baseline - (ascent + 1) / 3, to - from, sized(1)});
}

// The style holds for all text until the next call; 0 makes it plain again.
void tg_gui_amiga_backend::set_style(std::uint32_t style)
{
    struct row {
        std::uint32_t styles;
        std::uint32_t soft;
    };
    // Code and links look the same: either bit gives the underline, and both together give no more
    // than one.
    constexpr std::array rows{row{tg_style_bold, FSF_BOLD}, row{tg_style_italic, FSF_ITALIC},
                              row{tg_style_code | tg_style_link, FSF_UNDERLINED}};
    // The font has no soft style for these two, so they are kept as flags for draw_plain and
    // draw_lines.
    strike_ = (style & tg_style_strike) != 0;
    spoiler_ = (style & tg_style_spoiler) != 0;
    std::uint32_t soft = 0;
    for (const row& each : rows)
        if ((style & each.styles) != 0)
            soft |= each.soft;
    // The mask names all three styles, so those missing from `soft` are switched off rather than
    // left from the text before.
    if (target_->port != nullptr)
        SetSoftStyle(target_->port, soft, FSF_BOLD | FSF_ITALIC | FSF_UNDERLINED);
}

// --- shapes ---

void tg_gui_amiga_backend::fill_rect(std::int32_t pen, const tg_gui_rect& area)
{
    // An empty area has to stop here: its last column or row would lie before its first, which
    // RectFill must not get.
    if (!pens_ || area.is_empty())
        return;
    tg_gui_prim_log("fill", area);
    const std::int32_t x = target_->x + area.x;
    const std::int32_t y = target_->y + area.y;
    SetAPen(target_->port, pens_->of(pen));
    // RectFill includes both corners, hence the - 1: x 5 and width 10 fill the columns 5 to 14.
    RectFill(target_->port, x, y, x + area.width - 1, y + area.height - 1);
}

void tg_gui_amiga_backend::draw_round(std::int32_t pen, std::uint32_t colour, const tg_gui_rect& area)
{
    if (pens_)
        tg_gui_draw_round(target_->port, *pens_,
                          {.area = {target_->x + area.x, target_->y + area.y, area.width, area.height},
                           .pen = pens_->of(pen),
                           .colour = colour,
                           .ground = tg_gui_dark_pens[known(background_pen, tg_gui_dark_pens.size())]});
}

void tg_gui_amiga_backend::fill_pill(std::int32_t pen, const tg_gui_rect& area)
{
    // The round ends of a pill are together as wide as it is high, so a narrower area has no room
    // for them and becomes a plain rectangle.
    if (area.width < area.height) {
        fill_rect(pen, area);
        return;
    }
    tg_gui_prim_log("pill", area);
    // One checked number picks both the pen and the colour, so the two stay a match even for an
    // unknown pen.
    const std::size_t role = known(pen, tg_gui_dark_pens.size());
    draw_round(static_cast<std::int32_t>(role), tg_gui_dark_pens[role], area);
}

void tg_gui_amiga_backend::avatar_fill(std::int32_t colour, const tg_gui_rect& area)
{
    tg_gui_prim_log("afill", area);
    // Checked before the first avatar pen is added, or a number too high would reach pens beyond
    // those of the avatars.
    const std::size_t number = known(colour, tg_gui_avatar_rgb.size());
    draw_round(tg_pen_first_avatar + static_cast<std::int32_t>(number), tg_gui_avatar_rgb[number], area);
}

bool tg_gui_amiga_backend::glyph_image(std::uint32_t sheet_index, std::int32_t x, std::int32_t y, std::int32_t size)
{
    // False means that nothing was drawn. The three sheets have equally many emoji, so one check
    // of the index does for all sizes.
    if (!pens_ || !state_.options.emoji || sheet_index >= tg_emoji_sheet_pixels.size() || size < 1)
        return false;
    if (tg_gui_emoji_draw_rgb(*true_colour_, *target_, draws_on_window(), sheet_index, x, y, size))
        return true;
    // Made once and kept for later emoji; when the picture could be written in true colours, they
    // aren't needed.
    if (!emoji_pens_)
        emoji_pens_.emplace(*pens_);
    tg_gui_emoji_draw_pens(*emoji_pens_, *target_, sheet_index, x, y, size);
    return true;
}

bool tg_gui_amiga_backend::avatar_image(std::uint64_t peer_id, const tg_gui_rect& area)
{
    if (!pens_ || area.is_empty())
        return false;
    tg_gui_prim_log("aimg", area);
    // Null also while the avatar has to wait for a later paint, not only when there is no picture.
    tg_gui_avatar* const avatar = avatars.get(peer_id, *pens_);
    return avatar != nullptr && (tg_gui_avatar_draw_rgb(*true_colour_, *target_, draws_on_window(), *avatar, area) ||
                                 tg_gui_avatar_draw_pens(*pens_, *target_, *avatar, area));
}

bool tg_gui_amiga_backend::draw_true_colours(const tg_gui_shared_picture& picture, const tg_gui_rect& box,
                                             const tg_gui_rect& clip)
{
    if (!true_colour_ || !true_colour_->is_on() || resizing || picture->size.is_empty() || box.is_empty())
        return false;
    tg_gui_prim_log("pimg", box);
    // Tried in this order: write at once, or, when drawing into the buffer, put the picture down
    // for the window, where `copy` brings it. On the window itself there is no later.
    if (true_colour_->write(*target_, draws_on_window(), *picture, box, clip) ||
        (!draws_on_window() && true_colour_->write_later(window_target_, picture, box, clip)))
        return true;
    true_colour_->give_up(draws_on_window());
    return false;
}

bool tg_gui_amiga_backend::draw_pens(tg_gui_pen_picture& picture, const tg_gui_rect& box, const tg_gui_rect& clip)
{
    // An incomplete picture is refused as a whole, so no rows without pens are drawn.
    if (!pens_ || resizing || !picture.is_complete() || box.is_empty())
        return false;
    tg_gui_prim_log("pimg", box);
    picture.draw(*target_, box, clip);
    return true;
}

bool tg_gui_amiga_backend::photo_image(std::uint64_t photo_id, std::uint32_t width, std::uint32_t height,
                                       const tg_gui_rect& area, const tg_gui_rect& clip)
{
    // Keeps the sizes within an int: a width of 3000000000 becomes 65535 instead of a negative
    // number. Each side is limited by itself.
    constexpr std::uint32_t longest = 65535;
    if (photos == nullptr || !pens_ || resizing || area.is_empty() || photo_id == 0)
        return false;
    const tg_image_size size{static_cast<int>(std::min(width, longest)), static_cast<int>(std::min(height, longest))};
    return photos->draw(photo_id, size, area, clip);
}

void tg_gui_amiga_backend::forget_photos()
{
    // Both may be absent, and each is then left out without harm to the other.
    if (true_colour_)
        true_colour_->forget();
    if (photos != nullptr)
        photos->begin_paint();
}
