// JPEG pictures of grey tiles, made without a library, so that they can be decoded anywhere.
#pragma once

#include <vector>

#include "tg_avatar.hpp"

// Each tile has 16 x 16 pixels, as a block of the picture has. Its grey is 5 levels away from its
// neighbour's on the left, up to 7 times that.
inline int mosaic_level(int tile)
{
    return 128 + 5 * (tile % 8);
}

inline std::vector<std::uint8_t> mosaic(int width, int height)
{
    // Thumbnails have the header that is needed, except that their sides are shorter.
    constexpr std::array<std::uint8_t, 3> empty_thumbnail{1, 1, 1};
    std::vector<std::uint8_t> file(625);
    tg_avatar_expand_stripped(empty_thumbnail, file);
    tg_store_big(&file[163], static_cast<std::uint16_t>(height));
    tg_store_big(&file[165], static_cast<std::uint16_t>(width));
    file.resize(623);

    unsigned bits = 1;
    const auto put = [&](const char* digits) {
        for (; *digits != '\0'; ++digits) {
            if (*digits != ' ')
                bits = bits << 1 | (*digits == '1' ? 1U : 0U);
            if (bits >= 256) {
                file.push_back(static_cast<std::uint8_t>(bits));
                bits = 1;
            }
        }
    };
    const int tiles = (width + 15) / 16 * ((height + 15) / 16);
    for (int tile = 0; tile < tiles; ++tile) {
        // How much brighter the first quarter is than the last tile was, and no more than that.
        put(tile == 0 ? "00 1010" : tile % 8 == 0 ? "100 000 1010" : "010 1 1010");
        put("00 1010 00 1010 00 1010");
        // No colours.
        put("00 00 00 00");
    }
    put("1111111");
    file.insert(file.end(), {0xFF, 0xD9});
    return file;
}
