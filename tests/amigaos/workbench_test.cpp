/*
 * Checks that host::start_from_icon turns the arguments into a Workbench start message if
 * SORVANE_ICON is set, and leaves them untouched if it isn't.
 */
#include "workbench.hpp"

#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "start.hpp"
#include "test_drawer.hpp"

namespace fs = std::filesystem;

TEST(icon_start, brings_the_icons_and_their_drawers)
{
    const test_drawer drawer;
    fs::create_directories("Sorvane");
    fs::create_directories("texts");
    std::string project = "texts/letter";
    std::array<char*, 3> arguments{nullptr, project.data(), nullptr};
    int argc = 2;
    char** argv = arguments.data();
    setenv("SORVANE_ICON", "Sorvane/Sorvane", 1);
    host::start_from_icon(argc, argv);

    // An argc of 0 is how an Amiga program knows a start from Workbench; argv then points to the
    // WBStartup message instead of strings.
    EXPECT_EQ(0, argc);
    EXPECT_EQ(nullptr, std::getenv("SORVANE_ICON"));
    EXPECT_EQ(drawer.path() / "Sorvane", fs::current_path());
    const auto& message = *reinterpret_cast<const WBStartup*>(argv);
    ASSERT_EQ(2, message.sm_NumArgs);
    EXPECT_STREQ("Sorvane", message.sm_ArgList[0].wa_Name);
    EXPECT_STREQ("letter", message.sm_ArgList[1].wa_Name);
    // The path texts/letter is split into a lock on its drawer and the bare name, so the name is
    // only good with that lock as current directory.
    SetCurrentDir(message.sm_ArgList[1].wa_Lock);
    EXPECT_EQ(drawer.path() / "texts", fs::current_path());
}

TEST(icon_start, leaves_a_command_line_alone)
{
    std::array<char*, 1> arguments{};
    int argc = 1;
    char** argv = arguments.data();
    unsetenv("SORVANE_ICON");
    host::start_from_icon(argc, argv);
    EXPECT_EQ(1, argc);
    EXPECT_EQ(arguments.data(), argv);
}
