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

void tg_gui_draw_ops::fill_pill(std::int32_t pen, const tg_gui_rect& area)
{
    if (area.width < area.height) {
        fill_rect(pen, area);
        return;
    }
    const std::int32_t height = area.height;
    for (std::int32_t row = 0; row < height; ++row) {
        // Twice the distance from the middle, so that it is whole.
        const std::int32_t distance = 2 * row + 1 - height;
        const std::int32_t inset = (height - square_root(height * height - distance * distance)) / 2;
        fill_rect(pen, {area.x + inset, area.y + row, area.width - 2 * inset, 1});
    }
}
