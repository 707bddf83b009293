/*
 * Follows a file that arrives under a passing name in its drawer and gets its real name only when
 * it is complete. open makes the passing file, the caller writes to its stream, and settle moves
 * it to its place or tells why not; drop gives it up. A taken name leaves the arrival open, so
 * that the caller can try another one. The first test does this on a disk without locks and links,
 * the second on one that has them.
 */
#include "tg_file_arrival.hpp"

#include <gtest/gtest.h>

#include <cstdio>

#include "file_calls.hpp"
#include "test_drawer.hpp"

namespace fs = std::filesystem;

TEST(file_arrival, takes_nobody_s_place_on_a_plain_disk)
{
    const test_drawer drawer;
    fs::create_directory("in");
    write_file("in/letter", "mine");
    // A switch for the whole program, so the test sets it back at its end.
    disk_is_plain = true;
    tg_file_arrival first;
    tg_file_arrival second;
    ASSERT_TRUE(first.open("in"));
    std::fputs("first", first.stream());
    ASSERT_TRUE(second.open("in"));
    std::fputs("second", second.stream());
    // Without links or a rename that spares other files, the taken name still has to be noticed.
    // The two arrivals share a drawer and must not mix their contents.
    EXPECT_EQ(tg_file_settled::name_taken, first.settle("in/letter", tg_file_taken::left));
    EXPECT_EQ(tg_file_settled::yes, first.settle("in/letter-2", tg_file_taken::left));
    EXPECT_EQ(tg_file_settled::yes, second.settle("in/letter-3", tg_file_taken::left));
    EXPECT_EQ("mine", read_file("in/letter"));
    EXPECT_EQ("first", read_file("in/letter-2"));
    EXPECT_EQ("second", read_file("in/letter-3"));

    // Somebody cleans up.
    ASSERT_TRUE(first.open("in"));
    // The passing name now belongs to a different file. settle must not give that one the letter's
    // name, and drop must not delete it.
    fs::remove("in/arriving-1.tg-new");
    write_file("in/arriving-1.tg-new", "half of another file");
    EXPECT_EQ(tg_file_settled::failed, first.settle("in/letter-4", tg_file_taken::left));
    first.drop();
    EXPECT_TRUE(fs::exists("in/arriving-1.tg-new"));
    disk_is_plain = false;
}

TEST(file_arrival, takes_its_place_only_when_it_is_whole)
{
    const test_drawer drawer;
    fs::create_directory("in");
    write_file("in/letter", "mine");
    // This leftover has to be gone in the end: the last count allows only letter and letter-2.
    write_file("in/arriving-1.tg-new", "a killed program's");

    tg_file_arrival first;
    tg_file_arrival second;
    EXPECT_FALSE(first.open("missing"));
    ASSERT_TRUE(first.open("in"));
    ASSERT_TRUE(second.open("PROGDIR:in/"));
    std::fputs("first", first.stream());
    std::fputs("second", second.stream());
    EXPECT_EQ(tg_file_settled::name_taken, first.settle("in/letter", tg_file_taken::left));
    EXPECT_EQ("mine", read_file("in/letter"));
    // A target that can't be reached fails, but costs nothing: the next line settles the same
    // arrival.
    EXPECT_EQ(tg_file_settled::failed, first.settle("missing/letter", tg_file_taken::left));
    EXPECT_EQ(tg_file_settled::yes, first.settle("in/letter-2", tg_file_taken::left));
    EXPECT_EQ(tg_file_settled::yes, second.settle("in/letter", tg_file_taken::replaced));
    EXPECT_EQ("first", read_file("in/letter-2"));
    EXPECT_EQ("second", read_file("in/letter"));

    // It begins anew, and comes to nothing.
    ASSERT_TRUE(first.open("in"));
    std::fputs("more than this disk holds", first.stream());
    // Opening again while a file is open throws away what was written so far.
    ASSERT_TRUE(first.open("in"));
    std::fputs("more than this disk holds", first.stream());
    {
        // The 25 bytes still wait in the stream's buffer, so the disk with room for 10 refuses
        // them only in settle. The old letter must survive, even with replaced.
        const small_disk disk(10);
        EXPECT_EQ(tg_file_settled::failed, first.settle("in/letter", tg_file_taken::replaced));
    }
    first.drop();
    EXPECT_EQ("second", read_file("in/letter"));
    EXPECT_EQ(2, std::distance(fs::directory_iterator("in"), fs::directory_iterator()));
}
