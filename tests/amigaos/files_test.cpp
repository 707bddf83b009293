/*
 * Checks how Amiga names, locks and protection bits are carried over to the host's files. A test
 * works in a new test_drawer, which is both the current directory and the place that PROGDIR:
 * stands for. Locks from Lock and ParentDir go back through UnLock, while SetCurrentDir only swaps
 * the lock in use for the one before it.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <filesystem>

#include "dos.hpp"
#include "names.hpp"
#include "test_drawer.hpp"

namespace fs = std::filesystem;

TEST(lock, leads_to_a_drawer_and_back)
{
    const test_drawer drawer;
    fs::create_directory("inner");
    const BPTR inner = Lock("PROGDIR:inner", SHARED_LOCK);
    ASSERT_NE(nullptr, inner);

    const BPTR before = SetCurrentDir(inner);
    EXPECT_EQ(drawer.path() / "inner", fs::current_path());
    // The swap gives back the very lock that was set, so it is still the test's own to compare and
    // unlock.
    EXPECT_EQ(inner, SetCurrentDir(before));
    EXPECT_EQ(drawer.path(), fs::current_path());

    EXPECT_EQ(LOCK_SAME_VOLUME, SameLock(inner, before));
    const BPTR again = Lock("inner/", SHARED_LOCK);
    // Two separate locks are the same when they are on the same drawer, even if one name ends in a
    // slash.
    EXPECT_EQ(LOCK_SAME, SameLock(inner, again));
    UnLock(again);
    UnLock(inner);
}

TEST(lock, knows_the_drawer_above)
{
    const test_drawer drawer;
    fs::create_directory("inner");
    write_file("inner/file", "");
    const BPTR inner = Lock("inner", SHARED_LOCK);
    const BPTR here = Lock(".", SHARED_LOCK);
    const BPTR disk = Lock("/", SHARED_LOCK);
    const BPTR file = Lock("inner/file", SHARED_LOCK);
    const BPTR above_file = ParentDir(file);
    const BPTR above_inner = ParentDir(inner);
    ASSERT_TRUE(above_file != nullptr && above_inner != nullptr);
    EXPECT_EQ(LOCK_SAME, SameLock(inner, above_file));
    EXPECT_EQ(LOCK_SAME, SameLock(here, above_inner));
#ifndef __powerpc__
    // The emulator has a drawer of its own for "/".
    EXPECT_EQ(nullptr, ParentDir(disk));
#endif
    // ParentDir gives a lock of its own, so its results are unlocked along with the others.
    for (const BPTR lock : {inner, here, disk, file, above_file, above_inner})
        UnLock(lock);
    EXPECT_STREQ("c", FilePart("a:b/c"));
    EXPECT_STREQ("b", FilePart("a:b"));
    EXPECT_STREQ("a", FilePart("a"));
}

TEST(lock, is_on_files_and_drawers_only)
{
    const test_drawer drawer;
    EXPECT_EQ(nullptr, Lock("missing", SHARED_LOCK));
    EXPECT_EQ(nullptr, Lock("", SHARED_LOCK));
    EXPECT_EQ(nullptr, Lock("NIL:", SHARED_LOCK));
}

TEST(lock, gives_a_name_that_fits_or_none)
{
    const test_drawer drawer;
    const std::string path = drawer.path();
    const BPTR lock = Lock(".", SHARED_LOCK);
    std::array<char, 200> name;
    const auto room = static_cast<std::int32_t>(path.size());
    // The room has to hold the closing zero too: a path of 20 characters doesn't fit in 20 bytes
    // but does in 21.
    EXPECT_FALSE(NameFromLock(lock, name.data(), room));
    ASSERT_TRUE(NameFromLock(lock, name.data(), room + 1));
    EXPECT_EQ(path, name.data());
    UnLock(lock);

    // "/part" adds 5 characters, which leaves no byte for the closing zero. The refused call must
    // not touch the buffer, as the next check shows.
    const auto longer = static_cast<std::uint32_t>(path.size() + 5);
    EXPECT_FALSE(AddPart(name.data(), "part", longer));
    EXPECT_EQ(path, name.data());
    ASSERT_TRUE(AddPart(name.data(), "part", longer + 1));
    EXPECT_EQ(path + "/part", name.data());
}

TEST(names, are_found_as_they_are_typed)
{
    const test_drawer drawer;
    fs::create_directory("Gr\u00fc\u00dfe");
    // The same name in UTF-8 and in Latin-1. The last e is written as \x65 because a plain e
    // behind \xDF would be read as another hex digit.
    for (const char* const name : {"Gr\u00fc\u00dfe", "PROGDIR:Gr\xFC\xDF\x65"}) {
        const BPTR lock = Lock(name, SHARED_LOCK);
        EXPECT_NE(nullptr, lock) << name;
        UnLock(lock);
    }
    // A new one stays as it is.
    EXPECT_EQ("neu\xFC", host::path_of("neu\xFC"));
}

TEST(temporary_files, go_where_nobody_else_can_reach_them)
{
    const test_drawer drawer;
    const std::string first = drawer.path() / "runtime/sorvane";
    EXPECT_EQ(first + "/x", host::path_of("T:x"));
    // Where programs go that are told nothing, as by cron.
    unsetenv("XDG_RUNTIME_DIR");
    const std::optional<std::string> second = host::path_of("T:x");
    EXPECT_TRUE(second && second->ends_with("/x"));
    setenv("XDG_RUNTIME_DIR", (drawer.path() / "runtime").c_str(), 1);
    // Now the group can get in, so the drawer is passed over for the second place. The names are
    // worked out anew at each call.
    chmod(first.c_str(), 0770);
    EXPECT_EQ(second, host::path_of("T:x"));
    fs::rename(first, "mine");
    chmod("mine", 0700);
    // This one has the right mode but is reached through a link, which is refused too. The target
    // is relative to the link's own drawer, runtime, hence the "../".
    fs::create_directory_symlink("../mine", first);
    EXPECT_EQ(second, host::path_of("T:x"));
}

TEST(protection, changes_who_may_run_a_file_and_nothing_else)
{
    const test_drawer drawer;
    write_file("program", "");
    const auto mode = [] {
        struct stat found {};
        stat("program", &found);
        return found.st_mode & 07777;
    };
    // Execution is given to those who may read: 0460 becomes 0570, with nothing for the others,
    // who have no rights.
    for (const auto& [plain, executable] : {std::pair{0644U, 0755U}, {0600U, 0700U}, {0460U, 0570U}}) {
        chmod("program", plain);
        // The Amiga bit forbids when it is set, so 0 allows execution and FIBF_EXECUTE takes it
        // away.
        EXPECT_TRUE(SetProtection("program", 0));
        EXPECT_EQ(executable, mode());
        EXPECT_TRUE(SetProtection("program", FIBF_EXECUTE));
        EXPECT_EQ(plain, mode());
    }
}
