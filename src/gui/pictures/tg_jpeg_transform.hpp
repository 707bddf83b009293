// From a JPEG block's 64 frequencies to its samples: the inverse cosine transform.
#pragma once

#include <array>
#include <cstdint>

// By row and column, the slowest first. Samples are from -128 to 127 here.
using tg_jpeg_frequencies = std::array<std::int16_t, 64>;

inline constexpr auto tg_jpeg_limits = [] {
    std::array<std::uint8_t, 1024> limits{};
    for (int i = 0; i < 1024; ++i)
        limits[static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(i < 384 ? 0 : i < 640 ? i - 384 : 255);
    return limits;
}();

// The nearest number from 0 to 255. Only damaged pictures have numbers below -384 or above 639,
// which become any.
inline std::uint8_t tg_jpeg_limited(int value)
{
    return tg_jpeg_limits[static_cast<unsigned>(value + 384) % 1024];
}

// How often the number of columns and of rows is halved: 0 to 3 times, from 8 down to 1.
struct tg_jpeg_reduction {
    int across = 0;
    int down = 0;
};

// Writes the block's samples, now from 0 to 255, into rows that begin `stride` bytes apart. A
// sample of a reduced block is the mean of those that it stands for.
void tg_jpeg_transform(const tg_jpeg_frequencies& frequencies, tg_jpeg_reduction reduction, std::uint8_t* samples,
                       std::size_t stride);
