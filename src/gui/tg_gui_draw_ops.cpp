#include "tg_gui_draw_ops.hpp"

namespace {

// The largest number whose square isn't above the value.
std::int32_t square_root(std::int32_t value)
{
    std::int32_t root = 0;
    while ((root + 1) * (root + 1) <= value)
        ++root;
    return root;
}

}  // namespace

std::int32_t tg_gui_round_inset(std::int32_t height, std::int32_t row)
{
    // Twice the distance from the middle, so that it is whole.
    const std::int32_t distance = 2 * row + 1 - height;
    return (height - square_root(height * height - distance * distance)) / 2;
}

void tg_gui_draw_ops::fill_pill(std::int32_t pen, const tg_gui_rect& area)
{
    if (area.width < area.height) {
        fill_rect(pen, area);
        return;
    }
    for (std::int32_t row = 0; row < area.height; ++row) {
        const std::int32_t inset = tg_gui_round_inset(area.height, row);
        fill_rect(pen, {area.x + inset, area.y + row, area.width - 2 * inset, 1});
    }
}
