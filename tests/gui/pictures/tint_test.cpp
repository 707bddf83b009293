#include "tg_avatar_tint.hpp"

#include <gtest/gtest.h>

#include <array>

namespace {

constexpr tg_rgb grey(int level)
{
    const auto channel = static_cast<std::uint8_t>(level);
    return {channel, channel, channel};
}

constexpr tg_rgb brown{130, 80, 50};
constexpr std::array palette{grey(90), tg_rgb{200, 130, 90}, grey(0), tg_rgb{200, 130, 90}};
constexpr std::array no_greys{false, true, false, true};

}  // namespace

TEST(tint, counts_more_than_brightness)
{
    EXPECT_EQ(0U, tg_avatar_nearest(brown, palette)->index);
    EXPECT_EQ(40U * 40 + 10 * 10 + 40 * 40, tg_avatar_nearest(brown, palette)->distance);
    EXPECT_EQ(1U, tg_avatar_nearest_tint({150, 80, 40}, palette)->index);
    EXPECT_EQ(1U, tg_avatar_nearest_tint(grey(0), palette, no_greys)->index);
    EXPECT_FALSE(tg_avatar_nearest(brown, {}));
    constexpr std::array<bool, 4> none{};
    EXPECT_FALSE(tg_avatar_nearest_tint(brown, palette, none));
    EXPECT_EQ(40U * 40, tg_avatar_tint_distance(grey(10), grey(50)));
    EXPECT_EQ(3U * (43 * 43 + 127 * 127) + 76 * 76, tg_avatar_tint_distance(grey(0), {255, 0, 0}));
}

TEST(tint, between_two_colours_is_made_of_both)
{
    constexpr std::array greys{grey(0), grey(50), grey(90), grey(255)};
    const auto pair = [&](int level, std::size_t candidates) {
        const auto best = tg_avatar_best_tint_pair(grey(level), greys, {}, candidates);
        return best ? std::array{best->first, best->second, std::size_t{best->distance}}
                    : std::array<std::size_t, 3>{9, 9, 9};
    };
    EXPECT_EQ((std::array<std::size_t, 3>{1, 2, 0}), pair(70, 8));
    EXPECT_EQ((std::array<std::size_t, 3>{1, 3, 9}), pair(150, 8));
    EXPECT_EQ((std::array<std::size_t, 3>{9, 9, 9}), pair(70, 1));
}

TEST(tint, groups_are_led_by_their_heaviest_colour)
{
    const std::array tints{
        tg_avatar_tint{grey(140), 4}, tg_avatar_tint{grey(139), 5},  tg_avatar_tint{grey(100), 10},
        tg_avatar_tint{grey(100), 0}, tg_avatar_tint{grey(255), 16},
    };
    const auto check = [&](std::size_t most, std::vector<int> levels, std::vector<std::uint32_t> weights,
                           std::vector<int> group_of) {
        const tg_avatar_tint_grouping result = tg_avatar_tint_groups(tints, 1600, most);
        ASSERT_EQ(levels.size(), result.count);
        for (std::size_t i = 0; i < result.count; ++i) {
            EXPECT_EQ(grey(levels[i]), result.groups[i].colour) << i;
            EXPECT_EQ(weights[i], result.groups[i].weight) << i;
        }
        for (std::size_t i = 0; i < tints.size(); ++i)
            EXPECT_EQ(group_of[i], result.group_of[i] ? *result.group_of[i] : -1) << i;
    };
    // 139 is just near enough to 100, and 140 isn't.
    check(64, {255, 113, 140}, {16, 15, 4}, {2, 1, 1, -1, 0});
    // The third one has to go to the nearest group.
    check(2, {119, 255}, {19, 16}, {0, 0, 0, -1, 1});
}
