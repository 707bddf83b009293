// From a JPEG block's 64 frequencies to its samples: the inverse cosine transform.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

// Samples are from -128 to 127 here.
struct tg_jpeg_frequencies {
    std::array<std::int16_t, 64> values{};  // by row and column, the slowest first
    // All bits of the places where one isn't 0. Most blocks use few columns and rows: at places below
    // 8, for instance, only the first row.
    std::size_t places = 0;

    void clear()
    {
        std::fill_n(values.begin(), (places | 7) + 1, std::int16_t{0});
        places = 0;
    }
};

// The nearest number from 0 to 255, for those from -384 on. Only damaged pictures lead beyond the
// table's end; they begin again, and get some colour.
inline constexpr unsigned tg_jpeg_first_limit = 384;
inline constexpr auto tg_jpeg_limits = [] {
    std::array<std::uint8_t, 1024> limits{};
    for (int i = 0; i < 1024; ++i)
        limits[static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(i < 384 ? 0 : i < 640 ? i - 384 : 255);
    return limits;
}();

// How often the number of columns and of rows is halved: 0 to 3 times, from 8 down to 1.
struct tg_jpeg_reduction {
    int across = 0;
    int down = 0;
};

// Writes the block's samples, now from 0 to 255, into rows that begin `stride` bytes apart. A
// sample of a reduced block is the mean of those that it stands for.
void tg_jpeg_transform(const tg_jpeg_frequencies& frequencies, tg_jpeg_reduction reduction, std::uint8_t* samples,
                       std::size_t stride);
