// Pictures in memory: three bytes a pixel (red, green, blue), the rows from top to bottom with
// nothing between them.
#pragma once

#include "tg_bytes.hpp"

struct tg_rgb {
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;
    bool operator==(const tg_rgb&) const = default;
};

struct tg_image_size {
    int width = 0;
    int height = 0;

    constexpr bool is_empty() const { return width < 1 || height < 1; }
    constexpr bool fits(int side) const { return width <= side && height <= side; }
    constexpr bool is_within(const tg_image_size& other) const
    {
        return width <= other.width && height <= other.height;
    }
    // What a picture of this size takes, which may be more than the memory has addresses.
    constexpr std::uint64_t bytes() const
    {
        return std::uint64_t{3} * static_cast<std::uint32_t>(width) * static_cast<std::uint32_t>(height);
    }
    // Where a pixel's bytes begin.
    constexpr std::size_t offset_of(int x, int y) const
    {
        return 3 * (static_cast<std::size_t>(y) * static_cast<std::size_t>(width) + static_cast<std::size_t>(x));
    }
    bool operator==(const tg_image_size&) const = default;
};

// A picture handed in, and the room for one.
struct tg_image_in {
    tg_bytes_in rgb;
    tg_image_size size;
};
struct tg_image_out {
    tg_bytes_out rgb;
    tg_image_size size;

    operator tg_image_in() const { return {rgb, size}; }
};

// Whether each side has 1 to 65,535 pixels and their bytes are all there.
bool tg_image_is_whole(tg_image_in image);

// The largest size of the same shape whose sides have no more than `longest` pixels; never a larger one than
// the picture's own. An empty size when there is none.
tg_image_size tg_image_canonical_size(tg_image_size size, int longest);

// The corners of both pictures cover each other; what lies between four pixels is mixed from
// them. False when one of them isn't whole.
[[nodiscard]] bool tg_image_scale_rgb_bilinear(tg_image_in from, tg_image_out to);

// Prepares a pixel for a screen with few colours: a pattern of 4 x 4 pixels makes neighbours fall
// to different ones. Level 4 is the strongest, 0 changes nothing.
tg_rgb tg_image_ordered_dither_rgb_level(tg_rgb colour, int x, int y, int level);
