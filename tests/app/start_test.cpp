#include <gtest/gtest.h>
#include <sys/ioctl.h>

#include <array>
#include <cstdlib>
#include <filesystem>
#include <new>
#include <string>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_program.hpp"
#include "test_terminal.hpp"
#include "tg_charset.hpp"
#include "tg_guard.hpp"
#include "tg_locale.hpp"
#include "tg_main.hpp"
#include "tg_release.hpp"
#include "workbench.hpp"

namespace fs = std::filesystem;

namespace {

// Differs from the 0 and 20 that the start itself returns below, so 7 shows that the run took
// place.
constexpr int run_status = 7;

// Stands in for the run of a mode.
int write_arguments_down(int argc, char** argv)
{
    std::string arguments;
    for (int index = 0; index < argc; ++index)
        arguments += argv[index] + std::string(" ");
    write_file("arguments", arguments);
    return run_status;
}

// As the Workbench does it, but in another drawer than the program's.
int start_from_icons(const char* program, const char* project)
{
    // Static, so set up by the first call only: a second call in the same process would start with
    // the names of the first.
    static const std::array icons{WBArg{Lock("PROGDIR:", SHARED_LOCK), program}, WBArg{nullptr, project}};
    static WBStartup message{icons.size(), icons.data()};
    // The tests look for "arguments" in the drawer, where it lands only if the start goes back
    // there before the run.
    fs::current_path("/");
    // An argc of 0 marks a start from the Workbench; argv then points to the startup message and
    // not to words.
    return tg_main_start(0, reinterpret_cast<char**>(&message), write_arguments_down);
}

constexpr const char* window = "Sorvane --gui-live data/telegram-peers.txt ";
constexpr const char* iconified = "Sorvane --gui-live data/telegram-peers.txt --iconify ";
constexpr const char* console =
    "Sorvane --mtproto-start-file data/telegram-api.txt telegram-auth.bin data/phone-code-hash.txt "
    "data/telegram-peers.txt ";

}  // namespace

TEST(start, from_icons_opens_a_window_or_a_console)
{
    struct icon_start {
        const char* program;
        const char* tooltypes;
        const char* project;
        const char* arguments;
    };
    // Tool types outrank the program's name: TUI_MODE=no opens a window for SorvaneTUI. "tui"
    // counts in mixed case and inside a longer word, as in the project name "virtuixyz", but "TU
    // I" does not count. ICONIFY=off is the same as no ICONIFY.
    for (const auto& [program, tooltypes, project, arguments] : {
             icon_start{"Sorvane", "", "", window},
             icon_start{"Sorvane", "ICONIFY", "", iconified},
             icon_start{"Sorvane", "ICONIFY=off", "", window},
             icon_start{"Sorvane", "TUI_MODE", "", console},
             icon_start{"SorvaneTuI", "", "", console},
             icon_start{"SorvaneTUI", "TUI_MODE=no\nICONIFY=yes", "", iconified},
             icon_start{"Sorvane", "", "virtuixyz", console},
             icon_start{"Sorvane", "", "TU I", window},
         }) {
        SCOPED_TRACE(std::string(program) + ' ' + tooltypes + ' ' + project);
        const test_drawer drawer;
        write_file(std::string(program) + ".info", tooltypes);
        on_terminal run([=] { return start_from_icons(program, project); });
        // Compares addresses, not letters: the table has to use the constants above, as a literal
        // with the same text need not be equal.
        if (arguments == console) {
            EXPECT_EQ("[file drag-and-drop: AddAppWindow failed, polls 0, drops 0]\r\n", run.read_until("\n"));
            run.read_until("\r\n--- Sorvane closed. Press RETURN to dismiss this window. ---\r\n");
            run.type("\n");
        }
        std::string output;
        EXPECT_EQ(run_status, run.wait(&output));
        EXPECT_EQ(arguments == console ? "\r\n" : "", output);
        EXPECT_EQ(arguments, read_file("arguments"));
    }
}

