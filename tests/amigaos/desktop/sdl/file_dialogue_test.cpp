/*
 * Runs host::ask_with_dialogue against a shell script that takes the place of yad in the PATH. The
 * script logs the options it gets in "asked", writes a window number where it is told to, and
 * prints the next line of "answers". Each case sets up the answers, asks once, and compares the
 * chosen paths, the log and the window number.
 */
#include "file_dialogue.hpp"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "test_drawer.hpp"

namespace fs = std::filesystem;

namespace {

// Stands in for the desktop's dialogue: notes what it is asked for, and gives the next answer.
constexpr std::string_view dialogue = R"(#!/bin/sh
for word; do
    case $word in
        --filename=*) echo "${word#*=}" >>asked ;;
        --multiple | --save | --directory | --file-filter=*) echo "$word" >>asked ;;
        --print-xid=*) echo 0x2a >"${word#*=}" ;;
    esac
done
read -r answer <answers
sed -i 1d answers
[ "$answer" ] && printf '%s\n' "$answer"
)";

}  // namespace

TEST(file_dialogue, gives_what_was_wanted)
{
    const test_drawer drawer;
    fs::create_directory("photos");
    write_file("yad", dialogue);
    fs::permissions("yad", fs::perms::owner_all);
    // The test's drawer stands before the old PATH, so that the script is found rather than an
    // installed yad.
    setenv("PATH", (drawer.path().string() + ":" + std::getenv("PATH")).c_str(), 1);
    ASSERT_TRUE(host::has_file_dialogue());

    using paths = std::vector<std::string>;
    using host::file_wish;
    struct {
        std::string answers;
        paths chosen;
        std::string asked;
        file_wish wish = file_wish::file;
        std::string name{};
        paths patterns{};
    } const cases[]{
        {"sea.jpg\n", {"sea.jpg"}, "./\n"},
        {"photos\nphotos/sea.jpg\n", {"photos/sea.jpg"}, "./\nphotos/*\n"},
        {"photos\n(null)\n", {}, "./\nphotos/*\n"},
        {"photos\nphotos/lake.jpg\n",
         {"photos/lake.jpg"},
         "--save\n./lake.jpg\n--save\nphotos/lake.jpg\n",
         file_wish::new_file,
         "lake.jpg"},
        {"photos\n", {"photos"}, "--directory\n./\n", file_wish::drawer},
        {"\n", {}, "./\n"},
        {"/a/sea.jpg///a/two  words///b\n",
         {"/a/sea.jpg", "/a/two  words", "/b"},
         "--multiple\n./\n",
         file_wish::several_files},
        {"/a/sea.jpg\n",
         {"/a/sea.jpg"},
         "--save\n--file-filter=*.jpg *.p | *.[jJ][pP][gG] *.[pP]\n--file-filter=* | *\n./lake.jpg\n",
         file_wish::new_file,
         "lake.jpg",
         {"*.jpg", "*.p"}},
    };
    for (const auto& one : cases) {
        write_file("answers", one.answers);
        // The script only appends to its log, so the last case's lines have to go.
        fs::remove("asked");
        unsigned long window = 0;
        const auto note_window = [&window](unsigned long number) { window = number; };
        const host::file_question question{"Send", ".", one.name, one.patterns, one.wish};
        EXPECT_EQ(one.chosen, host::ask_with_dialogue(question, note_window)) << one.answers;
        EXPECT_EQ(one.asked, read_file("asked"));
        // The script's 0x2a, which can only have come through note_window.
        EXPECT_EQ(42, window);
    }
}
