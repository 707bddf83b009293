/*
 * Checks the two logs: tg_log, which prints to standard output up to a level, and tg_gui_log,
 * which writes to a file once it has been enabled.
 */
#include "tg_log.hpp"

#include <gtest/gtest.h>

#include <filesystem>
#include <regex>
#include <string>

#include "test_drawer.hpp"

TEST(log, prints_lines_up_to_its_level)
{
    testing::internal::CaptureStdout();
    tg_log(tg_log_level::info, "shown");
    tg_log(tg_log_level::debug, "hidden");
    // The level holds for the whole process. Info was printed before this call and no longer is
    // after it.
    tg_log_set_level(tg_log_level::warn);
    tg_log(tg_log_level::info, "hidden");
    tg_log(tg_log_level::error, "shown, too");
    EXPECT_EQ("[amigaos4:info] shown\n[amigaos4:error] shown, too\n", testing::internal::GetCapturedStdout());
}

TEST(gui_log, keeps_every_line_on_disk_once_it_is_on)
{
    const test_drawer drawer;
    tg_gui_log("lost");
    tg_gui_log_enable();
    tg_gui_log("window open");
    // Read while the log is still on, so each line must reach the disk at once. The match covers
    // the whole file, which proves that "lost" wasn't kept for later.
    const std::string first = read_file("tg-gui-debug.log");
    EXPECT_EQ(std::filesystem::perms{0600}, std::filesystem::status("tg-gui-debug.log").permissions());
    EXPECT_TRUE(std::regex_match(first, std::regex("\\[[0-9]{5}\\] window open\n"))) << first;
    // The text must not be used as a format, or %s would look for an argument.
    tg_gui_log("100%s");
    EXPECT_TRUE(read_file("tg-gui-debug.log").ends_with("] 100%s\n"));
}
