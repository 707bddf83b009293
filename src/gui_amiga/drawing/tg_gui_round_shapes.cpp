#include "tg_gui_round_shapes.hpp"

#include <algorithm>

namespace {

constexpr int smallest_soft = 6;
constexpr int largest_soft = 128;
constexpr int full = 4;

// How much of each pixel a disc covers, from 0 to `full`. The right half is the left one's mirror image.
struct coverage {
    int diameter = 0;
    std::array<std::array<std::uint8_t, (largest_soft + 1) / 2 + 1>, largest_soft> rows{};

    int half() const { return (diameter + 1) / 2; }
    int level(int row, int column) const
    {
        return rows[static_cast<std::size_t>(row)][static_cast<std::size_t>(column)];
    }
    // The first column that is covered whole.
    int solid_from(int row) const
    {
        int column = 0;
        while (column < half() && level(row, column) < full)
            ++column;
        return column;
    }
};

// Of 4 x 4 points in each pixel, in eighths of its side.
int points_inside(int diameter, int row, int column)
{
    const int radius = 4 * diameter;
    int count = 0;
    for (int y = 1; y < 8; y += 2)
        for (int x = 1; x < 8; x += 2) {
            const int across = 8 * column + x - radius;
            const int down = 8 * row + y - radius;
            count += across * across + down * down <= radius * radius ? 1 : 0;
        }
    return count;
}

void compute(coverage& disc, int diameter)
{
    disc.diameter = diameter;
    for (int row = 0; row < diameter; ++row)
        for (int column = 0; column < disc.half(); ++column)
            disc.rows[static_cast<std::size_t>(row)][static_cast<std::size_t>(column)] =
                static_cast<std::uint8_t>((points_inside(diameter, row, column) + 2) / 4);
}

// A window has a few sizes of discs, and many of each.
const coverage& coverage_of(int diameter)
{
    static std::array<coverage, 4> known;
    static std::size_t oldest = 0;
    const auto found = std::ranges::find(known, diameter, &coverage::diameter);
    if (found != known.end())
        return *found;
    coverage& fresh = known[oldest];
    oldest = (oldest + 1) % known.size();
    compute(fresh, diameter);
    return fresh;
}

void fill(RastPort* port, const tg_gui_rect& area)
{
    if (!area.is_empty())
        RectFill(port, area.x, area.y, area.right() - 1, area.bottom() - 1);
}

// Rows that begin in the same column are one rectangle.
template <typename first_column>
void fill_rows(RastPort* port, const tg_gui_rect& area, first_column inset_of)
{
    for (int row = 0; row < area.height;) {
        const int first = row;
        const int inset = inset_of(row);
        while (row < area.height && inset_of(row) == inset)
            ++row;
        fill(port, {area.x + inset, area.y + first, area.width - 2 * inset, row - first});
    }
}

// The pixels of one row's ends that the disc covers in part, in runs of the same shade.
void draw_edges(RastPort* port, const tg_gui_rect& area, const coverage& disc, int row,
                const std::array<std::int32_t, full>& shades)
{
    const int end = disc.solid_from(row);
    for (int column = 0; column < end;) {
        const int first = column;
        const int level = disc.level(row, first);
        while (column < end && disc.level(row, column) == level)
            ++column;
        if (level == 0)
            continue;
        SetAPen(port, shades[static_cast<std::size_t>(level)]);
        fill(port, {area.x + first, area.y + row, column - first, 1});
        fill(port, {area.right() - column, area.y + row, column - first, 1});
    }
}

// False when the screen has no pens for the edges; nothing is drawn then.
bool draw_soft(RastPort* port, tg_gui_pens& pens, const tg_gui_round_shape& shape)
{
    std::array<std::int32_t, full> shades{};
    for (int level = 1; level < full; ++level) {
        const std::optional<std::int32_t> shade = pens.blended(shape.colour, shape.ground, level);
        if (!shade)
            return false;
        shades[static_cast<std::size_t>(level)] = *shade;
    }
    const coverage& disc = coverage_of(shape.area.height);
    SetAPen(port, shape.pen);
    fill_rows(port, shape.area, [&](int row) { return disc.solid_from(row); });
    for (int row = 0; row < shape.area.height; ++row)
        draw_edges(port, shape.area, disc, row, shades);
    return true;
}

void draw_plain(RastPort* port, std::int32_t pen, const tg_gui_rect& area)
{
    SetAPen(port, pen);
    fill_rows(port, area, [&area](int row) { return tg_gui_round_inset(area.height, row); });
}

}  // namespace

void tg_gui_draw_round(RastPort* port, tg_gui_pens& pens, const tg_gui_round_shape& shape)
{
    const tg_gui_rect& area = shape.area;
    if (area.is_empty())
        return;
    const bool can_be_soft = area.height >= smallest_soft && area.height <= largest_soft && area.width >= area.height;
    if (can_be_soft && draw_soft(port, pens, shape))
        return;
    const std::optional<std::int32_t> rim =
        area.height < smallest_soft ? std::nullopt : pens.blended(shape.colour, shape.ground, 2);
    if (!rim) {
        draw_plain(port, shape.pen, area);
        return;
    }
    draw_plain(port, *rim, area);
    if (const tg_gui_rect inside = area.widened(-1); !inside.is_empty())
        draw_plain(port, shape.pen, inside);
}
