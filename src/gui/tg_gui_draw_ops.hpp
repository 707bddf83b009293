// What the painter draws with. A back end draws into whatever it has: the window's buffer, a
// picture, or lines of text for a test. Sizes are in pixels, the origin is at the top left.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

struct tg_gui_rect {
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;

    std::int32_t right() const { return x + width; }
    std::int32_t bottom() const { return y + height; }
    bool is_empty() const { return width < 1 || height < 1; }
    bool contains(std::int32_t px, std::int32_t py) const
    {
        return px >= x && px < right() && py >= y && py < bottom();
    }
    // With so many pixels more on each side.
    tg_gui_rect widened(std::int32_t edge) const { return {x - edge, y - edge, width + 2 * edge, height + 2 * edge}; }
    // What two have in common; empty for nothing.
    tg_gui_rect meeting(const tg_gui_rect& other) const
    {
        const std::int32_t left = std::max(x, other.x);
        const std::int32_t top = std::max(y, other.y);
        return {left, top, std::min(right(), other.right()) - left, std::min(bottom(), other.bottom()) - top};
    }
    bool operator==(const tg_gui_rect&) const = default;
};

// How far in a row of a disc begins, whose height is given; the same goes for round ends.
std::int32_t tg_gui_round_inset(std::int32_t height, std::int32_t row);

// Colours by what they are for.
enum tg_gui_pen : std::int32_t {
    tg_pen_page = 0,
    tg_pen_panel = 1,
    tg_pen_text = 2,
    tg_pen_dim = 3,     // hints, times, what is switched off
    tg_pen_accent = 4,  // own bubbles, buttons, selection bars
    tg_pen_on_accent = 5,
    tg_pen_selected = 6,  // rows, selected text, the ground of scroll bars
    tg_pen_badge = 7,
    tg_pen_on_badge = 8,
    tg_pen_read = 9,  // check marks, links in own bubbles
    tg_pen_menu = 10,
    tg_pen_menu_text = 11,
    tg_pen_menu_hover = 12,
    tg_pen_menu_hover_text = 13,
    tg_pen_menu_frame = 14,
    tg_pen_heading = 15,  // also links in other bubbles
    tg_pen_first_avatar = 16,
    tg_pen_first_sender = 22,
};
inline constexpr std::int32_t tg_gui_colours = 6;  // of avatars and of senders

// Bits for `set_style`. How they look is the back end's choice.
enum tg_gui_style : std::uint32_t {
    tg_style_plain = 0,
    tg_style_bold = 1,
    tg_style_italic = 2,
    tg_style_code = 4,
    tg_style_strike = 8,
    tg_style_link = 0x10,
    tg_style_spoiler = 0x20,
    tg_style_note = 0x40,
};

// Measures are given in pixels for the usual letters. Larger ones make everything larger, so that a window looks the
// same at any resolution.
constexpr std::int32_t tg_gui_sized(std::int32_t pixels, std::int32_t font_height)
{
    constexpr std::int32_t usual = 16;
    return font_height > usual ? (pixels * font_height + usual / 2) / usual : pixels;
}

// Texts are display text without markers; an emoji's two-byte code is drawn as its picture.
// A rectangle without a width or height draws nothing.
class tg_gui_draw_ops {
public:
    virtual std::int32_t width() = 0;
    virtual std::int32_t height() = 0;
    virtual std::int32_t line_height() = 0;
    virtual std::int32_t text_width(std::string_view text) = 0;
    virtual void fill_rect(std::int32_t pen, const tg_gui_rect& area) = 0;
    // The disc in the rectangle, in one of the avatar colours.
    virtual void avatar_fill(std::int32_t colour, const tg_gui_rect& area) = 0;
    virtual void draw_text(std::int32_t pen, std::int32_t x, std::int32_t baseline, std::string_view text) = 0;

    // A back end may go without these.
    virtual void set_style(std::uint32_t) {}
    virtual std::int32_t font_height() { return line_height() - 2; }
    virtual std::int32_t font_ascent(std::int32_t unless_known) { return unless_known; }
    // With round ends.
    virtual void fill_pill(std::int32_t pen, const tg_gui_rect& area);
    // A pop-up covers this area of the paint.
    virtual void popup_area(const tg_gui_rect&) {}
    // Pictures: false when it wasn't drawn, and the painter draws something in its place.
    virtual bool avatar_image(std::uint64_t /*peer_id*/, const tg_gui_rect&) { return false; }
    virtual bool glyph_image(std::uint32_t /*sheet_index*/, std::int32_t /*x*/, std::int32_t /*y*/,
                             std::int32_t /*size*/)
    {
        return false;
    }
    virtual bool photo_image(std::uint64_t /*photo_id*/, std::uint32_t /*width*/, std::uint32_t /*height*/,
                             const tg_gui_rect& /*area*/, const tg_gui_rect& /*clip*/)
    {
        return false;
    }

    std::int32_t sized(std::int32_t pixels) { return tg_gui_sized(pixels, font_height()); }

    // What lies under the next avatar or pill, whose edges are blended with it.
    std::int32_t background_pen = tg_pen_page;

protected:
    ~tg_gui_draw_ops() = default;
};
