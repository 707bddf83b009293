// Pictures of the emoji that have two-byte codes in the window's text, in the order of
// `tg_emoji_sheet_codepoints`. They are made from an emoji font while the program is built
// (emoji_sheet/main.cpp).
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "tg_image.hpp"

// Row by row; 0 is transparent, n is colour n - 1 of the palette.
template <int pixels>
struct tg_emoji_glyph {
    static constexpr int side = pixels;
    std::array<std::uint8_t, std::size_t{side} * side> indices;
};
extern const std::array<tg_emoji_glyph<16>, 147> tg_emoji_sheet_pixels;
// The same for larger letters.
extern const std::array<tg_emoji_glyph<24>, 147> tg_emoji_sheet_middle;
extern const std::array<tg_emoji_glyph<32>, 147> tg_emoji_sheet_large;
extern const std::array<tg_rgb, 255> tg_emoji_sheet_palette;
