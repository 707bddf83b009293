/*
 * Turns stripped thumbnails into whole JPEG files, decodes them and blends avatars into a round
 * shape. A stripped thumbnail is a 1, the height, the width and the picture's data; expanding puts
 * 623 bytes of header before the data and 2 bytes of end mark behind it. The expected numbers are
 * exact, so any change of rounding shows.
 */
#include "tg_avatar.hpp"

#include <gtest/gtest.h>

#include "test_hex.hpp"
#include "test_mosaic.hpp"
#include "tg_image_jpeg.hpp"

TEST(thumbnail, becomes_a_whole_file)
{
    std::vector<std::uint8_t> thumbnail{1, 30, 40, 0xAB};
    std::vector<std::uint8_t> room(626);
    // The room is just enough: 623 bytes of header, 1 of data and the end mark FF D9 make 626.
    // Height and width are patched into the header at 164 and 166.
    const tg_bytes_in file = tg_avatar_expand_stripped(thumbnail, room);
    ASSERT_EQ(626U, file.size());
    EXPECT_EQ(30, file[164]);
    EXPECT_EQ(40, file[166]);
    EXPECT_EQ(0xAB, file[623]);
    EXPECT_EQ(0xFF, file[624]);
    EXPECT_EQ(0xD9, file[625]);

    room.resize(625);
    EXPECT_TRUE(tg_avatar_expand_stripped(thumbnail, room).empty());
    // Without any data the file needs 625 bytes, which is what the room has left.
    thumbnail.resize(3);
    EXPECT_EQ(625U, tg_avatar_expand_stripped(thumbnail, room).size());
    thumbnail[0] = 2;
    EXPECT_TRUE(tg_avatar_expand_stripped(thumbnail, room).empty());
    EXPECT_TRUE(tg_avatar_expand_stripped(tg_bytes_in(thumbnail).first(2), room).empty());
}

TEST(thumbnail, is_decoded_up_to_278_bytes)
{
    std::vector<std::uint8_t> thumbnail{1, 32, 32};
    const std::vector<std::uint8_t> file = mosaic(32, 32);
    // Cutting off header and end mark makes a thumbnail of the mosaic. Its four tiles of 16 x 16
    // become one pixel each.
    thumbnail.insert(thumbnail.end(), file.begin() + 623, file.end() - 2);
    std::array<std::uint8_t, 12> rgb{};
    EXPECT_TRUE(tg_avatar_decode_stripped(thumbnail, {rgb, {2, 2}}));
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(mosaic_level(i), rgb[static_cast<std::size_t>(3 * i)]) << i;
    // What follows the picture does no harm.
    thumbnail.resize(278);
    EXPECT_TRUE(tg_avatar_decode_stripped(thumbnail, {rgb, {2, 2}}));
    thumbnail.resize(279);
    EXPECT_FALSE(tg_avatar_decode_stripped(thumbnail, {rgb, {2, 2}}));
}

// The colours of its middle row, as libjpeg shows them.
TEST(thumbnail, shows_the_same_everywhere)
{
    // The first bytes are 01, 17 and 28 in hex: the mark, 23 rows and 40 columns.
    const std::vector<std::uint8_t> thumbnail = bytes_of_hex(
        "01172892e2f020082991c8b8c9a8d2113ca5bb54924207028d2d67d44ef2f722c61026900ed56262b0c41475a6451794a58d"
        "562cd34ded4aca6fdd65db9744f6248d49f9a8a7b1d8b8a2ab96537723d9d5a9ef5c48d1a0873de989233364d1454a93f799"
        "a5928368279ce368a9ad90245b8f5a28ab9c528e9d8ca304d2187e77a28a2b9e73942c930a92717647");
    std::vector<std::uint8_t> room(900);
    std::array<std::uint8_t, 3 * 40 * 23> rgb{};
    ASSERT_TRUE(
        tg_image_decode_jpeg_scaled(tg_avatar_expand_stripped(thumbnail, room), {rgb, {40, 23}}, {.largest_side = 40}));
    std::array<std::vector<std::uint8_t>, 3> channels;
    // Row 11 of 0 to 22 starts at byte 1320; its bytes are dealt out to red, green and blue in
    // turn.
    for (std::size_t i = 0; i < 3 * 40; ++i)
        channels[i % 3].push_back(rgb[3 * 40 * 11 + i]);
    EXPECT_EQ("cdb47e705b73717d87849188998f9994dadbb8ccb8c6c5c1b9a48f765967617254597276938b9d97", hex_of(channels[0]));
    EXPECT_EQ("7c6346384a628692a9a69a9173694e49202143578795989468532c131624495a9ea39fa38f876d67", hex_of(channels[1]));
    EXPECT_EQ("69505f518098a1ad918e7b72887ea09b8f9092a6b4c2bfbba38e7f667583a7b8696e787c837b7d77", hex_of(channels[2]));
}

TEST(avatar, is_a_circle_with_a_soft_edge)
{
    // Black on the left, white on the right, drawn over grey.
    const std::array<std::uint8_t, 12> picture{0, 0, 0, 255, 255, 255, 0, 0, 0, 255, 255, 255};
    const auto at = [&](int x, int y, tg_image_size box) {
        tg_rgb pixel{100, 100, 100};
        tg_gui_rgb_avatar_pixel({picture, {2, 2}}, box, x, y, pixel);
        EXPECT_EQ((tg_rgb{pixel.red, pixel.red, pixel.red}), pixel);
        return static_cast<int>(pixel.red);
    };
    std::string rows = "\n";
    // Pixels are mapped by their centres: column x shows (x + 0.5) / 4 - 0.5, kept within 0 to 1,
    // times 255. So column 2 has 0.125, or 31, and column 4 has 0.625, or 159.
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x)
            rows += std::to_string(at(x, y, {8, 8})) + (x < 7 ? " " : "\n");
    EXPECT_EQ(R"(
100 78 50 95 157 188 133 100
78 3 31 95 159 223 250 133
28 0 31 95 159 223 255 211
3 0 31 95 159 223 255 250
3 0 31 95 159 223 255 250
28 0 31 95 159 223 255 211
78 3 31 95 159 223 250 133
100 78 50 95 157 188 133 100
)",
              rows);
    // In a wide box it stays round.
    EXPECT_EQ(100, at(2, 0, {12, 8}));
    // The circle starts at column 2, but the picture spans all 12 columns. Here it is already 21
    // instead of 0, which lifts the 78 of the square box to 82.
    EXPECT_EQ(82, at(3, 0, {12, 8}));
}