TEST(start, without_a_console_window_runs_nothing)
{
    const test_drawer drawer;
    on_terminal run([] {
        // Giving up the terminal can send SIGHUP to the process, which would end it before the
        // start is tried.
        std::signal(SIGHUP, SIG_IGN);
        ioctl(0, TIOCNOTTY);
        // With no display and an empty search path there is no way to a console window either.
        // Status 0 instead of 7 shows that the run was left out.
        unsetenv("DISPLAY");
        setenv("PATH", "", 1);
        return start_from_icons("SorvaneTUI", "");
    });
    std::string output;
    EXPECT_EQ(0, run.wait(&output));
    EXPECT_EQ("", output);
    EXPECT_FALSE(fs::exists("arguments"));
}

TEST(start, from_a_shell_keeps_the_charset_except_for_self_tests)
{
    const test_drawer drawer;
    fs::create_directory("data");
    write_file("data/telegram-charset.txt", "ISO-8859-2\n");
    // ISO 8859-1 is for an option that ends in "-self-test" with something before it. "-self-test"
    // alone, "-fast" behind it, or such an ending on the program's own name leave the charset from
    // the file in force.
    for (const auto& [option, charset] : {
             std::pair{"--mtproto-self-test", tg_charset::iso_8859_1},
             std::pair{"x-self-test", tg_charset::iso_8859_1},
             std::pair{"-self-test", tg_charset::iso_8859_2},
             std::pair{"--mtproto-self-test-fast", tg_charset::iso_8859_2},
         }) {
        std::string words[]{"program-self-test", option, "last"};
        std::array arguments{words[0].data(), words[1].data(), words[2].data()};
        EXPECT_EQ(run_status, tg_main_start(3, arguments.data(), write_arguments_down));
        EXPECT_EQ(charset, tg_charset_current()) << option;
        EXPECT_EQ(std::string("program-self-test ") + option + " last ", read_file("arguments"));
        tg_locale_close();
    }
}

TEST(start, closes_everything_when_the_memory_runs_out)
{
    const test_drawer drawer;
    static bool is_open = false;
    const auto run = [](int, char**) -> int {
        is_open = true;
        // This is sure to run only if the exception is caught, as without a handler the stack need
        // not be unwound. So tg_main_start has to catch it and turn it into 20.
        const tg_at_scope_end close([] { is_open = false; });
        throw std::bad_alloc();
    };
    std::string program = "Sorvane";
    std::array arguments{program.data()};
    EXPECT_EQ(20, tg_main_start(1, arguments.data(), run));
    EXPECT_FALSE(is_open);
}

TEST(program, tells_the_system_its_version_and_stack)
{
    using namespace std::string_literals;
    const std::string program = read_file(SORVANE_PROGRAM);
    // The s keeps the zero inside the text, so the search also proves that the version ends there;
    // a plain literal would be cut off before it.
    EXPECT_NE(std::string::npos, program.find("$VER: Sorvane " TG_VERSION " (" TG_VERSION_DATE ")\0"s));
    EXPECT_NE(std::string::npos, program.find("$STACK:1048576\0"s));
}

TEST(program, does_what_its_command_line_says)
{
    const test_drawer drawer;
    // A mistake on the command line is told on standard error alone, so a script reading the
    // output gets nothing.
    const program_result mistake = run_program(SORVANE_PROGRAM, {"--nonsense"});
    EXPECT_EQ(1, mistake.status);
    EXPECT_EQ("", mistake.output);
    EXPECT_TRUE(mistake.errors.starts_with("Usage: ")) << mistake.errors;

    const test_datacentre centre;
    const program_result probe =
        run_program(SORVANE_REHEARSAL, {"--mtproto-req-dh-probe", centre.host(2), centre.port(), "2"});
    EXPECT_EQ(0, probe.status);
    EXPECT_TRUE(probe.output.ends_with("encrypted ping pong ok\n")) << probe.output;
    EXPECT_EQ("", probe.errors);
}
