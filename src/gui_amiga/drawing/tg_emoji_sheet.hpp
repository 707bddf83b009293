// Pictures of the emoji that have two-byte codes in the window's text, in the order of
// `tg_emoji_sheet_codepoints`. They are made from an emoji font while the program is built
// (emoji_sheet/main.cpp).
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "tg_image.hpp"

inline constexpr int tg_emoji_side = 16;

// Row by row; 0 is transparent, n is colour n - 1 of the palette.
using tg_emoji_glyph = std::array<std::uint8_t, tg_emoji_side * tg_emoji_side>;
extern const std::array<tg_emoji_glyph, 147> tg_emoji_sheet_pixels;
extern const std::array<tg_rgb, 255> tg_emoji_sheet_palette;
