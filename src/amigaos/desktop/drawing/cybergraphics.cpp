/*
 * Carries pixels between the program's bytes, three for each pixel, and a bitmap's colours,
 * without pens. Both directions refuse shallow bitmaps, cut the rectangle to the bitmap, and then
 * go through it row by row. What they return counts the pixels left after the cut.
 */
#include "cybergraphics.hpp"

#include "bitmap.hpp"

namespace {

// On shallow screens a pixel is a pen, and any colour would have to be a near one.
bool has_true_colours(const BitMap& bitmap)
{
    return bitmap.is_cybergraphics && bitmap.depth > 8;
}

std::uint32_t count(const host::area& part)
{
    return static_cast<std::uint32_t>(part.width) * static_cast<std::uint32_t>(part.height);
}

// Where the first pixel of a row stands in the program's bytes.
std::ptrdiff_t offset(std::int32_t x, std::int32_t y, std::int32_t bytes_per_row)
{
    // Widened before it is multiplied, so that a large array doesn't overflow 32 bits.
    return std::ptrdiff_t{y} * bytes_per_row + std::ptrdiff_t{x} * 3;
}

}  // namespace

std::uint32_t GetCyberMapAttr(const BitMap* bitmap, cyber_attribute attribute)
{
    return attribute == CYBRMATTR_DEPTH ? bitmap->depth : bitmap->is_cybergraphics;
}

std::uint32_t WritePixelArray(const std::uint8_t* pixels, std::int32_t from_x, std::int32_t from_y,
                              std::int32_t bytes_per_row, RastPort* port, std::int32_t x, std::int32_t y,
                              std::int32_t width, std::int32_t height, pixel_format /*format*/)
{
    BitMap& bitmap = *port->BitMap;
    if (!has_true_colours(bitmap))
        return 0;
    const host::area part = host::area{x, y, width, height}.meeting(bitmap.whole());
    for (int row = part.y; row < part.y + part.height; ++row) {
        // What is cut off at the left or top is skipped in the program's bytes too. With x = -2,
        // `part.x` is 0 and reading begins two pixels, or 6 bytes, after `from_x`.
        const std::uint8_t* from = pixels + offset(from_x + part.x - x, from_y + row - y, bytes_per_row);
        for (std::uint32_t& pixel :
             bitmap.row(row).subspan(static_cast<std::size_t>(part.x), static_cast<std::size_t>(part.width))) {
            // Red ends up highest: 255, 128, 0 becomes 0xFF8000.
            pixel = static_cast<std::uint32_t>(from[0] << 16 | from[1] << 8 | from[2]);
            from += 3;
        }
    }
    bitmap.note_change(part);
    return count(part);
}

std::uint32_t ReadPixelArray(std::uint8_t* pixels, std::int32_t to_x, std::int32_t to_y, std::int32_t bytes_per_row,
                             const RastPort* port, std::int32_t x, std::int32_t y, std::int32_t width,
                             std::int32_t height, pixel_format /*format*/)
{
    const BitMap& bitmap = *port->BitMap;
    if (!has_true_colours(bitmap))
        return 0;
    const host::area part = host::area{x, y, width, height}.meeting(bitmap.whole());
    for (int row = part.y; row < part.y + part.height; ++row) {
        // The same skipping as in writing: bytes that belong to places outside the bitmap are left
        // as they were.
        std::uint8_t* to = pixels + offset(to_x + part.x - x, to_y + row - y, bytes_per_row);
        for (const std::uint32_t pixel :
             bitmap.row(row).subspan(static_cast<std::size_t>(part.x), static_cast<std::size_t>(part.width)))
            for (const int shift : {16, 8, 0})
                *to++ = static_cast<std::uint8_t>(pixel >> shift);
    }
    return count(part);
}
