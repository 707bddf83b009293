/*
 * Checks the readers that take lines and fields from a text, look up a value and trim blanks.
 * Those that take something move the start of the view they are given, so each test also looks at
 * what is left. A field that can't be read stays in the rest, and its variable keeps the value it
 * had.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "tg_scan.hpp"

TEST(scanner, takes_lines_with_either_end)
{
    // A carriage return belongs to the line end only right before a line feed, so the one behind
    // "two" stays. The last line counts without an end.
    std::string_view rest = "one\r\n\ntwo \r three\nlast";
    std::string_view line;
    std::vector<std::string_view> lines;
    while (tg_take_line(rest, line))
        lines.push_back(line);
    EXPECT_EQ((std::vector<std::string_view>{"one", "", "two \r three", "last"}), lines);
}

TEST(scanner, reads_fields_up_to_the_first_that_is_none)
{
    // What has to be found in a line. Fields behind the first bad one are expected with their
    // starting values, 0 or false.
    struct fields_case {
        std::string_view line;
        int count;
        std::uint64_t hash;
        bool is_user;
        std::int32_t number;
        std::string_view rest;
    };
    // Reading stops at the first bad field, and even the blank before it stays: in "1f 2 7" the 2
    // is no yes or no, which leaves " 2 7". 2147483648 is one too many for 32 bits, and seventeen
    // hex digits are too many for 64.
    for (const fields_case& c : {
             fields_case{"ffee00112233aabb 1 -7 the  rest ", 3, 0xffee00112233aabb, true, -7, "  rest "},
             fields_case{"\t1f\t0 7", 3, 0x1f, false, 7, ""},
             fields_case{"1f 2 7", 1, 0x1f, false, 0, " 2 7"},
             fields_case{"1f 1 7x", 2, 0x1f, true, 0, " 7x"},
             fields_case{"1f 1 2147483648", 2, 0x1f, true, 0, " 2147483648"},
             fields_case{"10000000000000000 1 7", 0, 0, false, 0, "10000000000000000 1 7"},
             fields_case{"", 0, 0, false, 0, ""},
         }) {
        std::uint64_t hash = 0;
        bool is_user = false;
        std::int32_t number = 0;
        std::string_view word;
        std::string_view line = c.line;
        const int count = tg_take_fields(line, tg_hex(hash), is_user, number, word);
        // The word is a fourth field that the counts in the table leave out. Only the first line
        // has one, so it gives 3 + 1.
        EXPECT_EQ(c.count + (word.empty() ? 0 : 1), count) << c.line;
        EXPECT_EQ(c.hash, hash) << c.line;
        EXPECT_EQ(c.is_user, is_user) << c.line;
        EXPECT_EQ(c.number, number) << c.line;
        EXPECT_EQ(c.rest, line) << c.line;
    }
}

TEST(scanner, reads_an_id_that_stands_in_halves)
{
    // Each half is a number by itself, with or without its zeros: a and b00000c make 0xa0b00000c,
    // where the lower half has its eight digits again.
    for (const std::string_view line : {"0000000a 0b00000c 7", "a b00000c 7"}) {
        std::uint64_t id = 0;
        int number = 0;
        std::string_view rest = line;
        EXPECT_EQ(2, tg_take_fields(rest, tg_hex_halves(id), number)) << line;
        EXPECT_EQ(0xa0b00000c, id);
        EXPECT_EQ(7, number);
        EXPECT_EQ(0xaU, tg_upper_half(id));
        EXPECT_EQ(0xb00000cU, tg_lower_half(id));
    }
    // Half of it is nothing.
    for (const std::string_view line : {"0000000a", "0000000a x", "0000000a 100000000"}) {
        // The 5 would show a half that was written too early. 100000000 has nine hex digits, which
        // is too much for a half, and then the good first half isn't taken either.
        std::uint64_t id = 5;
        std::string_view rest = line;
        EXPECT_EQ(0, tg_take_fields(rest, tg_hex_halves(id))) << line;
        EXPECT_EQ(5U, id);
        EXPECT_EQ(line, rest);
    }
}

TEST(scanner, finds_a_value_at_the_start_of_a_line_only)
{
    // "xmode" stands before "mode", so a search that ignores line starts would find "no". A value
    // goes on behind a second equals sign, and an empty one is not the same as none.
    constexpr std::string_view text = "quiet=5\r\nname=a=b\nxmode=no\nmode=\n";
    EXPECT_EQ("5", tg_find_value(text, "quiet"));
    EXPECT_EQ("a=b", tg_find_value(text, "name"));
    EXPECT_EQ("", tg_find_value(text, "mode"));
    EXPECT_EQ(std::nullopt, tg_find_value(text, "a"));
    EXPECT_EQ(std::nullopt, tg_find_value(text, "nam"));
}

TEST(scanner, trims_both_sides)
{
    EXPECT_EQ("a b", tg_trimmed(" \t\r\na b\n"));
    EXPECT_EQ("", tg_trimmed(" \n"));
    EXPECT_EQ("", tg_trimmed(""));
}
