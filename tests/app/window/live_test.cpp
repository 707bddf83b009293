// The window with a person's own chats, while other people do something in them.
#include <gtest/gtest.h>

#include <cstdlib>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_program.hpp"

TEST(live_window, shows_what_others_write_and_tells_them_what_was_read)
{
    const test_drawer drawer;
    test_datacentre datacentre;
    write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
    write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
    write_file("script", R"(
        see Who waters the tomatoes this week?
        tell say otto garden Everybody, this time!
        tell say mira nora Where are you?
        wait 40
        see Everybody, this time!
        see Where are you?  2

        move Where are you?
        right-click Where are you?
        click Mark as read
        wait
        see Marked as read
        tell chats nora
        close
    )");
    setenv("SORVANE_SCRIPT", "script", 1);
    const program_result run = run_program(SORVANE_REHEARSAL, {"--gui-live"});
    EXPECT_EQ(0, run.status) << run.errors << run.output;
    EXPECT_NE(run.output.npos, run.output.find("Garden club, ")) << run.output;
    EXPECT_EQ(run.output.npos, run.output.find("Mira, 2 unread")) << run.output;
}
