// Real windows, on a desktop of the test's own.
#include <gtest/gtest.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <memory>

#include "display.hpp"
#include "signals.hpp"
#include "test_desktop.hpp"
#include "test_drawer.hpp"
#include "test_program.hpp"
#include "test_window_manager.hpp"

namespace {

// There is one for the whole run.
host::display& the_desktop()
{
    // Opened at the first call and kept from then on. A test therefore makes its test_desktop, and
    // sets the environment that the display is to see, before it calls this.
    static host::display* const only = host::open_display();
    return *only;
}

std::unique_ptr<host::frame> open_window(host::display& display, int width = 300, int height = 200)
{
    host::frame_wish wish;
    // The tests count on this corner: a pointer at 300 on the screen is at 290 in the window.
    wish.left = wish.top = 10;
    wish.width = width;
    wish.height = height;
    wish.can_be_sized = true;
    return display.open(wish);
}

std::unique_ptr<host::frame> open_pop_up(host::display& display)
{
    host::frame_wish wish;
    wish.kind = host::frame_kind::notice;
    // Right of the window from open_window, which ends at 310, so that neither covers the other.
    wish.left = 400;
    wish.top = 10;
    wish.width = 300;
    wish.height = 200;
    return display.open(wish);
}

// Fills that part of the window, whose lower right corner then has this colour.
void expect_seen(const test_desktop& desktop, host::frame& window, std::uint32_t colour,
                 const host::area& part = {0, 0, 300, 200})
{
    host::surface picture(300, 200);
    for (int y = 0; y < picture.height(); ++y)
        std::ranges::fill(picture.row(y), colour);
    window.show(picture, part);
    // Red, green and blue, a byte each: 0x3080F0 becomes 0x30, 0x80, 0xF0.
    const std::vector<std::uint8_t> wanted{static_cast<std::uint8_t>(colour >> 16),
                                           static_cast<std::uint8_t>(colour >> 8), static_cast<std::uint8_t>(colour)};
    // The last pixel of the part is the one looked at. For a window at 10, 10 and the part {100,
    // 199, 200, 1} that is 10 + 100 + 200 - 1 = 309 across and 10 + 199 + 1 - 1 = 209 down.
    const host::area place = window.place();
    const auto seen = [&] {
        return desktop.rgb(place.x + part.x + part.width - 1, place.y + part.y + part.height - 1, 1, 1);
    };
    // Until the server has done it.
    for (int tries = 0; tries < 1000 && seen() != wanted; ++tries)
        host::wait_for(-1, 0, std::chrono::milliseconds(20));
    // Looks once more, so that a failure shows both colours.
    EXPECT_EQ(wanted, seen());
}

bool becomes_icon(host::display& display, int tries)
{
    // Empties the queue in each try and throws away whatever else has happened. The caller chooses
    // the patience: 10 tries, about a fifth of a second, where no icon is expected, and 500 where
    // one is.
    for (; tries > 0; --tries) {
        while (const std::optional<host::happening> one = display.next())
            if (std::holds_alternative<host::iconified_frame>(one->what))
                return true;
        host::wait_for(-1, 0, std::chrono::milliseconds(20));
    }
    return false;
}

// The next of its kind that happens in this window, sooner or later.
template <class Kind>
std::optional<Kind> next(host::display& display, const host::frame& window)
{
    // What doesn't fit is taken from the queue and lost, so tests have to ask for things in the
    // order in which they happen. After about ten seconds the result is empty, and a caller's
    // value() then throws, which fails the test instead of blocking it.
    for (int tries = 0; tries < 500; ++tries) {
        while (const std::optional<host::happening> one = display.next())
            if (const auto* const found = std::get_if<Kind>(&one->what); found != nullptr && one->where == &window)
                return *found;
        host::wait_for(-1, 0, std::chrono::milliseconds(20));
    }
    return {};
}

}  // namespace

class on_screen : public testing::TestWithParam<int> {};
// Each number goes to the constructor of test_desktop and also becomes part of the test's name.
INSTANTIATE_TEST_SUITE_P(of, on_screen, testing::Values(24, 30), testing::PrintToStringParamName());

TEST_P(on_screen, shows_pictures)
{
    const test_desktop desktop(GetParam());
    const std::unique_ptr<host::frame> window = open_window(the_desktop());
    ASSERT_NE(nullptr, window);
    expect_seen(desktop, *window, 0x3080F0);
    // Only the lowest row, from 100 on: a part that doesn't begin at the window's corner has to
    // land in its right place, too.
    expect_seen(desktop, *window, 0x80F030, {100, 199, 200, 1});
}

TEST(sdl_display, shows_pictures_over_ssh)
{
    // An X server takes every program of that name for one from afar, and refuses it shared memory.
    std::strcpy(program_invocation_name, "ssh");
    // The program's name is changed before this, as it has to be in place when the_desktop()
    // connects.
    const test_desktop desktop;
    const std::unique_ptr<host::frame> window = open_window(the_desktop());
    ASSERT_NE(nullptr, window);
    expect_seen(desktop, *window, 0x3080F0);
}

