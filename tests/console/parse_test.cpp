/*
 * Checks the parsers of console lines by turning each result into one printable value, so that
 * accepted and refused lines go through the same comparison. A refused line becomes "none" or -1,
 * which no accepted line in these tables gives.
 */
#include <gtest/gtest.h>

#include <string>

#include "tg_console_parse.hpp"

TEST(console_parse, takes_a_number_alone_or_before_a_text)
{
    const auto index = [](std::string_view line) {
        return std::string(tg_console_parse_index_command(line).value_or("none"));
    };
    EXPECT_EQ("12", index(" 12\t"));
    EXPECT_EQ("0", index("0"));
    for (const char* const other : {"", " ", "x1", "1x", "1 2", "-1"})
        EXPECT_EQ("none", index(other)) << other;

    // The bar shows where the line was cut: blanks before the text are gone, the two inside it
    // stay.
    const auto reply = [](std::string_view line) {
        const auto found = tg_console_parse_reply_command(line);
        return found ? std::string(found->index) + "|" + std::string(found->text) : "none";
    };
    EXPECT_EQ("12|hello  you", reply(" 12 \thello  you"));
    EXPECT_EQ("12|abc", reply("12abc"));
    for (const char* const other : {"", "12", "12 ", "hello 12"})
        EXPECT_EQ("none", reply(other)) << other;
}

TEST(console_parse, takes_seconds_to_watch)
{
    const auto seconds = [](std::string_view line) {
        const auto found = tg_console_parse_watch_command(line);
        return found ? static_cast<int>(*found) : -1;
    };
    EXPECT_EQ(3600, seconds("/watch 3600"));
    EXPECT_EQ(5, seconds("watch\t 5 "));
    EXPECT_EQ(0, seconds("/watch off"));
    EXPECT_EQ(0, seconds("/watch 0"));
    // 3601 is one past the largest number taken above; eleven digits exceed 32 bits and must not
    // wrap into the range.
    for (const char* const other : {"/watch", "/watch 3601", "/watch 12345678901", "/watch 5s", "/watch off 1",
                                    "watchoff", "/watches 5", "/watch -1"})
        EXPECT_EQ(-1, seconds(other)) << other;
}
