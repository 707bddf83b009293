/*
 * Checks which programs tg_platform_open_url starts, in what order and with what argument. Small
 * shell scripts stand in for the openers and append their calls to a file, which the tests then
 * take and compare.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "test_drawer.hpp"
#include "tg_platform.hpp"

namespace {

// Openers of the test's own, and no others: a test must never reach a real browser. Each
// writes down its name and arguments.
class openers {
public:
    // drawer_ exists before this body runs. As PATH holds nothing else, no opener of the system
    // can be found.
    openers() { setenv("PATH", drawer_.path().c_str(), 1); }

    static void add(const char* name, int result)
    {
        write_file(name, R"(#!/bin/sh
printf '%s' "${0##*/}" >>calls
for word; do printf '[%s]' "$word" >>calls; done
exit )" + std::to_string(result) +
                             "\n");
        std::filesystem::permissions(name, std::filesystem::perms::owner_all);
    }
    // Removes the record as well, so each check sees the calls since the last one.
    static std::string take_calls()
    {
        std::string calls = std::filesystem::exists("calls") ? read_file("calls") : "";
        std::filesystem::remove("calls");
        return calls;
    }

private:
    test_drawer drawer_;
};

}  // namespace

TEST(open_url, tries_one_opener_after_the_other)
{
    const openers own;
    EXPECT_NE(0, tg_platform_open_url("https://a.example/"));

    openers::add("xdg-open", 3);
    // The URL arrives as one unchanged argument, with nothing in it run by a shell. The exit
    // status of the failed opener is the result.
    EXPECT_EQ(3, tg_platform_open_url("https://a.example/?a=b&c=$(d) 'e;f"));
    EXPECT_EQ("xdg-open[https://a.example/?a=b&c=$(d) 'e;f]", openers::take_calls());

    openers::add("URLOpen", 5);
    openers::add("OpenURL", 0);
    // URLOpen fails with 5, OpenURL succeeds, and xdg-open isn't reached.
    EXPECT_EQ(0, tg_platform_open_url("u"));
    EXPECT_EQ("URLOpen[u]OpenURL[u]", openers::take_calls());

    openers::add("URLOpen", 0);
    EXPECT_EQ(0, tg_platform_open_url("u"));
    EXPECT_EQ("URLOpen[u]", openers::take_calls());
}

TEST(open_url, refuses_what_could_be_more_than_an_address)
{
    const openers own;
    openers::add("URLOpen", 0);
    using namespace std::string_view_literals;
    for (const std::string_view url : {""sv, "a\"b"sv, "a*b"sv, "a\nb"sv, "a\rb"sv, "a\0b"sv, "--help"sv})
        EXPECT_EQ(-1, tg_platform_open_url(url)) << url;
    // 4096 characters are the most that is taken.
    EXPECT_EQ(-1, tg_platform_open_url(std::string(4097, 'u')));
    EXPECT_EQ("", openers::take_calls());
    EXPECT_EQ(0, tg_platform_open_url(std::string(4096, 'u')));
    EXPECT_EQ("URLOpen[" + std::string(4096, 'u') + "]", openers::take_calls());
}
