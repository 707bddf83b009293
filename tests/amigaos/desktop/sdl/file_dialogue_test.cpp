#include "file_dialogue.hpp"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "test_drawer.hpp"

namespace fs = std::filesystem;

namespace {

// Stands in for the desktop's dialogue: notes in which drawer it begins, and gives the next answer.
constexpr std::string_view dialogue = R"(#!/bin/sh
for word; do
    case $word in
        --filename=*) echo "${word#*=}" >>asked ;;
        --print-xid=*) echo 0x2a >"${word#*=}" ;;
    esac
done
read -r answer <answers
sed -i 1d answers
[ "$answer" ] && printf '%s\n' "$answer"
)";

}  // namespace

TEST(file_dialogue, enters_a_drawer_where_a_file_is_wanted)
{
    const test_drawer drawer;
    fs::create_directory("photos");
    write_file("yad", dialogue);
    fs::permissions("yad", fs::perms::owner_all);
    setenv("PATH", (drawer.path().string() + ":" + std::getenv("PATH")).c_str(), 1);
    ASSERT_TRUE(host::has_file_dialogue());

    struct {
        std::string answers;
        std::optional<std::string> chosen;
        std::string asked;
        bool drawers_only = false;
    } const cases[]{
        {"sea.jpg\n", "sea.jpg", "./\n"},
        {"photos\nphotos/sea.jpg\n", "photos/sea.jpg", "./\nphotos/\n"},
        {"photos\n(null)\n", std::nullopt, "./\nphotos/\n"},
        {"photos\n", "photos", "./\n", true},
        {"\n", std::nullopt, "./\n"},
    };
    for (const auto& one : cases) {
        write_file("answers", one.answers);
        fs::remove("asked");
        unsigned long window = 0;
        const auto note_window = [&window](unsigned long number) { window = number; };
        EXPECT_EQ(one.chosen, host::ask_with_dialogue({"Send", ".", one.drawers_only}, note_window)) << one.answers;
        EXPECT_EQ(one.asked, read_file("asked"));
        EXPECT_EQ(42, window);
    }
}
