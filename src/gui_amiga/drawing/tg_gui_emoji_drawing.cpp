/*
 * Paints one emoji in a square, either in true colours or with the pens that tg_gui_emoji_pens has
 * found. Both ways read their pixels through scaled_glyph, where index 0 leaves the ground as it
 * is and colours count from 1. Both gather equal or painted neighbours of a row into runs, which
 * saves calls to the system.
 */
#include "tg_gui_emoji_drawing.hpp"

namespace {

// An emoji of the sheet that suits a square best, as it fills that. The nearest pixel counts.
class scaled_glyph {
public:
    scaled_glyph(std::uint32_t sheet_index, std::int32_t size) : size_(size)
    {
        // The largest that isn't larger.
        const auto offer = [this](const auto& glyph) {
            // The first offer is taken whatever its size, so there is a glyph even for tiny
            // squares. Later ones replace it only if they fit, which is why they have to be
            // offered from the smallest to the largest.
            if (side_ != 0 && glyph.side > size_)
                return;
            indices_ = glyph.indices;
            side_ = glyph.side;
        };
        offer(tg_emoji_sheet_pixels[sheet_index]);
        offer(tg_emoji_sheet_middle[sheet_index]);
        offer(tg_emoji_sheet_large[sheet_index]);
    }

    std::uint8_t at(std::int32_t column, std::int32_t row) const
    {
        // The row is rounded down before it is multiplied by the side. With a side of 16 shown at
        // 24, row 5 and column 10 give 3 and 6, so the index is 3 * 16 + 6 = 54.
        return indices_[static_cast<std::size_t>(row * side_ / size_ * side_ + column * side_ / size_)];
    }

private:
    std::span<const std::uint8_t> indices_;
    std::int32_t side_ = 0;
    std::int32_t size_;
};

void draw_run(const tg_gui_emoji_pens::shade& shade, RastPort* port, std::int32_t from, std::int32_t to, std::int32_t y)
{
    SetAPen(port, shade.pen);
    if (!shade.second) {
        RectFill(port, from, y, to - 1, y);
        return;
    }
    for (std::int32_t x = from; x < to; ++x) {
        // The parity is that of the port's coordinates, not of the emoji's, so the pattern goes on
        // unbroken between runs and rows.
        SetAPen(port, (x + y) % 2 == 0 ? shade.pen : *shade.second);
        WritePixel(port, x, y);
    }
}

}  // namespace

bool tg_gui_emoji_draw_rgb(tg_gui_true_colour& true_colour, tg_gui_target& target, bool is_window,
                           std::uint32_t sheet_index, std::int32_t x, std::int32_t y, std::int32_t size)
{
    constexpr std::int32_t largest = 256;
    if (!true_colour.is_on() || size > largest)
        return false;
    const tg_gui_rect seen = target.whole().meeting({x, y, size, size});
    if (seen.is_empty())
        return true;
    if (!true_colour.works(target, is_window, seen.x, seen.y))
        return false;
    const scaled_glyph pixels(sheet_index, size);
    std::array<std::uint8_t, 3 * largest> run;
    for (std::int32_t row = seen.y; row < seen.bottom(); ++row) {
        std::size_t length = 0;
        // One column past the right edge is visited as if it were index 0, so that a run which
        // reaches the edge is written as well.
        for (std::int32_t column = seen.x; column <= seen.right(); ++column) {
            const std::uint8_t index = column < seen.right() ? pixels.at(column - x, row - y) : std::uint8_t{0};
            if (index > 0) {
                const tg_rgb colour = tg_emoji_sheet_palette[index - std::size_t{1}];
                for (const std::uint8_t component : {colour.red, colour.green, colour.blue})
                    run[length++] = component;
            } else if (length > 0) {
                const auto width = static_cast<std::int32_t>(length / 3);
                if (!tg_gui_true_colour::write_pixels(target, {column - width, row, width, 1},
                                                      std::span(run).first(length)))
                    return false;
                length = 0;
            }
        }
    }
    return true;
}

void tg_gui_emoji_draw_pens(const tg_gui_emoji_pens& pens, const tg_gui_target& target, std::uint32_t sheet_index,
                            std::int32_t x, std::int32_t y, std::int32_t size)
{
    const scaled_glyph pixels(sheet_index, size);
    SetDrMd(target.port, JAM1);
    for (std::int32_t row = 0; row < size; ++row)
        for (std::int32_t column = 0; column < size;) {
            const std::int32_t first = column;
            const std::uint8_t index = pixels.at(column, row);
            while (column < size && pixels.at(column, row) == index)
                ++column;
            if (index > 0)
                draw_run(pens.of(index), target.port, target.x + x + first, target.x + x + column, target.y + y + row);
        }
}
