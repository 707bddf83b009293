// Fonts of the system, and drawing with them.
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "bitmap.hpp"
#include "diskfont.hpp"
#include "display_charset.hpp"
#include "pens.hpp"
#include "typeface.hpp"

namespace host {
namespace {

// A family in one size. Its letters are drawn when they are needed for the first time.
class outline_font final : public TextFont {
public:
    // size_of draws sample letters to find the largest em that fits the height, so opening a font
    // already costs some drawing. The parameter is empty after the move; the body must use
    // letters_.
    outline_font(std::shared_ptr<typeface> letters, std::uint16_t height) : letters_(std::move(letters))
    {
        const typeface::size size = letters_->size_of(height);
        ln_Name = letters_->family();
        tf_YSize = height;
        tf_Baseline = static_cast<std::uint16_t>(size.baseline);
        em_ = size.em;
    }

    // The charset may change, so a byte's letter is the same only as long as its character is.
    const glyph& letter(char byte, std::uint8_t style)
    {
        const auto number = static_cast<std::uint8_t>(byte);
        // Underlining is masked off because Text draws it as a line; only bold and italic select a
        // row of the table.
        drawn_letter& drawn = drawn_[style & (FSF_BOLD | FSF_ITALIC)][number];
        const char32_t character = display_character(number);
        // An empty character differs from every real one, so the first use draws. A letter that
        // couldn't be drawn is kept as an empty picture and not tried again.
        if (drawn.character != character) {
            drawn.picture = letters_->draw(character, em_, {(style & FSF_BOLD) != 0, (style & FSF_ITALIC) != 0});
            drawn.character = character;
        }
        return drawn.picture;
    }

private:
    struct drawn_letter {
        std::optional<char32_t> character;
        glyph picture;
    };

    std::shared_ptr<typeface> letters_;
    int em_ = 0;
    std::array<std::array<drawn_letter, 256>, (FSF_BOLD | FSF_ITALIC) + 1> drawn_;
};

constexpr int usual_height = 16;

// A height of 0 means that none was chosen; open_screen_font then fills it in. fitting_height
// counts only if the desktop has no letter size either.
struct {
    std::string family = "sans-serif";
    std::uint16_t height = 0;
    std::uint16_t fitting_height = usual_height;
} chosen;

std::unique_ptr<TextFont> open_screen_font()
{
    std::shared_ptr<typeface> letters = find_typeface(chosen.family);
    if (letters == nullptr)
        return nullptr;
    if (chosen.height == 0) {
        const int size = desktop_letter_size();
        // The desktop's size is an em, while a font here is opened by its line height, so it is
        // converted first.
        chosen.height = size < 1 ? chosen.fitting_height : static_cast<std::uint16_t>(letters->line_height_of(size));
    }
    return std::make_unique<outline_font>(std::move(letters), chosen.height);
}

// Mixes each of the three colour bytes by itself; the top byte becomes 0. Adding 127 rounds to the
// nearest: 100 below, 200 above and coverage 64 give (19100 + 12800 + 127) / 255 = 125. No sum
// exceeds 255 after the division, so nothing spills into the next byte.
std::uint32_t blend(std::uint32_t below, std::uint32_t above, std::uint32_t coverage)
{
    std::uint32_t mixed = 0;
    for (const int shift : {0, 8, 16}) {
        const std::uint32_t sum = (below >> shift & 0xFF) * (255 - coverage) + (above >> shift & 0xFF) * coverage + 127;
        mixed |= sum / 255 << shift;
    }
    return mixed;
}

void draw_letter(BitMap& bitmap, const glyph& letter, std::int32_t x, std::int32_t y, std::uint32_t colour)
{
    // y is the row that letters stand on. With y 20 and top -9, a letter 10 rows high fills rows
    // 11 to 20.
    const area place{x + letter.left, y + letter.top, letter.width, letter.height};
    const area part = place.meeting(bitmap.whole());
    const bool has_few_colours = bitmap.depth <= 8;
    for (int row = part.y; row < part.y + part.height; ++row) {
        // Rows and columns cut off at the bitmap's edge must be skipped in the coverage too, so
        // both are counted from the uncut place.
        const std::uint8_t* coverage = &letter.coverage[static_cast<std::size_t>((row - place.y) * place.width)];
        coverage += part.x - place.x;
        std::uint32_t* pixel = &bitmap.row(row)[static_cast<std::size_t>(part.x)];
        // With few colours no mixed colour is written: coverage 128 sets the pixel, 127 leaves it
        // as it was.
        for (int i = 0; i < part.width; ++i, ++pixel, ++coverage)
            if (*coverage == 255 || (has_few_colours && *coverage >= 128))
                *pixel = colour;
            else if (*coverage > 0 && !has_few_colours)
                *pixel = blend(*pixel, colour, *coverage);
    }
    bitmap.note_change(part);
}

// The cast isn't checked, so a port may hold only fonts made here, by open_screen_font or
// OpenDiskFont. Null stays null, and callers test for it.
outline_font* font_of(const RastPort& port)
{
    return static_cast<outline_font*>(port.Font);
}

}  // namespace

TextFont* screen_font()
{
    // Opened at the first call and never again, even if that gave null. choose_screen_font and
    // fit_screen_font must therefore run before it, and before sized, which calls it too.
    static const std::unique_ptr<TextFont> font = open_screen_font();
    return font.get();
}

void choose_screen_font(const std::string& family, std::uint16_t height)
{
    chosen.family = family;
    chosen.height = height;
}

int sized(int pixels)
{
    const int height = screen_font() != nullptr ? screen_font()->tf_YSize : 0;
    // Scales measures made for a 16-row font, rounding to the nearest: with height 24, 10 pixels
    // become (240 + 8) / 16 = 15. Smaller fonts don't shrink anything.
    return height > usual_height ? (pixels * height + usual_height / 2) / usual_height : pixels;
}

void fit_screen_font(double dots_per_inch)
{
    constexpr double usual_dots = 96;
    constexpr double smallest = 8;
    constexpr double largest = 100;
    // 144 dots per inch give 24 rows; 40 give 7, which is raised to 8.
    chosen.fitting_height = static_cast<std::uint16_t>(
        std::clamp(std::round(usual_height * dots_per_inch / usual_dots), smallest, largest));
}

}  // namespace host

