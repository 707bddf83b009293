/*
 * Checks how a place that someone typed becomes two whole numbers in millionths of a degree, how
 * these are shown, and how they travel as the raw bits of a double. The parser gets a table of
 * texts, the formatter a few pairs, and the two conversions are run one after the other to see
 * that nothing is lost.
 */
#include "tg_location.hpp"

#include <gtest/gtest.h>

#include <bit>

TEST(location, is_read_as_people_type_it)
{
    struct typed_case {
        std::string_view text;
        std::optional<tg_location> wanted;
    };
    // Digits behind the sixth are dropped, not rounded: 0.12345678 gives 123456. The bounds 90 and
    // -180 still pass, but 90.000001 does not. 18446744073709551616 is two to the 64th, which
    // would wrap to a valid 0 in an unchecked 64-bit sum.
    for (const typed_case& c : {
             typed_case{"52.5200, 13.4050", tg_location{52520000, 13405000}},
             typed_case{"52.52;13.405", tg_location{52520000, 13405000}},
             typed_case{" -33.8688\t151.2093 \r\n", tg_location{-33868800, 151209300}},
             typed_case{"0.12345678 +.5", tg_location{123456, 500000}},
             typed_case{"5. 6", tg_location{5000000, 6000000}},
             typed_case{"90, -180", tg_location{90000000, -180000000}},
             typed_case{"91, 0", std::nullopt},
             typed_case{"90.000001, 0", std::nullopt},
             typed_case{"18446744073709551616, 0", std::nullopt},
             typed_case{"1.5, 2.5x", std::nullopt},
             typed_case{"52.5200", std::nullopt},
             typed_case{"., 1", std::nullopt},
             typed_case{"", std::nullopt},
         })
        EXPECT_EQ(c.wanted, tg_mtproto_parse_coordinates(c.text)) << c.text;
}

TEST(location, is_shown_to_the_metre)
{
    EXPECT_EQ("-33.86882, 151.20930", tg_mtproto_format_coordinates({-33868820, 151209300}));
    EXPECT_EQ("0.00000, 0.00000", tg_mtproto_format_coordinates({0, 0}));
    // Five of the six digits are shown and the last one is rounded: 89999996 becomes 90.00000.
    EXPECT_EQ("90.00000, -179.99999", tg_mtproto_format_coordinates({89999996, -179999990}));
}

TEST(location, comes_back_from_a_double_as_it_was)
{
    EXPECT_EQ(std::bit_cast<std::uint64_t>(52.52), tg_mtproto_double_from_micro(52520000));
    int wrong = 0;
    for (std::int32_t micro = -180000000; micro <= 180000000; micro += 997)
        wrong += tg_mtproto_double_to_micro(tg_mtproto_double_from_micro(micro)) == micro ? 0 : 1;
    EXPECT_EQ(0, wrong);
    // What no angle can be, infinity and NaN included, comes out as 0, and so does 1e-9, which is
    // less than a millionth.
    for (const double far :
         {300.0, -1e300, std::numeric_limits<double>::infinity(), std::numeric_limits<double>::quiet_NaN(), 1e-9})
        EXPECT_EQ(0, tg_mtproto_double_to_micro(std::bit_cast<std::uint64_t>(far)));
}