TEST(sdl_display, opens_notices_while_another_program_has_the_keyboard_and_the_pointer)
{
    const test_desktop desktop;
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    // 900, 600 is outside the window as well as the pop-up, and focus 0 leaves the keyboard with
    // no window.
    test_desktop::use({"mousemove", "900", "600", "windowfocus", "0"});
    // The window may first tell that it got the keyboard. The loop goes on to the change that says
    // it was lost, so that the notice really opens without it.
    while (next<host::changed_focus>(display, *window).value().has_keyboard) {
    }
    const std::unique_ptr<host::frame> pop_up = open_pop_up(display);
    ASSERT_NE(nullptr, pop_up);
    expect_seen(desktop, *pop_up, 0x3080F0);
}

TEST(sdl_display, goes_on_when_the_server_refuses_something)
{
    const test_desktop desktop;
    const test_drawer drawer;
    // A dialogue whose window is gone before anybody can do something for it.
    write_file("yad", "#!/bin/sh\nfor word; do case $word in --print-xid=*) echo 42 >\"${word#*=}\" ;; esac; done\n");
    std::filesystem::permissions("yad", std::filesystem::perms::owner_all);
    setenv("PATH", (drawer.path().string() + ":" + std::getenv("PATH")).c_str(), 1);
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    // The script names window 42 and ends without an answer, hence no files. The picture shown
    // afterwards proves that the display still works.
    EXPECT_TRUE(display.ask_for_file({.title = "Send", .parent = window.get()}).empty());
    expect_seen(desktop, *window, 0xF08030);
}

TEST(sdl_display, waits_until_a_hidden_window_is_an_icon)
{
    const test_desktop desktop;
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    // Made after the window, because its constructor looks for the window that it works on.
    test_window_manager manager;
    // As it does with the windows of another desktop, too.
    manager.hide();
    // The hidden mark alone isn't enough. Only with the icon state beside it does the window count
    // as an icon.
    EXPECT_FALSE(becomes_icon(display, 10));
    manager.make_icon();
    EXPECT_TRUE(becomes_icon(display, 500));
}

TEST(sdl_display, waits_behind_the_desktop_until_its_user_is_back)
{
    const test_desktop desktop;
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    test_window_manager manager;
    // Set before the two marks of an icon, so that the display finds the desktop shown when they
    // arrive.
    manager.show_desktop(true);
    manager.make_icon();
    manager.hide();
    EXPECT_FALSE(becomes_icon(display, 10));
    // The windows come a moment later.
    manager.show_desktop(false);
    // The window still has both marks here, though the desktop is no longer shown. That must not
    // count as becoming an icon at once.
    EXPECT_FALSE(becomes_icon(display, 10));
}

TEST(sdl_display, opens_a_window_no_larger_than_it_is)
{
    const test_desktop desktop;
    const test_drawer drawer;
    write_file("settings", "Xft.dpi: 144\n");
    // X programs read more resources from the file that this names. It has to be set before the
    // display opens, or the 144 dots would not be seen.
    setenv("XENVIRONMENT", "settings", 1);
    host::display& display = the_desktop();
    EXPECT_EQ(144, display.screen().dots_per_inch);
    // As it was left by somebody who had it as large as the screen. Its title takes some room, too.
    const std::unique_ptr<host::frame> window = open_window(display, test_desktop::width, test_desktop::height - 5);
    EXPECT_EQ(test_desktop::width, window->place().width);
    EXPECT_LT(window->place().height, test_desktop::height - 20);
}

TEST(sdl_display, opens_windows_where_they_are_seen_when_the_monitor_at_their_left_is_gone)
{
    const test_desktop desktop;
    host::display& display = the_desktop();
    // What is left isn't where SDL knows the last monitor.
    test_window_manager().leave_room(test_desktop::width, 0, test_desktop::width, test_desktop::height);
    host::frame_wish wish;
    wish.left = test_desktop::width + 100;
    wish.top = 50;
    wish.width = 400;
    wish.height = 300;
    wish.can_be_sized = true;
    // The frame lives only until the end of this statement, so its place is copied out.
    const host::area place = display.open(wish)->place();
    // The wish began 100 beyond the right edge. The window is moved left just until its 400
    // columns fit on the screen, and keeps its height, width and top.
    EXPECT_EQ(test_desktop::width - 400, place.x);
    EXPECT_EQ(50, place.y);
    EXPECT_EQ(400, place.width);
    EXPECT_EQ(300, place.height);
}

TEST(sdl_display, drops_files_where_the_drag_was_and_not_where_the_pointer_is)
{
    const test_desktop desktop;
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    // Somewhere else than the drag, on purpose: with the window at 10, 10 the drag's 60, 90
    // becomes 50, 80, while the pointer's place would give 270, 170.
    test_desktop::use({"mousemove", "280", "180"});
    test_window_manager().drop("file:///map.png\r\n", 60, 90);
    const std::optional<host::dropped_files> dropped = next<host::dropped_files>(display, *window);
    ASSERT_TRUE(dropped);
    EXPECT_EQ(std::vector<std::string>{"/map.png"}, dropped->paths);
    EXPECT_EQ(50, dropped->x);
    EXPECT_EQ(80, dropped->y);
}