TextFont* OpenDiskFont(const TextAttr* wanted)
{
    constexpr std::uint16_t smallest = 8;
    constexpr std::uint16_t largest_designed = 24;
    constexpr std::uint16_t largest = 200;
    // Outlines can be drawn in any size, but a caller who insists on a designed one is offered
    // just 8 to 24. Without the flag, 30 stays 30, 4 becomes 8 and 250 becomes 200.
    const bool is_designed = wanted->ta_YSize >= smallest && wanted->ta_YSize <= largest_designed;
    if ((wanted->ta_Flags & FPF_DESIGNED) != 0 && !is_designed)
        return nullptr;
    std::shared_ptr<host::typeface> letters = host::find_typeface(wanted->ta_Name);
    // The host offers another family for every name that it doesn't know.
    if (letters == nullptr || letters->family() != wanted->ta_Name)
        return nullptr;
    // The caller owns the font and gives it back with CloseFont.
    return new host::outline_font(std::move(letters), std::clamp(wanted->ta_YSize, smallest, largest));
}

void CloseFont(TextFont* font)
{
    // No port may draw with the font after this, since SetFont stores only the pointer. The
    // screen's font belongs to screen_font and must not come here.
    delete font;
}

void SetFont(RastPort* port, TextFont* font)
{
    port->Font = font;
}

std::uint32_t SetSoftStyle(RastPort* port, std::uint32_t style, std::uint32_t mask)
{
    constexpr std::uint32_t possible = FSF_UNDERLINED | FSF_BOLD | FSF_ITALIC;
    const std::uint32_t changed = mask & possible;
    // Bits outside the mask stay: a bold port asked for italic with only italic in the mask
    // becomes both. The result tells which styles are possible, not which are set.
    port->AlgoStyle = static_cast<std::uint8_t>((port->AlgoStyle & ~changed) | (style & changed));
    return possible;
}

std::int32_t TextLength(RastPort* port, std::string_view text)
{
    std::int32_t length = 0;
    if (host::outline_font* const font = host::font_of(*port); font != nullptr)
        for (const char byte : text)
            length += font->letter(byte, 0).advance;
    return length;
}

void Text(RastPort* port, std::string_view text)
{
    host::outline_font* const font = host::font_of(*port);
    if (font == nullptr)
        return;
    // cp_x moves along with the letters, so the start is kept for the underline and for note_text.
    const std::int32_t start = port->cp_x;
    const std::uint32_t colour = host::colour_of(port->BitMap->colours, port->FgPen);
    for (const char byte : text) {
        host::draw_letter(*port->BitMap, font->letter(byte, port->AlgoStyle), port->cp_x, port->cp_y, colour);
        // Bold and italic letters take the same room as plain ones.
        port->cp_x += font->letter(byte, 0).advance;
    }
    if ((port->AlgoStyle & FSF_UNDERLINED) != 0) {
        // Clear of the letters where the line has room for that.
        const std::int32_t y = port->cp_y + std::clamp(font->tf_YSize - font->tf_Baseline - 1, 1, 2);
        // The line's last column is included, hence the - 1. With 16 rows and baseline 12, three
        // rows lie below the letters' edge and y is 2 below it; with baseline 14 it is 1 below.
        RectFill(port, start, y, port->cp_x - 1, y);
    }
    // The box covers the full line height and the advances, not the pixels that were drawn.
    port->BitMap->note_text({start, port->cp_y - font->tf_Baseline, port->cp_x - start, font->tf_YSize}, text);
}
