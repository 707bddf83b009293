/*
 * Scales RGB pictures, works out sizes that keep a picture's shape, and dithers single pixels.
 * Small pictures with results worked out by hand pin down the rounding, and larger ones check what
 * has to hold at any ratio. Sizes that are empty, negative or larger than their memory have to be
 * refused.
 */
#include "tg_image_reducer.hpp"

#include <gtest/gtest.h>

#include <vector>

namespace {

// The pixels' red.
std::vector<int> scaled(const std::vector<int>& levels, tg_image_size from, tg_image_size to)
{
    // Green and blue are constant and differ, so a mixed-up channel or an offset that is wrong by
    // a byte shows in the checks below.
    std::vector<std::uint8_t> source;
    for (const int level : levels)
        source.insert(source.end(), {static_cast<std::uint8_t>(level), 0, 7});
    std::vector<std::uint8_t> target(static_cast<std::size_t>(to.bytes()));
    EXPECT_TRUE(tg_image_scale_rgb_bilinear({source, from}, {target, to}));
    std::vector<int> result;
    for (std::size_t i = 0; i < target.size(); i += 3) {
        result.push_back(target[i]);
        EXPECT_EQ(0, target[i + 1]);
        EXPECT_EQ(7, target[i + 2]);
    }
    return result;
}

}  // namespace

TEST(image, is_scaled_from_corner_to_corner)
{
    using levels = std::vector<int>;
    EXPECT_EQ(levels(16, 9), scaled({9}, {1, 1}, {4, 4}));
    // Four pixels become seven, so each step is (4 - 1) / (7 - 1), half a pixel. The sixth lies
    // between 200 and 55, and 127.5 is rounded up to 128.
    EXPECT_EQ(levels({0, 50, 100, 150, 200, 128, 55}), scaled({0, 100, 200, 55}, {4, 1}, {7, 1}));
    EXPECT_EQ(levels({0, 50, 100, 50, 100, 150, 100, 150, 200}), scaled({0, 100, 100, 200}, {2, 2}, {3, 3}));
    EXPECT_EQ(levels({10, 30}), scaled({10, 20, 30}, {1, 3}, {1, 2}));
    // With a single target pixel there is no step to compute; it takes the first corner.
    EXPECT_EQ(levels({10}), scaled({10, 20, 30}, {3, 1}, {1, 1}));
    levels ramp;
    // Each target pixel moves on by 1/200 of a source pixel, so the level rises by exactly 1; an
    // error that adds up would show along the 401 pixels.
    for (int i = 0; i <= 400; ++i)
        ramp.push_back(i <= 200 ? i : 400 - i);
    EXPECT_EQ(ramp, scaled({0, 200, 0}, {3, 1}, {401, 1}));
}

TEST(image, keeps_its_thin_lines_when_it_becomes_smaller)
{
    constexpr tg_image_size from{200, 60};
    std::vector<std::uint8_t> lines(static_cast<std::size_t>(from.bytes()));
    // i / 3 is the pixel, % 200 its column: columns 5, 15, 25 and so on are bright in all rows.
    for (std::size_t i = 0; i < lines.size(); ++i)
        lines[i] = i / 3 % 200 % 10 == 5 ? 240 : 0;
    for (const tg_image_size to : {tg_image_size{190, 60}, {190, 57}, {113, 31}, {100, 30}, {67, 20}}) {
        std::vector<std::uint8_t> smaller(static_cast<std::size_t>(to.bytes()));
        ASSERT_TRUE(tg_image_scale_rgb({lines, from}, {smaller, to}));
        for (int y = 0; y < to.height; ++y)
            for (int line = 5; line < from.width; line += 10) {
                const int x = line * to.width / from.width;
                // A line one pixel wide fills only to.width / 200 of a target pixel, and may be
                // split between two, hence the half. At a width of 100 that asks for 240 * 100 /
                // 200 / 2, or 60.
                EXPECT_GE(smaller[to.offset_of(x, y)], 240 * to.width / from.width / 2) << to.width << ": " << line;
            }
    }
    // An even picture has to stay exactly even, so the weights must add up to a whole although 200
    // / 9 and 60 / 7 aren't whole numbers.
    std::vector<std::uint8_t> even(lines.size(), 251);
    std::vector<std::uint8_t> smaller(std::size_t{3} * 9 * 7);
    ASSERT_TRUE(tg_image_scale_rgb({even, from}, {smaller, {9, 7}}));
    EXPECT_EQ(std::vector<std::uint8_t>(smaller.size(), 251), smaller);
}

TEST(image, is_scaled_only_when_it_is_whole)
{
    std::vector<std::uint8_t> bytes(12);
    const tg_image_out good{bytes, {2, 2}};
    // The 12 bytes hold just 2 x 2 pixels. 65535 x 65535 would need about 12.9 thousand million
    // bytes, more than 32 bits can count.
    for (const tg_image_size size : {tg_image_size{0, 2}, {2, -1}, {3, 2}, {65536, 1}, {65535, 65535}}) {
        EXPECT_FALSE(tg_image_scale_rgb_bilinear({bytes, size}, good)) << size.width;
        EXPECT_FALSE(tg_image_scale_rgb_bilinear(good, {bytes, size})) << size.width;
    }
}

TEST(image, keeps_its_shape_in_a_square)
{
    // The shorter side is rounded down, 800 * 448 / 1200 to 298, but never below 1, as 5000 x 10
    // shows. The product of 2000000000 and 4096 needs 64 bits. Without a size or a limit the
    // result is empty.
    const struct {
        tg_image_size size;
        int longest;
        tg_image_size expected;
    } cases[] = {
        {{30, 20}, 30, {30, 20}},   {{1200, 800}, 448, {448, 298}}, {{800, 1200}, 448, {298, 448}},
        {{900, 900}, 64, {64, 64}}, {{5000, 10}, 100, {100, 1}},    {{2000000000, 1000000000}, 4096, {4096, 2048}},
        {{0, 10}, 100, {0, 0}},     {{10, 10}, 0, {0, 0}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.expected, tg_image_canonical_size(c.size, c.longest)) << c.size.width << " x " << c.size.height;
}

TEST(image, is_dithered_in_a_pattern_of_4_x_4)
{
    // At level 4 the place (0, 0) takes 32 from each channel and (0, 3) adds 28, kept within 0 to
    // 255: 2 becomes 0 and 250 becomes 255. The place (4, 8) equals (0, 0), as the pattern
    // repeats. Levels above 4 act as 4, those below 0 as 0.
    const struct {
        int x;
        int y;
        int level;
        tg_rgb expected;
    } cases[] = {
        {0, 0, 4, {0, 68, 218}},  {4, 8, 4, {0, 68, 218}},  {0, 3, 4, {30, 128, 255}}, {2, 1, 2, {14, 112, 255}},
        {1, 2, 1, {5, 103, 253}}, {0, 0, 0, {2, 100, 250}}, {0, 3, 9, {30, 128, 255}}, {0, 3, -1, {2, 100, 250}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.expected, tg_image_ordered_dither_rgb_level({2, 100, 250}, c.x, c.y, c.level))
            << c.x << ", " << c.y << " at " << c.level;
}
