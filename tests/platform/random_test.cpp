/*
 * Checks the random generator's single step against known answers, then the bytes the platform
 * hands out and the seed file it keeps. The first test sets the state itself; the second depends
 * on a data directory in the drawer.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <numeric>
#include <string>

#include "test_drawer.hpp"
#include "tg_hex.hpp"
#include "tg_platform.hpp"
#include "tg_platform_drbg.hpp"

namespace fs = std::filesystem;

// The answers come from another implementation of SHA-256.
TEST(drbg, steps_as_defined)
{
    tg_platform_drbg generator;
    std::iota(generator.state.begin(), generator.state.end(), std::uint8_t{0});
    // One byte more than a SHA-256 digest, so the output needs a second block.
    std::array<std::uint8_t, 33> longer;
    tg_platform_drbg_step(generator, tg_bytes_of("abc"), longer);
    EXPECT_EQ(tg_from_hex<33>("4775d07fc52b14c65479aea791c18f1807ce8aa37166ba07b8cbf2bda0c734c50a"), longer);
    std::array<std::uint8_t, 5> shorter;
    // No input this time. The answer still depends on the step before, because the state has moved
    // on.
    tg_platform_drbg_step(generator, {}, shorter);
    EXPECT_EQ(tg_from_hex<5>("15344429e2"), shorter);
    EXPECT_TRUE(std::ranges::equal(tg_from_hex<32>("73b2d9661cba7fa21527a6b271316e4b383d508be91d31ec291a8896bf97881d"),
                                   generator.state));
}

TEST(random_bytes, leave_a_seed_that_nobody_got)
{
    const test_drawer drawer;
    fs::create_directory("data");
    const fs::path seed_file = drawer.path() / "data/telegram-seed.bin";

    // Asking for no bytes succeeds without creating a seed.
    EXPECT_TRUE(tg_platform_random_bytes({}));
    EXPECT_FALSE(fs::exists(seed_file));

    std::array<std::uint8_t, 64> first{};
    std::array<std::uint8_t, 64> second{};
    EXPECT_TRUE(tg_platform_random_bytes(first));
    const std::string seed = read_file(seed_file);
    EXPECT_TRUE(tg_platform_random_bytes(second));
    EXPECT_NE(first, second);
    EXPECT_EQ(64U, seed.size());
    // The second request leaves the seed file as it was. The seed must also differ from both
    // outputs, or the disk would hold bytes already given out.
    EXPECT_EQ(seed, read_file(seed_file));
    EXPECT_NE(seed, tg_text_of(first));
    EXPECT_NE(seed, tg_text_of(second));
}
