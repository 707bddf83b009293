/*
 * Repeats each 8-bit part to fill the 32 bits that ObtainBestPen takes: 0x80 becomes 0x80808080.
 */
#include "tg_gui_own_pen.hpp"

std::int32_t tg_gui_amiga_obtain_rgb(ColorMap* colours, std::uint32_t rgb, const BestPenTags& tags)
{
    const auto widened = [rgb](int shift) { return (rgb >> shift & 0xFF) * 0x01010101U; };
    return ObtainBestPen(colours, widened(16), widened(8), widened(0), tags);
}
