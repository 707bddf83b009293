#include "tg_gui_photo_cache.hpp"

#include <gtest/gtest.h>

#include <string>
#include <vector>

// The window's own.
struct tg_gui_photo_slot {};

TEST(photo_files, are_removed_from_the_oldest_on)
{
    constexpr std::uint32_t megabyte = 1 << 20;
    std::vector<tg_gui_photo_cache_entry> files{
        {.size = 20 * megabyte, .date = {10, 5, 7}},
        {.size = 40 * megabyte, .date = {9, 800, 0}, .remove = true},
        {.size = 30 * megabyte, .date = {10, 5, 6}},
    };
    const auto plan = [&](std::uint64_t limit, std::uint32_t most = 0) {
        const tg_gui_photo_cache_plan result = tg_gui_photo_cache_prune_plan(files, limit * megabyte, most);
        std::string text = std::to_string(result.removed) + " of";
        for (const tg_gui_photo_cache_entry& file : files)
            text += file.remove ? " x" : " -";
        return text + ", " + std::to_string(result.size_left / megabyte);
    };
    EXPECT_EQ("0 of - - -, 90", plan(0));
    EXPECT_EQ("0 of - - -, 90", plan(90));
    EXPECT_EQ("1 of - x -, 50", plan(50));
    EXPECT_EQ("2 of - x x, 20", plan(40));
    EXPECT_EQ("1 of - x -, 50", plan(40, 1));
    files[1].keep = true;
    EXPECT_EQ("1 of - - x, 60", plan(60));
    EXPECT_EQ("2 of x - x, 40", plan(1));
    for (tg_gui_photo_cache_entry& file : files)
        file.size = 0xFFFFFFFF;
    EXPECT_EQ("1 of - - x, 8191", plan(10000));
}

TEST(photo_slot, that_was_used_the_longest_time_ago_is_next)
{
    using enum tg_gui_photo_slot_state;
    std::vector<tg_gui_photo_slot_use> slots{
        {ready, true, 1}, {working, false, 2}, {ready, false, 4}, {failed, false, 3}, {ready, false, 3}};
    EXPECT_EQ(3U, tg_gui_photo_cache_choose_slot(slots));
    slots[4].state = free;
    EXPECT_EQ(4U, tg_gui_photo_cache_choose_slot(slots));
    slots.resize(2);
    EXPECT_EQ(std::nullopt, tg_gui_photo_cache_choose_slot(slots));
}

TEST(photo_gate, lets_one_photo_through_at_a_time)
{
    const tg_gui_photo_slot slots[2];
    const tg_gui_photo_decode_job first{&slots[0], 7, 0};
    const tg_gui_photo_decode_job second{&slots[1], 7, 0};
    const tg_gui_photo_decode_job in_viewer{&slots[0], 7, 1};
    tg_gui_photo_decode_gate gate;
    EXPECT_FALSE(tg_gui_photo_decode_gate_acquire(gate, {}));
    EXPECT_TRUE(tg_gui_photo_decode_gate_acquire(gate, first));
    EXPECT_TRUE(tg_gui_photo_decode_gate_acquire(gate, first));
    for (const tg_gui_photo_decode_job& other : {second, in_viewer, {&slots[0], 8, 0}}) {
        EXPECT_FALSE(tg_gui_photo_decode_gate_acquire(gate, other));
        EXPECT_FALSE(tg_gui_photo_decode_gate_owns(gate, other));
    }
    EXPECT_TRUE(tg_gui_photo_decode_gate_owns(gate, first));
    tg_gui_photo_decode_gate_release(gate, &slots[1]);
    EXPECT_TRUE(tg_gui_photo_decode_gate_owns(gate, first));
    tg_gui_photo_decode_gate_release(gate, &slots[0]);
    EXPECT_TRUE(tg_gui_photo_decode_gate_acquire(gate, second));
    tg_gui_photo_decode_gate_reset(gate);
    EXPECT_TRUE(tg_gui_photo_decode_gate_acquire(gate, in_viewer));
}

TEST(photo_pace, keeps_a_step_near_its_time)
{
    const struct {
        std::uint32_t budget;
        std::uint32_t elapsed_ms;
        std::uint32_t expected;
    } cases[] = {{192, 50, 384}, {192, 59, 384},  {192, 60, 192}, {192, 120, 192}, {192, 121, 96},
                 {600, 0, 1024}, {1024, 0, 1024}, {64, 500, 64},  {100, 500, 64}};
    for (const auto& c : cases) {
        tg_gui_photo_pace pace = tg_gui_photo_pace_init({64, c.budget, 1024, 120});
        EXPECT_EQ(c.budget != c.expected, tg_gui_photo_pace_observe(pace, c.elapsed_ms)) << c.elapsed_ms;
        EXPECT_EQ(c.expected, pace.budget) << c.elapsed_ms;
    }
    const auto limited = [](const tg_gui_photo_pace& wanted) {
        const tg_gui_photo_pace pace = tg_gui_photo_pace_init(wanted);
        return std::vector{pace.minimum, pace.budget, pace.maximum, pace.target_ms};
    };
    EXPECT_EQ((std::vector<std::uint32_t>{1, 1, 1, 1}), limited({0, 5, 0, 0}));
    EXPECT_EQ((std::vector<std::uint32_t>{8, 8, 8, 9}), limited({8, 5, 7, 9}));
}

TEST(photo_previews, are_counted_when_they_changed)
{
    EXPECT_EQ(2, tg_gui_photo_preview_prepare_all(5, [](int i) { return i % 2 == 1; }));
    EXPECT_EQ(0, tg_gui_photo_preview_prepare_all(-1, [](int) { return true; }));
}
