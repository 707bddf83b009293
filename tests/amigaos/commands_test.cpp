/*
 * Runs small shell scripts through SystemTags and checks what its result says about commands that
 * end, fail to start, are killed or go on running, then checks how move_to_console_window starts
 * the program again in an xterm. A test first makes a test_drawer, whose directory is also the
 * current one, then a commands object that points PATH there. The scripts write what they saw into
 * files in that directory, and the test reads them back once the command has returned or, for one
 * beside the program, once its file has content.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>

#include "console_window.hpp"
#include "dos.hpp"
#include "start.hpp"
#include "test_drawer.hpp"

namespace {

// Commands of the test's own, and no others.
struct commands {
    // PATH is replaced and not extended, so a name like "missing" can't turn up elsewhere on the
    // machine. Scripts therefore need full paths for other tools, as in /bin/sleep. The setting
    // outlives the object.
    explicit commands(const test_drawer& drawer) { setenv("PATH", drawer.path().c_str(), 1); }

    static void add(const char* name, const std::string& script)
    {
        write_file(name, "#!/bin/sh\n" + script);
        std::filesystem::permissions(name, std::filesystem::perms::owner_all);
    }
};

std::int32_t run(const char* command)
{
    return SystemTags(command, nullptr, nullptr);
}

}  // namespace

TEST(command, gets_its_words_as_they_are)
{
    const test_drawer drawer;
    const commands own(drawer);
    // The brackets make word borders and empty words visible, and 7 can be mistaken neither for
    // success nor for a failed start.
    commands::add("show", R"(for word; do printf '[%s]' "$word"; done >shown; exit 7)");
    // Only double quotes group here: d"e f"g is one word and "" an empty one. Single quotes, $(x),
    // backticks, semicolon, > and the backslash stay plain characters, so 'h i' falls into two
    // words.
    EXPECT_EQ(7, run(R"( show  a "b  c" d"e f"g "" $(x) `x` 'h i' ;x>y\)"));
    EXPECT_EQ(R"([a][b  c][de fg][][$(x)][`x`]['h][i'][;x>y\])", read_file("shown"));
}

TEST(command, that_does_not_start_is_a_failure)
{
    const test_drawer drawer;
    const commands own(drawer);
    EXPECT_EQ(-1, run("missing"));
    EXPECT_EQ(-1, run(""));
    // Executable, but without a "#!" line: the kernel refuses it, while a shell would run it and
    // give 0.
    write_file("text", "exit 0\n");
    std::filesystem::permissions("text", std::filesystem::perms::owner_all);
    EXPECT_EQ(-1, run("text")) << "a shell must have read it";
    // A command ended by a signal has no exit code of its own. The 20 keeps it apart from the -1
    // of one that never started.
    commands::add("killed", "kill -9 $$");
    EXPECT_EQ(20, run("killed"));
}

TEST(command, that_goes_on_counts_as_done_and_is_nobodys_child)
{
    const test_drawer drawer;
    const commands own(drawer);
    // exec keeps the process id, so the number that the shell wrote is that of the sleep.
    commands::add("browser", "echo $$ >process; exec /bin/sleep 120");
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(0, run("browser"));
    const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
    EXPECT_GT(taken.count(), 2.5);
    // Well under the 120 seconds of the sleep, so the 0 can't come from the command having ended.
    EXPECT_LT(taken.count(), 100);
    // ECHILD means that no child is left at all, neither running nor waiting to be collected.
    EXPECT_EQ(-1, waitpid(-1, nullptr, WNOHANG));
    EXPECT_EQ(ECHILD, errno);
    EXPECT_EQ(0, kill(std::stoi(read_file("process")), SIGTERM)) << "it was ended too early";
}

TEST(command, goes_on_beside_the_program_when_nobody_waits_for_it)
{
    const test_drawer drawer;
    const commands own(drawer);
    commands::add("player", "echo $$ >process; exec /bin/sleep 120");
    const auto start_beside = [](const char* command) {
        const BPTR input = Open("NIL:", MODE_OLDFILE);
        const BPTR output = Open("NIL:", MODE_NEWFILE);
        const std::int32_t result = SystemTags(command, input, output, {.SYS_Asynch = true});
        // They are the command's when it has started.
        if (result != 0) {
            Close(input);
            Close(output);
        }
        return result;
    };
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(0, start_beside("player song"));
    const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
    EXPECT_LT(taken.count(), 2.5);
    // The shell creates the file before echo fills it, and std::stoi would throw on an empty text.
    while (!std::filesystem::exists("process") || read_file("process").empty())
        Delay(1);
    EXPECT_EQ(0, kill(std::stoi(read_file("process")), SIGTERM));
#ifndef __powerpc__
    // The emulator says so only to who waits.
    EXPECT_EQ(-1, start_beside("missing"));
#endif
}

TEST(command, that_does_not_start_is_a_failure_also_for_a_caller_who_ignores_children)
{
    const test_drawer drawer;
    const auto start = [&drawer] {
        const commands own(drawer);
        // With SIGCHLD ignored the kernel collects children itself and waitpid finds none, so a
        // failed start can't be learnt from an exit status alone.
        std::signal(SIGCHLD, SIG_IGN);
        host::start();
        std::exit(run("missing") == -1 ? 0 : 1);
    };
    // The function runs in a process of its own, so its signal setting, PATH and exit don't reach
    // the other tests.
    EXPECT_EXIT(start(), testing::ExitedWithCode(0), "");
}

TEST(console_window, is_the_program_once_more_in_an_xterm)
{
    const test_drawer drawer;
    std::filesystem::create_directory("elsewhere");
    const auto start = [&drawer] {
        const commands own(drawer);
        host::remember_start("SorvaneTUI", std::array{std::string("a b").data()});
        // Changed after remember_start, yet the paths expected below begin with the old directory:
        // they must not depend on where the program has gone since.
        std::filesystem::current_path("elsewhere");
        host::move_to_console_window("20/30/640/440/A title/CLOSE");
        // Reached only if the call above returns. 5 also tells that SORVANE_ICON isn't left set
        // when no xterm could be started.
        std::exit(std::getenv("SORVANE_ICON") == nullptr ? 5 : 6);
    };
    EXPECT_EXIT(start(), testing::ExitedWithCode(5), "") << "there was no xterm yet";
    // Writes the variable and then each argument on its own line, one directory up because the
    // program has moved to "elsewhere". Its exit code 7 becomes that of the whole program.
    commands::add("xterm", R"(printf '%s\n' "$SORVANE_ICON" "$@" >../shown; exit 7)");
    EXPECT_EXIT(start(), testing::ExitedWithCode(7), "");
    const std::string shown = read_file("shown");
    const std::string here = drawer.path().string();
    EXPECT_TRUE(shown.starts_with(here + "/SorvaneTUI\n-u8\n")) << shown;
    // Of 20/30/640/440 the first two numbers become the offset +20+30, the other two a size of 80
    // columns and 27 rows.
    EXPECT_NE(std::string::npos, shown.find("\n-T\nA title\n-geometry\n80x27+20+30\n-e\n")) << shown;
    EXPECT_TRUE(shown.ends_with("\n" + here + "/a b\n")) << shown;
}
