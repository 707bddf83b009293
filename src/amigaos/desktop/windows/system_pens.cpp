/*
 * Obtains the pens for what the system draws and holds them for the life of a system_pens, with
 * small helpers that fill and write with them.
 */
#include "system_pens.hpp"

#include <algorithm>

#include "pens.hpp"

namespace {

// In the order of `look`.
constexpr std::array<std::uint32_t, 7> colours{0xC8C8C8, 0x000000, 0x888888, 0xFFFFFF, 0x606060, 0x3B67A2, 0xFFFFFF};

}  // namespace

host::system_pens::system_pens(ColorMap* all) : colours_(all)
{
    std::ranges::transform(colours, pens_.begin(), [all](std::uint32_t colour) {
        return static_cast<pen_table*>(all)->obtain_best(colour, {});
    });
}

host::system_pens::~system_pens()
{
    for (const std::int32_t pen : pens_)
        ReleasePen(colours_, pen);
}

void host::fill(RastPort& port, std::int32_t pen, const area& place)
{
    SetAPen(&port, pen);
    // RectFill includes its far corner: x 10 and width 5 fill columns 10 to 14.
    RectFill(&port, place.x, place.y, place.x + place.width - 1, place.y + place.height - 1);
}

void host::write(RastPort& port, std::int32_t pen, int x, int top, std::string_view text)
{
    if (port.Font == nullptr)
        return;
    SetAPen(&port, pen);
    // Move sets the baseline, not the top: top 0 and a baseline of 12 give row 13.
    Move(&port, x, top + port.Font->tf_Baseline + 1);
    Text(&port, text);
}
