/*
 * Checks what the program shares with the desktop: settings in its icon, icons for drawers, the
 * executable bit, free room on a volume, local time and files dropped on a window. The tests that
 * touch files make a test_drawer first and use paths relative to it. The drop tests share a
 * fixture that offers workbench.library; there a window is armed, the host drops files on it, and
 * the program polls for each drop and then asks for the rest of its paths.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <array>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <string>
#include <thread>

#include "dos.hpp"
#include "exec.hpp"
#include "libraries.hpp"
#include "test_drawer.hpp"
#include "tg_platform.hpp"
#include "tg_platform_drops.hpp"
#include "tg_platform_volume.hpp"
#include "workbench.hpp"

namespace fs = std::filesystem;

// The first entry of a name wins, so BARE is true in spite of the later BARE=NO. A name without a
// value, or with an empty one, means yes. FALSEHOOD is no word for no, though it begins like one;
// in "yes|Off" the Off decides, whatever its case. An entry in brackets doesn't count, and BAR
// must not match BARE.
TEST(tooltype, is_looked_up_in_the_programs_icon)
{
    const test_drawer drawer;
    fs::create_directory("elsewhere");
    write_file("elsewhere/Sorvane.info",
               "tui_mode=no\r\nBARE\nEMPTY=\nFALSEHOOD=FALSEHOOD\n(HIDDEN)\nLIST=yes|Off\nBARE=NO");
    const std::array icons{WBArg{Lock("elsewhere", SHARED_LOCK), "Sorvane"}, WBArg{nullptr, "other"}};
    const WBStartup startup{2, icons.data()};

    EXPECT_EQ(false, tg_platform_wb_tui_mode(&startup));
    const std::pair<const char*, std::optional<bool>> cases[]{
        {"BARE", true}, {"EMPTY", true}, {"FALSEHOOD", true}, {"HIDDEN", std::nullopt}, {"LIST", false}, {"BAR", {}}};
    for (const auto& [name, answer] : cases)
        EXPECT_EQ(answer, tg_platform_wb_tooltype(&startup, name)) << name;
    // The icon lies in another drawer, so a lookup that goes there has to come back.
    EXPECT_EQ(drawer.path(), fs::current_path());

    // The count decides, not the pointer: with 0 arguments the valid icon behind it must not be
    // read. The second has an argument without a lock or an icon, and the third is no startup at
    // all.
    const WBStartup no_icons{0, icons.data()};
    const WBStartup no_info{1, &icons[1]};
    for (const WBStartup* const other : {&no_icons, &no_info, static_cast<const WBStartup*>(nullptr)})
        EXPECT_EQ(std::nullopt, tg_platform_wb_tooltype(other, "BARE"));
    UnLock(icons[0].wa_Lock);
}

TEST(drawer_icon, is_made_once)
{
    const test_drawer drawer;
    tg_platform_ensure_drawer_icon("downloads");
    EXPECT_TRUE(fs::exists("downloads.info"));
    // Other content marks the icon, as a user's own would. The second call must find it and leave
    // it alone.
    write_file("downloads.info", "KEPT\n");
    tg_platform_ensure_drawer_icon("downloads");
    EXPECT_EQ("KEPT\n", read_file("downloads.info"));
}

// Only the file goes from 0644 to 0755. The drawer keeps its bits, and a missing or empty name
// must pass without harm.
TEST(set_executable, is_for_files)
{
    const test_drawer drawer;
    write_file("program", "");
    fs::create_directory("drawer");
    for (const char* const name : {"program", "drawer"})
        chmod(name, 0644);
    for (const char* const name : {"program", "drawer", "missing", ""})
        tg_platform_set_executable(name);
    EXPECT_EQ(fs::perms{0755}, fs::status("program").permissions());
    EXPECT_EQ(fs::perms{0644}, fs::status("drawer").permissions());
}

// The three numbers are all blocks, used blocks and bytes in a block: (300 - 200) * 512 / 1024 is
// 50. More used than there are gives 0 and not a huge unsigned number. 4000000000 blocks of 64 KB
// exceed 32 bits and are held at the largest value. A block size of 0 gives no answer.
TEST(free_room, counts_blocks_in_kilobytes)
{
    EXPECT_EQ(50U, tg_os4_free_kb({300, 200, 512}));
    EXPECT_EQ(400U, tg_os4_free_kb({300, 200, 4096}));
    EXPECT_EQ(0U, tg_os4_free_kb({200, 300, 512}));
    EXPECT_EQ(4294967295U, tg_os4_free_kb({4000000000, 0, 65536}));
    EXPECT_EQ(std::nullopt, tg_os4_free_kb({300, 200, 0}));
}

TEST(free_room, is_that_of_the_volume)
{
    const test_drawer drawer;
    const fs::space_info space = fs::space(".");
    const std::optional<std::uint32_t> free_kb = tg_platform_volume_free_kb(".");
    ASSERT_TRUE(free_kb);
    // Other programs may write between the two questions, so the results may differ by up to 1 GB,
    // counted in KB.
    EXPECT_NEAR(static_cast<double>(space.available) / 1024, *free_kb, 1024.0 * 1024);
    EXPECT_TRUE(tg_platform_volume_free_kb("RAM:"));
    EXPECT_FALSE(tg_platform_volume_free_kb("missing"));
}

TEST(local_epoch, counts_seconds_of_the_local_clock)
{
    // The sign in TZ is reversed: -5:30 means five and a half hours ahead of UTC, 19800 seconds.
    setenv("TZ", "XST-5:30", 1);
    tzset();
    constexpr std::int64_t ahead = 5 * 3600 + 30 * 60;
    // The system has several clocks, and they don't begin a second at the same moment.
    using namespace std::chrono;
    // Starts right at a new second, where clocks that disagree would show it.
    std::this_thread::sleep_until(ceil<seconds>(system_clock::now()));
    for (int i = 0; i < 100; ++i) {
        // Time is taken before and after, so a second that passes in between doesn't fail the
        // test, while a local clock lagging behind std::time does.
        const std::int64_t before = std::time(nullptr);
        const std::int64_t local = tg_platform_local_epoch();
        ASSERT_LE(before + ahead, local);
        ASSERT_GE(std::time(nullptr) + ahead, local);
    }
}

// Each test begins with workbench.library at version 44; a test that wants it missing sets 0
// itself.
class drops : public testing::Test {
protected:
    drops() { host::set_library("workbench.library", 44); }

    // Whatever the window is.
    Window* window() { return reinterpret_cast<Window*>(&place_); }
    // The question marks make sure that the end of the path comes from the zero which take writes.
    // A refused call gives "", so an empty result means that there was no path or no room for it.
    std::string next(bool (*take)(std::span<char>), std::size_t room = 256)
    {
        std::string path(room, '?');
        return take(path) ? path.c_str() : "";
    }

private:
    // Only its address is used, as a window that isn't null and is the same in every call of a
    // test.
    int place_ = 0;
};

// Neither a null window nor a missing library arms anything, and without arming there is no signal
// to wait for. The diagnosis names the last reason, and failed attempts count as neither polls nor
// drops.
TEST_F(drops, need_a_window_and_the_workbench)
{
    EXPECT_STREQ("not armed, polls 0, drops 0", tg_platform_console_drop_diag());
    EXPECT_FALSE(tg_platform_gui_drop_arm(nullptr));
    host::set_library("workbench.library", 0);
    EXPECT_FALSE(tg_platform_gui_drop_arm(window()));
    EXPECT_EQ(0U, tg_platform_gui_drop_sigmask());
    EXPECT_STREQ("workbench.library open failed, polls 0, drops 0", tg_platform_console_drop_diag());
}

// Two drops wait at once. A poll begins the next drop and the calls of more go on within it, so
// the place stays 300 until the second poll makes it 7.
TEST_F(drops, give_their_paths_one_after_the_other)
{
    const test_drawer drawer;
    fs::create_directory("photos");
    const std::string here = drawer.path();
    ASSERT_TRUE(tg_platform_gui_drop_arm(window()));
    host::drop_files(
        window(), {here + "/" + std::string(250, 'n'), here + "/photos", here + "/a \xE9.jpg", here + "/b"}, 300, 200);
    host::drop_files(window(), {here + "/c"}, 7, 9);
    // SetSignal with two zeros reads the signals and changes none of them.
    EXPECT_NE(0U, SetSignal(0, 0) & tg_platform_gui_drop_sigmask());
    // The first one has no room.
    EXPECT_EQ(here + "/photos", next(tg_platform_console_drop_poll));
    EXPECT_EQ(here + "/a \xE9.jpg", next(tg_platform_console_drop_more));
    // The room is as long as the drawer's path alone, so "/b" can't fit. The path is passed over
    // but still counts, as the long one did: four files, two of them delivered.
    EXPECT_EQ("", next(tg_platform_console_drop_more, here.size()));
    EXPECT_EQ(4U, tg_platform_console_drop_count());
    EXPECT_EQ(300, tg_platform_gui_drop_place().x);
    // Another one has a place of its own.
    EXPECT_EQ(here + "/c", next(tg_platform_console_drop_poll));
    EXPECT_EQ(1U, tg_platform_console_drop_count());
    EXPECT_EQ(7, tg_platform_gui_drop_place().x);
    EXPECT_EQ("", next(tg_platform_console_drop_poll));
    // Three polls, the empty one included; calls of more are not counted.
    EXPECT_STREQ("ready (GUI window), polls 3, drops 2", tg_platform_console_drop_diag());

    // Disarming throws away a drop that nobody has fetched.
    host::drop_files(window(), {here + "/b"}, 0, 0);
    tg_platform_gui_drop_disarm();
    EXPECT_EQ("", next(tg_platform_console_drop_poll));
}
