// The files of photos, which the user lets have only so much room.
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <set>

#include "test_drawer.hpp"
#include "tg_gui_photo_disk_cache.hpp"

namespace {

constexpr std::size_t megabyte = 1048576;

// The older, the higher the age.
void write_photo(const std::string& name, std::size_t size, int age)
{
    // One reading of the clock serves the whole run, so two ages differ by exactly the minutes
    // given, however long the writing takes.
    static const auto now = std::filesystem::file_time_type::clock::now();
    const std::string path = "photos/" + name;
    std::filesystem::create_directory("photos");
    write_file(path, std::string(size, 'x'));
    // This has to follow the writing, which would set the file's time to the present and make each
    // photo the newest.
    std::filesystem::last_write_time(path, now - std::chrono::minutes(age));
}

std::set<std::string> files()
{
    std::set<std::string> names;
    // The iterator throws where the drawer doesn't exist, so a test calls this only after it has
    // written something there. The set makes the order of the entries irrelevant.
    for (const auto& entry : std::filesystem::directory_iterator("photos"))
        names.insert(entry.path().filename());
    return names;
}

// Until nothing is left to do.
std::optional<tg_gui_photo_disk_cache::cleared> run(tg_gui_photo_disk_cache& cache, std::uint64_t shown = 0)
{
    std::optional<tg_gui_photo_disk_cache::cleared> end;
    // The bound turns a cache that never finishes into a failed test instead of an endless one.
    // The callback tells the cache which photo is on the screen, and the last result that a step
    // hands back is kept.
    for (int i = 0; cache.is_pending() && i < 100; ++i)
        if (const auto cleared = cache.step([shown](std::uint64_t id) { return id == shown; }))
            end = cleared;
    EXPECT_FALSE(cache.is_pending());
    return end;
}

}  // namespace

TEST(photo_files, go_when_they_are_the_oldest_and_nobody_sees_them)
{
    const test_drawer drawer;
    write_photo("tgph0000000A0000000b.jpg", 4 * megabyte, 9);
    write_photo("tgph0000000000000001.jpg", 4 * megabyte, 8);
    write_photo("tgph0000000000000002-l.pgc", 4 * megabyte, 7);
    write_photo("tgph0000000000000003.jpg", 4 * megabyte, 6);
    write_photo(std::string(150, 'h') + ".jpg", 9 * megabyte, 99);
    write_photo("holidays.jpg", 9 * megabyte, 99);
    tg_gui_photo_disk_cache cache(10);
    // The name holds the id as two halves of eight hex digits, so 0000000A0000000b is the photo
    // shown here. Four photos make 16 MB against a limit of 10. The oldest is on the screen and
    // stays, and the next two go: 16, 12, 8. The two files with other names are older and larger,
    // but neither count nor go.
    run(cache, 0xA0000000B);
    EXPECT_EQ((std::set<std::string>{"tgph0000000A0000000b.jpg", "tgph0000000000000003.jpg", "holidays.jpg",
                                     std::string(150, 'h') + ".jpg"}),
              files());

    // One comes, and takes the place of what has gone from the screen.
    write_photo("tgph0000000000000004.jpg", 4 * megabyte, 0);
    // 8 MB and the new 4 make 12, so one photo has to go. Nothing is on the screen in this run,
    // which leaves the oldest without protection.
    cache.note("photos/tgph0000000000000004.jpg");
    run(cache);
    EXPECT_FALSE(files().contains("tgph0000000A0000000b.jpg"));
    EXPECT_EQ(4U, files().size());

    // A lower limit holds for what is there, and none for nothing.
    cache.set_limit(0);
    run(cache);
    EXPECT_EQ(4U, files().size());
    // 8 MB are over the new limit of 5, and one photo less brings them to 4. The 0 before it
    // removed nothing, as it means no limit.
    cache.set_limit(5);
    run(cache);
    EXPECT_EQ(3U, files().size());
}

TEST(photo_files, stay_when_all_of_them_are_on_the_screen)
{
    const test_drawer drawer;
    write_photo("tgph0000000000000001.jpg", 11 * megabyte, 1);
    tg_gui_photo_disk_cache cache(10);
    run(cache, 1);
    EXPECT_EQ(1U, files().size());
    // The run before has ended with 11 MB still there, over the limit. Without this call nothing
    // would be pending, and the photo would stay after leaving the screen.
    cache.look_at_limit();
    run(cache);
    EXPECT_TRUE(files().empty());
}

TEST(photo_files, are_cleared_and_counted)
{
    const test_drawer drawer;
    // Thirty files of 52428 bytes are about 1.5 MB, far below the limit of 50, so the first run
    // removes none and clear() finds them all. Their ids go from 0x10 to 0x39, and the 0xF shown
    // later is none of them.
    for (int i = 0; i < 30; ++i)
        write_photo("tgph00000000000000" + std::to_string(10 + i) + ".jpg", megabyte / 20, i);
    write_photo("notes", 5, 0);
    // A drawer whose name begins like a photo's must survive the clearing, and so must a file with
    // another name.
    std::filesystem::create_directory("photos/tgphdrawer");
    tg_gui_photo_disk_cache cache(50);
    run(cache);
    cache.clear();
    const auto cleared = run(cache, 0xF);
    ASSERT_TRUE(cleared);
    EXPECT_EQ(30U, cleared->files);
    EXPECT_EQ(30 * (megabyte / 20), cleared->bytes);
    EXPECT_EQ(0U, cleared->busy);
    EXPECT_EQ((std::set<std::string>{"notes", "tgphdrawer"}), files());
}

TEST(photo_files, are_none_without_a_drawer)
{
    const test_drawer drawer;
    tg_gui_photo_disk_cache cache(50);
    EXPECT_FALSE(cache.is_pending());
    // Clearing nothing still ends with a result, so whoever asked for it gets an answer with zero
    // files.
    cache.clear();
    const auto cleared = run(cache);
    ASSERT_TRUE(cleared);
    EXPECT_EQ(0U, cleared->files);
    EXPECT_FALSE(cleared->is_incomplete);
}