TEST(sdl_display, tells_where_the_pointer_closed_a_window)
{
    const test_desktop desktop;
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    test_desktop::use({"mousemove", "300", "4"});
    test_window_manager().close();
    const std::optional<host::closed_frame> closed = next<host::closed_frame>(display, *window);
    ASSERT_TRUE(closed);
    EXPECT_EQ(290, closed->x);
    // The pointer is at 4 and the window's contents begin at 10, so a place in the title is
    // negative: 4 - 10 = -6.
    EXPECT_EQ(-6, closed->y);
}

TEST(sdl_display, hears_of_each_click_also_when_a_pop_up_closes_during_one)
{
    const test_desktop desktop;
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    std::unique_ptr<host::frame> pop_up = open_pop_up(display);
    // Inside the pop-up, which is then destroyed with the button still down, so its release has no
    // window of its own to go to.
    test_desktop::use({"mousemove", "500", "40", "mousedown", "1"});
    ASSERT_TRUE(next<host::used_button>(display, *pop_up));
    pop_up.reset();
    test_desktop::use({"mouseup", "1", "mousemove", "60", "90", "mousedown", "1"});
    const std::optional<host::used_button> pressed = next<host::used_button>(display, *window);
    ASSERT_TRUE(pressed);
    // The first button event in the window has to be the new press, and not the release that was
    // left over from the pop-up.
    EXPECT_TRUE(pressed->is_down);

    // One that closes by itself ends no drag.
    open_pop_up(display).reset();
    test_desktop::use({"mousemove", "160", "90", "mouseup", "1"});
    const std::optional<host::used_button> let_go = next<host::used_button>(display, *window);
    ASSERT_TRUE(let_go);
    EXPECT_FALSE(let_go->is_down);
    // The button went down in the window at 60 and comes up at 160, which is 150 inside it. The
    // pop-up that came and went between them must neither swallow this release nor bring it
    // forward.
    EXPECT_EQ(150, let_go->x);
}

TEST(sdl_display, takes_only_the_left_alt_for_alt)
{
    const test_desktop desktop;
    // The German layout has an AltGr key, which the first check below needs. It is chosen before
    // the display opens.
    ASSERT_EQ(0, run_program("setxkbmap", {"de"}).status);
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    window->take_keyboard();
    const auto held_at_return = [&](const char* held) {
        // The key is let go again at the end, so that the next call starts with nothing held.
        test_desktop::use({"keydown", held, "key", "Return", "keyup", held});
        return next<host::pressed_key>(display, *window).value().held;
    };
    // AltGr, still down behind a letter.
    EXPECT_EQ(host::held_key::none, held_at_return("ISO_Level3_Shift"));
    EXPECT_EQ(host::held_key::alt, held_at_return("Alt_L"));
}

TEST(sdl_display, composes_letters_where_ibus_is_chosen_and_does_not_answer)
{
    // Set before the display opens, since the input method is chosen from it.
    setenv("XMODIFIERS", "@im=ibus", 1);
    const test_desktop desktop;
    ASSERT_EQ(0, run_program("setxkbmap", {"fr"}).status);
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    window->take_keyboard();
    test_desktop::use({"key", "dead_circumflex", "e"});
    // The first text that arrives has to be the composed letter. A circumflex or an "e" on its own
    // would be returned here and fail.
    EXPECT_EQ("ê", next<host::typed_text>(display, *window).value().text);
    // As it was, for the programs that this one starts.
    EXPECT_STREQ("@im=ibus", std::getenv("XMODIFIERS"));
}

TEST(sdl_display, tells_that_a_key_repeats_also_in_a_window_that_opens_meanwhile)
{
    const test_desktop desktop;
    host::display& display = the_desktop();
    const std::unique_ptr<host::frame> window = open_window(display);
    window->take_keyboard();
    const auto repeats = [&display](const host::frame& where) {
        return next<host::pressed_key>(display, where).value().repeats;
    };
    // There is no keyup yet, so the server goes on repeating the key through the next four checks.
    test_desktop::use({"keydown", "Return"});
    EXPECT_FALSE(repeats(*window));
    EXPECT_TRUE(repeats(*window));
    const std::unique_ptr<host::frame> question = open_window(display);
    question->take_keyboard();
    // The new window never saw the first press, yet what it gets is a repeat and must be told as
    // one.
    EXPECT_TRUE(repeats(*question));
    EXPECT_TRUE(repeats(*question));
    test_desktop::use({"keyup", "Return", "key", "Return"});
    // Passes over repeats that were still queued before the release, up to the fresh press, which
    // is the first that doesn't repeat.
    while (repeats(*question)) {
    }
    test_desktop::use({"key", "Return"});
    EXPECT_FALSE(repeats(*question));
}
