/*
 * Checks texts of a fixed size, the rules for cutting them, and the formatter built on both. The
 * type of a text says what a character is in it: UTF-8, display text or plain bytes. The formatter
 * goes by that type when it cuts, and looks at the bytes where the type says nothing.
 */
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <vector>

#include "test_drawer.hpp"
#include "tg_format.hpp"
#include "tg_scan.hpp"
#include "tg_text.hpp"

TEST(bounded_text, cuts_between_characters)
{
    EXPECT_EQ("abc", tg_utf8_text<4>("abcd").view());
    EXPECT_EQ("ab", tg_utf8_text<4>("ab\u00e9").view());
    EXPECT_EQ("", tg_utf8_text<4>("\U0001F600").view());
    EXPECT_EQ("\U0001F600", tg_utf8_text<5>("\U0001F600!").view());
    // In display text, \x80 and a "!" behind it are one character that must not be divided. Before
    // "@" the \x80 stands alone and may stay. Plain text is cut at any byte.
    EXPECT_EQ("a", tg_display_text<3>("a\x80!").view());
    EXPECT_EQ("a\x80", tg_display_text<3>("a\x80@").view());
    EXPECT_EQ("ab\xC3", tg_plain_text<4>("ab\u00e9").view());
}

TEST(cut, reads_nothing_behind_a_text_that_is_short_enough)
{
    // Without a terminating NUL the sanitizers would see it.
    const std::vector<char> bytes{'a', '\x80'};
    const std::string_view text(bytes.data(), bytes.size());
    // The limit is the length of the text itself. A look at the next byte, to see whether a
    // character goes on there, would read behind the vector.
    EXPECT_EQ(2U, tg_cut_utf8::length(text, 2));
    EXPECT_EQ(2U, tg_cut_display::length(text, 2));
    EXPECT_EQ(2U, tg_cut_by_look::length(text, 5));
}

TEST(bounded_text, takes_a_piece_of_itself)
{
    tg_utf8_text<16> text("hello world");
    // Source and target are the same buffer, so the text has to be moved in a way that allows for
    // the overlap.
    text = text.view().substr(6);
    EXPECT_STREQ("world", text.c_str());
    text = text.view();
    EXPECT_STREQ("world", text.c_str());
    EXPECT_TRUE(text.append("!"));
    // A text that doesn't fit is added as far as it goes, and false tells of the cut: 15 bytes
    // have room for "world!" and nine digits.
    EXPECT_FALSE(text.append("0123456789"));
    EXPECT_EQ("world!012345678", text.view());
}

// Anything else would be printed as 1.
static_assert(!std::is_constructible_v<tg_format_argument, double>);
static_assert(!std::is_constructible_v<tg_format_argument, int*>);

namespace {

template <class... values>
std::string formatted(std::string_view format, const values&... arguments)
{
    // The result is copied into a string on return, as the buffer ends with this function.
    std::array<char, 100> buffer;
    return tg_locale_format(buffer, format, arguments...);
}

}  // namespace

TEST(format, never_cuts_a_character_in_half)
{
    EXPECT_EQ("a", formatted("%.2s", tg_utf8_text<8>("a\u00e9b")));
    EXPECT_EQ("a\u00e9", formatted("%.3s", tg_utf8_text<8>("a\u00e9b")));
    EXPECT_EQ("a", formatted("%.2s", tg_display_text<8>("a\x80!b")));
    // In display text the third byte is a character by itself.
    EXPECT_EQ("a\xC3", formatted("%.2s", tg_display_text<8>("a\xC3\xA9"
                                                            "b")));
    // A text that doesn't say what it is, is judged by its bytes.
    EXPECT_EQ("a", formatted("%.2s", "a\u00e9b"));
    EXPECT_EQ("a", formatted("%.4s", "a\U0001F600"));
    EXPECT_EQ("a\u0100", formatted("%.3s", "a\u0100b"));
    EXPECT_EQ("a", formatted("%.2s", "a\x80!b"));
    // \xE9 could start a UTF-8 character, but "bc" doesn't continue one, so it counts as a single
    // byte.
    EXPECT_EQ("a\xE9", formatted("%.2s",
                                 "a\xE9"
                                 "bc"));
}

TEST(format, pads_cuts_and_converts)
{
    EXPECT_EQ("   ab|ab   |a|   ab", formatted("%5s|%-5s|%.1s|%05s", "ab", "ab", "ab", "ab"));
    // A minus wins over the zero, and a number ignores its precision: %.3d prints 7, where printf
    // would print 007.
    EXPECT_EQ("7|007|-07|7  |7", formatted("%d|%03lu|%03d|%-03d|%.3d", 7, 7U, -7, 7, 7));
    EXPECT_EQ("deadbeef|00FF|ffffffff|18446744073709551615",
              formatted("%08lx|%04X|%x|%lu", 0xdeadbeefU, 255, -1, ~std::uint64_t{0}));
    // A plain %d takes a 64-bit value whole, since the argument brings its own type.
    EXPECT_EQ("-9223372036854775808", formatted("%d", INT64_MIN));
    // A width of 99 is held down to 40, here 39 blanks and the digit.
    EXPECT_EQ(std::string(39, ' ') + "7", formatted("%99d", 7));
    EXPECT_EQ("x%", formatted("%c%%", 'x'));
}

TEST(format, survives_any_format)
{
    // An unknown conversion is printed without its precision, and one that the format breaks off
    // is dropped. An argument of the wrong kind or a missing one prints nothing.
    EXPECT_EQ("%q%-5lq", formatted("%q%-5.2lq"));
    EXPECT_EQ("a", formatted("a%"));
    EXPECT_EQ("a", formatted("a%-0"));
    EXPECT_EQ("[][]", formatted("[%s][%d]", 5, "text"));
    EXPECT_EQ("[1][]", formatted("[%d][%s]", 1));
    // There is room for the NUL alone, and the buffer has to be terminated even so.
    std::array<char, 1> smallest{'x'};
    EXPECT_STREQ("", tg_locale_format(smallest, "%d", 5));
    std::array<char, 4> small;
    EXPECT_STREQ("abc", tg_locale_format(small, "%s%d", "abcdef", 5));
    EXPECT_STREQ("ab", tg_locale_format(small, "%s%d", "ab\u00e9", 5));
}

TEST(format, compares_the_arguments_that_formats_take)
{
    // Flags and widths don't matter, %% takes no argument, and d and x take the same kind. The
    // order and the number of arguments do matter.
    EXPECT_TRUE(tg_format_same_arguments("%d of %s", "100%% %5x: %-3s"));
    EXPECT_FALSE(tg_format_same_arguments("%d of %s", "%s of %d"));
    EXPECT_FALSE(tg_format_same_arguments("%d", "%d%d"));
    EXPECT_FALSE(tg_format_same_arguments("%c", "%d"));
}

TEST(format, prints_lines_of_any_length)
{
    captured_stream out;
    const std::string long_text(2000, 'x');
    tg_print(out, "%s: %s\n", "long", long_text);
    EXPECT_EQ("long: " + long_text + "\n", out.take());
}

TEST(number, is_digits_alone)
{
    // This is the largest value of 32 bits, and one more is refused rather than wrapped round to
    // 0.
    EXPECT_EQ(4294967295U, tg_parse_decimal_ulong("4294967295"));
    for (const char* const text : {"", "4294967296", "-1", "+1", " 1", "1 ", "1x"})
        EXPECT_EQ(std::nullopt, tg_parse_decimal_ulong(text)) << text;
}
