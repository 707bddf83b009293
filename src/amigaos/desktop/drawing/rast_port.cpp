/*
 * Draws filled rectangles, single pixels and rows of pen numbers into a RastPort's bitmap, and
 * sets the port's pen and position. Pens become colours at the moment of drawing. Each drawing is
 * cut to the bitmap and noted as a change there, but not yet shown.
 */
#include <algorithm>

#include "bitmap.hpp"
#include "pens.hpp"

void InitRastPort(RastPort* port)
{
    *port = {};
    port->Font = host::screen_font();
}

void SetAPen(RastPort* port, std::int32_t pen)
{
    port->FgPen = pen;
}

// With JAM1 nothing is drawn in the second pen, and there is no other mode.
void SetBPen(RastPort* /*port*/, std::int32_t /*pen*/) {}

void SetDrMd(RastPort* /*port*/, draw_mode /*mode*/) {}

void Move(RastPort* port, std::int32_t x, std::int32_t y)
{
    port->cp_x = x;
    port->cp_y = y;
}

void RectFill(RastPort* port, std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom)
{
    BitMap& bitmap = *port->BitMap;
    // The last column and row belong to the rectangle: 0 to 9 is 10 wide.
    const host::area part = host::area{left, top, right - left + 1, bottom - top + 1}.meeting(bitmap.whole());
    const std::uint32_t colour = host::colour_of(bitmap.colours, port->FgPen);
    for (int y = part.y; y < part.y + part.height; ++y)
        std::fill_n(&bitmap.row(y)[static_cast<std::size_t>(part.x)], part.width, colour);
    bitmap.note_change(part);
}

void WritePixel(RastPort* port, std::int32_t x, std::int32_t y)
{
    // As a rectangle of one pixel it is also cut and noted.
    RectFill(port, x, y, x, y);
}

void WriteChunkyPixels(RastPort* port, std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom,
                       const std::uint8_t* pens, std::int32_t bytes_per_row)
{
    BitMap& bitmap = *port->BitMap;
    const host::area part = host::area{left, top, right - left + 1, bottom - top + 1}.meeting(bitmap.whole());
    for (int y = part.y; y < part.y + part.height; ++y) {
        // Skips the pens of what was cut off: with `left` at -3 and `part.x` at 0, each row begins
        // 3 bytes later.
        const std::uint8_t* const from = pens + std::ptrdiff_t{y - top} * bytes_per_row + (part.x - left);
        std::transform(from, from + part.width, &bitmap.row(y)[static_cast<std::size_t>(part.x)],
                       [&](std::uint8_t pen) { return host::colour_of(bitmap.colours, pen); });
    }
    bitmap.note_change(part);
}
