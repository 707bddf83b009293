/*
 * Checks, measures, scales and dithers pictures with integers alone. The bilinear scaler works
 * through the target in strips of columns, and for each channel of a pixel mixes twice along the
 * rows and once between them. The offsets are not checked again on the way, so tg_image_is_whole
 * has to pass for both pictures before a pixel is touched.
 */
#include "tg_image.hpp"

namespace {

constexpr int largest_side = 65535;
constexpr int whole = 65536;

// A place between two pixels of a row or column: the first of them, the next one, and how near
// it is to that one, in parts of 65,536.
struct place {
    int first;
    int second;
    std::uint32_t nearness;
};

place place_of(int index, int from_length, int to_length)
{
    // A target of one pixel would mean a division by 0 steps. It takes the first pixel, and a
    // source of one pixel is simply repeated.
    if (from_length == 1 || to_length == 1)
        return {0, 0, 0};
    const auto steps = static_cast<std::uint32_t>(to_length - 1);
    // Sides of up to 65,535 make this at most 65,534 times 65,534, which just fits into 32 bits. A
    // higher limit for the sides would need a wider type here.
    const auto position = static_cast<std::uint32_t>(index) * static_cast<std::uint32_t>(from_length - 1);
    const int first = static_cast<int>(position / steps);
    const std::uint64_t rest = position % steps;
    // From 3 pixels to 5, index 1 has position 2 of 4 steps: first is 0, and nearness is 32,768,
    // halfway to pixel 1. The last index lands on the last pixel, where second must not go past
    // the end. The rest has 64 bits because its product with 65,536 can outgrow 32.
    return {first, std::min(first + 1, from_length - 1), static_cast<std::uint32_t>(rest * whole / steps)};
}

std::uint32_t mix(std::uint32_t first, std::uint32_t second, std::uint32_t nearness)
{
    // Half of the whole is added so that the division rounds to the nearest value. With channels
    // up to 255, the sum stays within 32 bits.
    return (first * (whole - nearness) + second * nearness + whole / 2) / whole;
}

void scale_row(tg_image_in from, const place& row, std::span<const place> columns, std::uint8_t* out)
{
    const std::uint8_t* const upper = from.rgb.data() + from.size.offset_of(0, row.first);
    const std::uint8_t* const lower = from.rgb.data() + from.size.offset_of(0, row.second);
    for (const place& column : columns) {
        for (int channel = 0; channel < 3; ++channel) {
            const int first = 3 * column.first + channel;
            const int second = 3 * column.second + channel;
            const std::uint32_t above = mix(upper[first], upper[second], column.nearness);
            const std::uint32_t below = mix(lower[first], lower[second], column.nearness);
            *out++ = static_cast<std::uint8_t>(mix(above, below, row.nearness));
        }
    }
}

// What is added to a pixel, by its row and column modulo 4.
constexpr std::array<std::array<int, 4>, 4> bayer{{
    {-8, 0, -6, 2},
    {4, -4, 6, -2},
    {-5, 3, -7, 1},
    {7, -1, 5, -3},
}};

}  // namespace

bool tg_image_is_whole(tg_image_in image)
{
    // The sides are checked before bytes(), which would take a negative one for a huge number. A
    // buffer larger than needed is accepted.
    return !image.size.is_empty() && image.size.fits(largest_side) && image.rgb.size() >= image.size.bytes();
}

tg_image_size tg_image_canonical_size(tg_image_size size, int longest)
{
    if (size.is_empty() || longest < 1)
        return {};
    if (size.fits(longest))
        return size;
    const std::int64_t longer = std::max(size.width, size.height);
    // Rounds down, but never to 0: 3000 x 2000 with a longest side of 1024 becomes 1024 x 682, and
    // a very thin picture keeps one pixel.
    const auto reduced = [&](int side) { return std::max(static_cast<int>(side * std::int64_t{longest} / longer), 1); };
    return {reduced(size.width), reduced(size.height)};
}

bool tg_image_scale_rgb_bilinear(tg_image_in from, tg_image_out to)
{
    if (!tg_image_is_whole(from) || !tg_image_is_whole(to))
        return false;
    // The columns' places are the same in each row. They are kept for some columns at a time.
    std::array<place, 256> room;
    // The fixed room spares an allocation for wide targets. One of 300 columns is done in two
    // strips, of 256 and 44, each over all rows.
    for (int left = 0; left < to.size.width; left += static_cast<int>(room.size())) {
        const auto rest = static_cast<std::size_t>(to.size.width - left);
        const std::span columns = std::span(room).first(std::min(room.size(), rest));
        int x = left;
        for (place& column : columns)
            column = place_of(x++, from.size.width, to.size.width);
        for (int y = 0; y < to.size.height; ++y) {
            const place row = place_of(y, from.size.height, to.size.height);
            scale_row(from, row, columns, to.rgb.data() + to.size.offset_of(left, y));
        }
    }
    return true;
}

tg_rgb tg_image_ordered_dither_rgb_level(tg_rgb colour, int x, int y, int level)
{
    // The change lies between -32 and 28 at level 4. The coordinates become unsigned so that a
    // negative one still gives an index from 0 to 3.
    const int change = bayer[static_cast<unsigned>(y) % 4][static_cast<unsigned>(x) % 4] * std::clamp(level, 0, 4);
    const auto changed = [&](int channel) { return static_cast<std::uint8_t>(std::clamp(channel + change, 0, 255)); };
    return {changed(colour.red), changed(colour.green), changed(colour.blue)};
}
