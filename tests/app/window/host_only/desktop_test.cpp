// The window as its user has it: the shipped program on a real desktop.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <future>
#include <thread>

#include "test_datacentre.hpp"
#include "test_desktop.hpp"
#include "test_drawer.hpp"
#include "test_jpeg.hpp"
#include "test_png.hpp"
#include "test_program.hpp"

namespace {

// The window's place on the desktop, used for grabbing its pixels. The same numbers stand in
// telegram-gui-win.txt as "820 560 10 20", size before place, so change them together. Mouse
// positions count from the desktop's corner: 120 170 there is 110 150 in the window, the point
// that the script in make_pictures() clicks.
constexpr int left = 10;
constexpr int top = 20;
constexpr int width = 820;
constexpr int height = 560;

// Letters are the same everywhere then.
void choose_font(const test_drawer& drawer)
{
    // The system's own configuration is included so that its fonts are still found. The strong
    // prepend then puts DejaVu Sans ahead of them for sans-serif, and the first test looks for
    // that name in the program's output.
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
    // Both pictures show a settled window, one before and one after a chat is clicked. Quitting by
    // the menu ends the run, so both files are complete before anything is compared with them.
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

// Sooner or later.
bool comes_true(const std::function<bool()>& holds)
{
    // The condition is asked before the clock is looked at, so it gets at least one try. A try
    // that has begun is not cut short, so the whole wait can last longer than the minute.
    constexpr std::chrono::seconds patience{60};
    const auto end = std::chrono::steady_clock::now() + patience;
    while (!holds()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return true;
}

// Compares whole PNG files byte for byte, so a single differing pixel means no match. The wanted
// file is read once, while the desktop is grabbed anew at each try.
bool is_seen(const test_desktop& desktop, const char* picture)
{
    const std::string wanted = read_file(picture);
    return comes_true([&] { return png_of(width, height, desktop.rgb(left, top, width, height)) == wanted; });
}

// How much of the window has this colour, or nearly so.
std::ptrdiff_t pixels_of(const test_desktop& desktop, std::array<std::uint8_t, 3> colour)
{
    // Counts for each of the three channels separately. Orange 230, 120, 20 takes in 224 to 236,
    // 114 to 126 and 14 to 26, which leaves room for what JPEG changes.
    constexpr int tolerance = 6;
    const std::vector<std::uint8_t> seen = desktop.rgb(left, top, width, height);
    std::ptrdiff_t count = 0;
    for (std::size_t i = 0; i < seen.size(); i += 3)
        count += std::equal(colour.begin(), colour.end(), &seen[i],
                            [](int one, int other) { return std::abs(one - other) <= tolerance; })
                     ? 1
                     : 0;
    return count;
}

// Ends with Return, which sends or confirms the text. Text that must stay in the line, like the
// caption "Sunset" below, has to go through test_desktop::use() directly.
void type(const std::string& text)
{
    test_desktop::use({"type", "--delay", "20", text});
    test_desktop::use({"key", "Return"});
}

// Stands in for the file dialogue, in which the user always picks this one.
void let_user_pick(const test_drawer& drawer, const char* file)
{
    write_file("yad", "#!/bin/sh\necho '" + (drawer.path() / file).string() + "'\n");
    // Without the right to execute it, the search through PATH would pass the script over.
    std::filesystem::permissions("yad", std::filesystem::perms::owner_all);
    // The drawer comes first, so this yad is found before an installed one. PATH must already be
    // set, and this has to run before the program starts, which takes its environment along.
    setenv("PATH", (drawer.path().string() + ":" + std::getenv("PATH")).c_str(), 1);
}

}  // namespace

TEST(window_on_a_desktop, shows_its_chats_and_ends_with_ctrl_q)
{
    const test_drawer drawer;
    choose_font(drawer);
    make_pictures();
    const test_desktop desktop;
    // Newer X servers show the pointer from the start. It leaves the picture before anybody looks.
    test_desktop::use({"mousemove", "990", "690"});
    write_file("data/telegram-gui-win.txt", "820 560 10 20\n");
    // run_program() returns when the program has ended, so it needs a thread of its own while this
    // one plays the user.
    auto program = std::async(std::launch::async, [] { return run_program(SORVANE_PROGRAM, {"--gui-test"}); });

    EXPECT_TRUE(is_seen(desktop, "first.png"));
    // The window covers 10 to 830 across and 20 to 580 down. At 990 690 the pointer is outside it
    // again and can't spoil the comparison.
    test_desktop::use({"mousemove", "120", "170", "click", "1", "mousemove", "990", "690"});
    EXPECT_TRUE(is_seen(desktop, "chosen.png"));
    test_desktop::use({"mousemove", "120", "170", "key", "ctrl+q"});

    // Waits for the program's end, so it gets past here only once the window has closed.
    const program_result run = program.get();
    EXPECT_EQ(0, run.status) << run.errors;
    EXPECT_NE(std::string::npos, run.output.find("gui window: open 820x560, font DejaVu Sans ")) << run.output;
}

TEST(window_on_a_desktop, logs_in_writes_and_shows_a_photo)
{
    constexpr std::array<std::uint8_t, 3> orange{230, 120, 20};
    constexpr test_jpeg_form form{.width = 400, .height = 300};
    const test_drawer drawer;
    test_datacentre datacentre;
    std::filesystem::create_directory("data");
    write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n");
    write_file("data/telegram-gui-win.txt", "820 560 10 20\n");
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < form.width * form.height; ++i)
        pixels.insert(pixels.end(), orange.begin(), orange.end());
    const std::vector<std::uint8_t> jpeg = encode_jpeg(form, pixels);
    write_file("sunset.jpg", std::string(jpeg.begin(), jpeg.end()));
    let_user_pick(drawer, "sunset.jpg");
    const test_desktop desktop;
    // A recorded call begins with the method's name and goes on with its arguments. A longer
    // prefix can therefore tell one kind of peer from another, as with inputPeerUser below.
    const auto was_called = [&datacentre](std::string_view method) {
        return std::ranges::any_of(datacentre.calls(),
                                   [method](const std::string& call) { return call.starts_with(method); });
    };
    const auto is_called = [&](std::string_view method) { return comes_true([&] { return was_called(method); }); };
    const auto has_said = [&datacentre](const std::string& text) {
        return comes_true(
            [&] { return datacentre.command("history nora otto 1").front().find(text) != std::string::npos; });
    };
    auto program = std::async(std::launch::async, [] { return run_program(SORVANE_REHEARSAL, {"--gui-live"}); });

    EXPECT_TRUE(is_called("auth.exportLoginToken"));
    test_desktop::use({"mousemove", "120", "170", "key", "p"});
    type("+9996620001");
    EXPECT_TRUE(is_called("auth.sendCode"));
    type("22222");
    EXPECT_TRUE(is_called("messages.getHistory"));

    // Until the chats are there to see, the key does nothing.
    EXPECT_TRUE(comes_true([&] {
        // F3 is pressed anew at each try. An earlier getHistory for another kind of chat doesn't
        // count, because the prefix asks for a user's.
        test_desktop::use({"key", "F3"});
        return was_called("messages.getHistory(peer: inputPeerUser(");
    }));
    test_desktop::use({"key", "Return"});
    type("The key is under the mat, isn't it?");
    EXPECT_TRUE(has_said("Nora: The key is under the mat, isn't it?"));

    // Hardly any orange may be there beforehand, or the count after sending would prove nothing
    // about the photo.
    EXPECT_GT(100, pixels_of(desktop, orange));
    test_desktop::use({"type", "--delay", "20", "Sunset"});
    test_desktop::use({"key", "super+p"});
    // The dialogue takes what is typed for the caption. Until it is there, Return does nothing.
    EXPECT_TRUE(comes_true([&] {
        // Each Return gets half a second to show its effect in the history before the next one is
        // pressed.
        test_desktop::use({"key", "Return"});
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
        return datacentre.command("history nora otto 1").front().find("[sunset.jpg] Sunset") != std::string::npos;
    }));
    // The photo has 400 times 300, that is 120,000 pixels. A twelfth of them is enough, so it may
    // be shown smaller.
    EXPECT_TRUE(comes_true([&] { return pixels_of(desktop, orange) > 10'000; }));

    test_desktop::use({"key", "super+q"});
    const program_result run = program.get();
    EXPECT_EQ(0, run.status) << run.errors << run.output;
}
