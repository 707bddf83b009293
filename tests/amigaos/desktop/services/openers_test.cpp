#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>

#include "test_drawer.hpp"
#include "workbench_icons.hpp"

namespace fs = std::filesystem;

class opener : public testing::Test {
protected:
    opener()
    {
        fs::create_directory("bin");
        for (const char* const program : {"bin/xdg-open", "bin/dbus-send"}) {
            // The quotes around $@ keep an argument with blanks on one line, so a name that was
            // split on its way shows as several lines.
            write_file(program, "#!/bin/sh\nfor word in \"$@\"; do echo \"$word\" >>'" + log + "'; done\n");
            fs::permissions(program, fs::perms::owner_all);
        }
        setenv("PATH", ((drawer.path() / "bin").string() + ":/usr/bin:/bin").c_str(), 1);
    }

    std::string at(const std::string& name) const { return drawer.path() / name; }
    std::string opened() const { return fs::exists(log) ? read_file(log) : ""; }

    // Has to stay above log, whose initialiser calls at() and so needs the path of the drawer.
    test_drawer drawer;
    std::string log = at("log");
};

TEST_F(opener, gets_a_file_as_one_argument)
{
    const std::string name = at("a $(touch b) \"c\".txt");
    // The text begins with MZ like a DOS program, yet it has to be opened: two letters alone don't
    // make it one.
    write_file(name, "MZ is short for a name");
    EXPECT_TRUE(OpenWorkbenchObject(name.c_str()));
    EXPECT_EQ(name + "\n", opened());
}

TEST_F(opener, gets_nothing_that_it_would_run)
{
    write_file("photo.Desktop", "text");
    write_file("photo.kdelnk", "text");
    write_file("mod.jar", "text");
    write_file("mod.exe", "text");
    write_file("holiday.Lnk", "text");
    // These last two have no telling suffix and are known by their content. The length 5 is needed
    // because the string holds a zero byte, at which it would otherwise end.
    write_file("photo", "# nice\n[Desktop Entry]\nExec=touch b\n");
    write_file("holiday", std::string("MZ\x90\0\3", 5));
    for (const char* const name :
         {"photo.Desktop", "photo.kdelnk", "mod.jar", "mod.exe", "holiday.Lnk", "photo", "holiday"})
        EXPECT_FALSE(OpenWorkbenchObject(at(name).c_str())) << name;
    EXPECT_EQ("", opened());
}

TEST_F(opener, is_not_asked_for_a_program)
{
    fs::copy("/bin/mkdir", "game");
    // Without the right to execute, the copy can't be started as it is. The call has to set that
    // right itself and leave the log empty.
    fs::permissions("game", fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_TRUE(OpenWorkbenchObject(at("game").c_str()));
    EXPECT_EQ("", opened());
    EXPECT_EQ(fs::perms::owner_exec, fs::status("game").permissions() & fs::perms::owner_exec);
}

TEST_F(opener, shows_the_selected_file_of_a_drawer)
{
    fs::create_directory("new files");
    write_file("new files/a,b.txt", "");
    write_file("new files/c.txt", "");
    const auto pick = [](const char* name) {
        return std::string_view(name) == "a,b.txt" ? icon_pick::select : icon_pick::unselect;
    };
    EXPECT_TRUE(ChangeWorkbenchSelection(at("new files").c_str(), pick));
    // dbus-send parts the members of an array at commas, so the comma in a,b.txt has to travel as
    // %2C or it would make two names of one.
    EXPECT_NE(std::string::npos, opened().find("array:string:file://" + at("new%20files/a%2Cb.txt") + "\n"));
    EXPECT_FALSE(ChangeWorkbenchSelection(at("new files").c_str(), [](const char*) { return icon_pick::leave; }));
}

TEST_F(opener, leaves_a_drawer_to_the_selection_where_a_file_manager_answers)
{
    fs::create_directory("files");
    EXPECT_TRUE(OpenWorkbenchObject(at("files").c_str()));
    EXPECT_EQ(std::string::npos, opened().find(at("files")));

    // Now dbus-send fails and logs nothing, so the path has to reach xdg-open instead. The log is
    // removed to show this second call alone.
    write_file("bin/dbus-send", "#!/bin/sh\nexit 1\n");
    fs::remove(log);
    EXPECT_TRUE(OpenWorkbenchObject(at("files").c_str()));
    EXPECT_EQ(at("files") + "\n", opened());
}
