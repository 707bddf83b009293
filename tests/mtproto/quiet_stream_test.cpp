/*
 * Prints into a stream that holds its text back, asks it for the line that explains a failure and
 * then replays the whole text into a captured fallback. The second test uses up the places for
 * such streams and shows that one opened without a place writes straight to the fallback.
 */
#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "test_drawer.hpp"
#include "tg_format.hpp"
#include "tg_mtproto_quiet_stream.hpp"

TEST(quiet_stream, tells_the_line_that_explains_a_failure)
{
    // A line such as "a: rpc-error" wins over a later "a: done". Otherwise the last line with more
    // than dots and blanks is told, so "two" is found above "...". The reason stops at 255
    // characters, while the replay gives all 315.
    captured_stream fallback;
    const std::string long_failure = "connect-failed " + std::string(300, 'x');
    struct {
        std::string text;
        std::string reason;
    } const cases[] = {
        {"a: rpc-error 420 FLOOD_WAIT_3\na: done\n", "a: rpc-error 420 FLOOD_WAIT_3"},
        {"a: Failed\r\na: user is BANNED\r\nbye\r\n", "a: user is BANNED"},
        {"one\ntwo\n...\n . \t\n\n", "two"},
        {"...\n", ""},
        {"", ""},
        {long_failure, long_failure.substr(0, 255)},
    };
    for (const auto& c : cases) {
        const tg_mtproto_quiet_stream quiet(fallback);
        tg_print(quiet, "%s", c.text);
        EXPECT_EQ(c.reason, quiet.capture_error().view());
        tg_print(quiet, "more");
        quiet.replay(fallback);
        EXPECT_EQ(c.text + "more", fallback.take());
    }
}

TEST(quiet_stream, falls_back_when_eight_are_open)
{
    captured_stream fallback;
    std::vector<std::unique_ptr<tg_mtproto_quiet_stream>> all;
    for (int i = 0; i < 8; ++i) {
        all.push_back(std::make_unique<tg_mtproto_quiet_stream>(fallback));
        EXPECT_NE(fallback, static_cast<std::FILE*>(*all.back()));
    }
    {
        // Its text is already in the fallback, so the replay must not add it a second time.
        const tg_mtproto_quiet_stream ninth(fallback);
        tg_print(ninth, "a: connect-failed\n");
        EXPECT_EQ("", ninth.capture_error().view());
        ninth.replay(fallback);
    }
    EXPECT_EQ("a: connect-failed\n", fallback.take());

    // Closing one from the middle frees its place for the next stream.
    all[3]->close();
    const tg_mtproto_quiet_stream again(fallback);
    EXPECT_NE(fallback, static_cast<std::FILE*>(again));
}
