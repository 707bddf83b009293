// The window as its user has it: the shipped program on a real desktop.
#include <gtest/gtest.h>

#include <cstdlib>
#include <future>
#include <thread>

#include "test_desktop.hpp"
#include "test_drawer.hpp"
#include "test_png.hpp"
#include "test_program.hpp"

namespace {

constexpr int left = 10;
constexpr int top = 20;
constexpr int width = 820;
constexpr int height = 560;

// Letters are the same everywhere then.
void choose_font(const test_drawer& drawer)
{
    // DejaVu Sans is put before the system's own choice, so both programs draw the same letters
    // and their pictures can be compared.
    write_file("fonts.conf", R"(<fontconfig>
        <include>/etc/fonts/fonts.conf</include>
        <match target="pattern">
            <test name="family"><string>sans-serif</string></test>
            <edit name="family" mode="prepend" binding="strong"><string>DejaVu Sans</string></edit>
        </match>
    </fontconfig>)");
    setenv("FONTCONFIG_FILE", (drawer.path() / "fonts.conf").c_str(), 1);
}

// What a script's user sees after the same steps, as files.
void make_pictures()
{
    write_file("script", R"(
        wait
        picture first.png
        click 110 150
        wait
        picture chosen.png
        menu Sorvane Quit
    )");
    setenv("SORVANE_SCRIPT", "script", 1);
    const program_result run = run_program(SORVANE_REHEARSAL, {"--gui-test"});
    ASSERT_EQ(0, run.status) << run.errors;
}

// Looks about twenty times a second, for up to a minute. Whole PNG files are compared, so a single
// different pixel counts as not yet seen.
bool is_seen(const test_desktop& desktop, const char* picture)
{
    constexpr std::chrono::seconds patience{60};
    const std::string wanted = read_file(picture);
    const auto end = std::chrono::steady_clock::now() + patience;
    while (png_of(width, height, desktop.rgb(left, top, width, height)) != wanted) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return true;
}

}  // namespace

TEST(window_on_a_desktop, shows_its_chats_and_ends_with_ctrl_q)
{
    const test_drawer drawer;
    choose_font(drawer);
    make_pictures();
    const test_desktop desktop;
    // Written after make_pictures, whose run saves its own window there when it closes.
    write_file("data/telegram-gui-win.txt", "820 560 10 20\n");
    // Runs beside the test, which has to look and click while the window is open; program.get()
    // waits for its end.
    auto program = std::async(std::launch::async, [] { return run_program(SORVANE_PROGRAM, {"--gui-test"}); });

    EXPECT_TRUE(is_seen(desktop, "first.png"));
    // The pointer leaves the picture before anybody looks.
    test_desktop::use({"mousemove", "120", "170", "click", "1", "mousemove", "990", "690"});
    // The click at 120, 170 is the script's 110, 150 moved by the window's place 10, 20, so both
    // chose the same chat.
    EXPECT_TRUE(is_seen(desktop, "chosen.png"));
    test_desktop::use({"mousemove", "120", "170", "key", "ctrl+q"});

    const program_result run = program.get();
    EXPECT_EQ(0, run.status) << run.errors;
    EXPECT_NE(std::string::npos, run.output.find("gui window: open 820x560, font DejaVu Sans ")) << run.output;
}
