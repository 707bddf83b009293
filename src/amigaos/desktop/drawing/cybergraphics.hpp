// What the program calls of cybergraphics: colours of pixels, without pens. The library opens
// only where the screen is deep enough for that.
#pragma once

#include <cstdint>

#include "graphics.hpp"

// ISCYBERGFX is 0 or 1.
enum cyber_attribute { CYBRMATTR_DEPTH, CYBRMATTR_ISCYBERGFX };
std::uint32_t GetCyberMapAttr(const BitMap* bitmap, cyber_attribute attribute);

// Three bytes for a pixel: red, green, blue.
enum pixel_format { RECTFMT_RGB };

// Both give the number of pixels that they carried over: 0 when the bitmap can't do it. What was
// written reads back just the same.
std::uint32_t WritePixelArray(const std::uint8_t* pixels, std::int32_t from_x, std::int32_t from_y,
                              std::int32_t bytes_per_row, RastPort* port, std::int32_t x, std::int32_t y,
                              std::int32_t width, std::int32_t height, pixel_format format);
std::uint32_t ReadPixelArray(std::uint8_t* pixels, std::int32_t to_x, std::int32_t to_y, std::int32_t bytes_per_row,
                             const RastPort* port, std::int32_t x, std::int32_t y, std::int32_t width,
                             std::int32_t height, pixel_format format);
