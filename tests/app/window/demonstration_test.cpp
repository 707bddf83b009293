/*
 * Starts the program with --gui-test and judges it from outside, by its exit status, its output
 * and the file it leaves behind. A test_drawer comes first in each test, because scripts and data
 * are named relative to it, and the environment is set before run_program so that the program
 * starts with it. Two tests follow a script in SORVANE_REHEARSAL; the last one gives
 * SORVANE_PROGRAM displays that it can't use.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "test_drawer.hpp"
#include "test_program.hpp"

TEST(demonstration_window, is_used_and_closed_by_a_script)
{
    const test_drawer drawer;
    write_file("script", R"(
        see Shall we walk along the harbour tomorrow?
        see Tom: The lamp is mended
        resize 700 400
        wait 30
        see Harbour walks
        click Tides and weather
        menu Sorvane Quit
    )");
    setenv("SORVANE_SCRIPT", "script", 1);
    const program_result run = run_program(SORVANE_REHEARSAL, {"--gui-test"});
    EXPECT_EQ(0, run.status) << run.errors;
    EXPECT_NE(std::string::npos, run.output.find("gui window: open 820x560, font ")) << run.output;
    EXPECT_TRUE(read_file("data/telegram-gui-win.txt").starts_with("700 400 "));
}

TEST(demonstration_window, does_not_open_where_nobody_can_read_it)
{
    const test_drawer drawer;
    write_file("no-fonts", "<fontconfig/>");
    // This configuration names no font directory, so no font can be found and the window has to
    // refuse with status 2.
    setenv("FONTCONFIG_FILE", (drawer.path() / "no-fonts").c_str(), 1);
    write_file("script", "close");
    setenv("SORVANE_SCRIPT", "script", 1);
    const program_result run = run_program(SORVANE_REHEARSAL, {"--gui-test"});
    EXPECT_EQ(2, run.status) << run.errors;
    EXPECT_TRUE(run.output.ends_with("gui window: cannot open core GUI libraries\n")) << run.output;
}

TEST(demonstration_window, says_that_it_needs_a_desktop)
{
    const test_drawer drawer;
    unsetenv("WAYLAND_DISPLAY");
    for (const auto& [name, complaint] :
         {std::pair{"", ""}, std::pair{":9999", "The display \":9999\" doesn't answer, or doesn't let you in.\n"}}) {
        setenv("DISPLAY", name, 1);
        const program_result run = run_program(SORVANE_PROGRAM, {"--gui-test"});
        EXPECT_EQ(2, run.status);
        EXPECT_TRUE(run.output.ends_with("gui window: cannot open core GUI libraries\n")) << run.output;
        EXPECT_EQ(complaint, run.errors);
    }
}
