/*
 * Runs small programs on a terminal and compares what they print, read and return with what a user
 * would see and type. The lambda handed to on_terminal is the program; the test body plays the
 * user, waits with read_until for a certain output, types, and takes the exit status from wait.
 * Most programs go through run, which prepares the host, the stack and the locale before the body
 * begins. Waiting for output before typing matters, since the program may have to change the
 * terminal's mode or charset first. The console_ui tests need no terminal and look at the produced
 * text, with settings that last from one step to the next.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <array>
#include <cstdio>
#include <string>

#include "start.hpp"
#include "test_clock.hpp"
#include "test_drawer.hpp"
#include "test_terminal.hpp"
#include "tg_charset.hpp"
#include "tg_console_ui.hpp"
#include "tg_format.hpp"
#include "tg_locale.hpp"
#include "tg_lone_return.hpp"
#include "tg_platform.hpp"
#include "tg_terminal.hpp"

namespace {

// Starts as the program does.
template <class function>
int run(function)
{
    host::start();
    // The callback captures nothing, so the function travels as a type and is made anew inside
    // with function{}. That compiles only for a lambda without captures; values have to be made in
    // the body itself.
    return tg_platform_run_with_safe_stack(
        [](int, char**) {
            tg_locale_open();
            return function{}();
        },
        0, nullptr);
}

// Whether Return alone is meant that comes so many milliseconds behind the question, or behind the one before.
std::string meant(std::initializer_list<int> pauses)
{
    // Time stands still here except where the loop moves it, so the pauses are exact and the test
    // doesn't sleep. The clock has to be there before lone_return, which stands for the moment of
    // the question.
    struct : test_clock {
        host::moment now() override { return time; }
        host::moment time = clock::now();
    } clock;
    tg_lone_return lone_return;
    std::string said;
    for (const int pause : pauses) {
        clock.time += std::chrono::milliseconds(pause);
        said += lone_return.is_meant() ? 'y' : 'n';
    }
    return said;
}

// The prompt ends in a line feed, which sends it off.
void expect_hidden_line(bool complete, std::string_view text)
{
    // Room for seven bytes and the closing zero, so "0123456789" comes back as "0123456".
    std::array<char, 8> line;
    tg_print(stdout, "Password: \n");
    EXPECT_EQ(complete, tg_platform_stdin_read_hidden_line(line));
    EXPECT_STREQ(std::string(text).c_str(), line.data());
}

}  // namespace

TEST(stack, is_refused_when_too_small)
{
    // A status that neither the refusal (20) nor the body (7) gives, so that a limit which didn't
    // take effect can be told from a wrong answer.
    constexpr int has_no_limits = 99;
    const auto start_with = [](rlim_t size) {
        return on_terminal([size] {
            // Only the soft limit changes. It is read back because setrlimit may be ignored, and
            // the program runs only when the limit is really the one asked for.
            rlimit limit{};
            getrlimit(RLIMIT_STACK, &limit);
            limit.rlim_cur = size;
            setrlimit(RLIMIT_STACK, &limit);
            getrlimit(RLIMIT_STACK, &limit);
            return limit.rlim_cur == size ? run([] { return 7; }) : has_no_limits;
        });
    };
    std::string message;
    // One byte below the smallest stack that is accepted, 819200. The body's 7 must not appear, as
    // the refusal comes before it runs. The message has "\r\n" because the terminal puts a
    // carriage return before each line feed.
    on_terminal small = start_with(819199);
    const int status = small.wait(&message);
    if (status == has_no_limits)
        GTEST_SKIP() << "An emulator keeps the stack as it is.";
    EXPECT_EQ(20, status);
    EXPECT_EQ(
        "Sorvane needs a 1048576 byte stack; this one is 819199.\r\n"
        "In a Shell type \"stack 1048576\" once, then run it again,\r\n"
        "or start it from its icon, which sets the stack for you.\r\n",
        message);
    on_terminal enough = start_with(819200);
    EXPECT_EQ(7, enough.wait());
}

// The program works in ISO 8859-7 while the terminal speaks UTF-8, so output and keys are
// converted on their way. After the switch to UTF-8 both pass unchanged, and a letter arrives byte
// by byte.
TEST(console_input, speaks_the_display_charset)
{
    on_terminal program([] {
        return run([] {
            tg_charset_select(tg_charset::iso_8859_7);
            char key = 0;
            // Nothing has been typed yet, and a wait of 0 must return at once with that answer.
            EXPECT_EQ(tg_stdin_result::nothing, tg_platform_stdin_read_char(0, key));
            EXPECT_TRUE(tg_platform_stdin_set_raw(true));
            tg_print(stdout, "\xC3\xE5\xE9\xDC\n");
            std::string typed;
            // Raw mode hands over Return as '\r', which ends the loop; so does a wait in which no
            // key comes.
            while (tg_platform_stdin_read_char(10, key) == tg_stdin_result::read && key != '\r')
                typed += key;
            // Alpha becomes E1 and the euro sign A4. The dash has no place in the charset and
            // becomes '-', the Chinese character becomes '?', and the combining accent vanishes.
            EXPECT_EQ("\xE1\xA4 -?", typed);
            tg_console_ui_set_charset(tg_console_charset::utf8);
            tg_print(stdout, "\u0393\n");
            EXPECT_EQ(tg_stdin_result::read, tg_platform_stdin_read_char(10, key));
            // Alpha is CE B1 in UTF-8, and one call gives one byte, here the first.
            EXPECT_EQ('\xCE', key);
            return 0;
        });
    });
    // The greeting is printed after raw mode is on. Keys typed earlier could still meet the
    // terminal's line mode, which turns '\r' into '\n'.
    program.read_until("\u0393\u03b5\u03b9\u03ac\r\n");
    program.type("\u03b1\u20ac \u2013\u4e2d\u0301\r");
    program.read_until("\u0393\r\n");
    program.type("\u03b1");
    EXPECT_EQ(0, program.wait());
}

TEST(console_input, hides_passwords_and_keeps_them_as_typed)
{
    on_terminal program([] {
        return run([] {
            expect_hidden_line(true, "p\u00e4s");
            expect_hidden_line(true, "0123456");
            expect_hidden_line(true, "");
            expect_hidden_line(false, "");
            return tg_platform_break_pending() ? 9 : 0;
        });
    });
    for (const std::string_view keys : {"\x7F\u00fc\u20ac\x7F\bp\u00e4s\r", "0123456789\n", "\r", "\3"}) {
        EXPECT_TRUE(program.read_until("\n").ends_with("Password: \r\n"));
        // The prompt alone doesn't tell that the echo is off; keys sent too early would show on
        // the screen.
        EXPECT_TRUE(program.stops_echoing());
        program.type(keys);
    }
    std::string last;
    EXPECT_EQ(9, program.wait(&last)) << last;
    EXPECT_TRUE(program.echoes());
}

// A first Return counts when it comes long enough behind the question: 510 ms do, 480 don't. After
// one that didn't count, the gap to the one before decides: 210 ms are enough, 190 are not. In the
// last row the second Return comes 510 ms behind the question, but only 30 behind the first, and
// is refused.
TEST(console_input, tells_return_for_a_question_from_one_for_what_stood_there_before)
{
    on_terminal program([] {
        return run([] {
            EXPECT_EQ("y", meant({510}));
            EXPECT_EQ("ny", meant({150, 210}));
            EXPECT_EQ("nnnny", meant({480, 30, 30, 190, 210}));
            return 0;
        });
    });
    EXPECT_EQ(0, program.wait());
}

// The end of a file counts as readable too, since a read there returns at once. Raw mode is
// refused, the byte FC arrives unconverted, and Return is taken as meant without any pause,
// because nobody types ahead in a file.
TEST(console_input, never_waits_for_a_file)
{
    const test_drawer drawer;
    write_file("input", "\xFC");
    on_terminal program([] {
        std::freopen("input", "r", stdin);
        return run([] {
            char key = 0;
            EXPECT_TRUE(tg_platform_stdin_readable(100));
            EXPECT_EQ(tg_stdin_result::read, tg_platform_stdin_read_char(100, key));
            EXPECT_EQ('\xFC', key);
            EXPECT_TRUE(tg_platform_stdin_readable(100));
            EXPECT_EQ(tg_stdin_result::end, tg_platform_stdin_read_char(100, key));
            EXPECT_FALSE(tg_platform_stdin_set_raw(true));
            EXPECT_EQ("yy", meant({0, 0}));
            std::freopen("/dev/null", "r", stdin);
            return 0;
        });
    });
    EXPECT_EQ(0, program.wait());
}

// tg_print drops the escape sequence from the text and leaves "?", so printed text can't make the
// terminal answer. Only tg_terminal_ask sends one, and puts "\33[" before "6n" itself.
TEST(terminal, is_asked_by_the_program_alone)
{
    on_terminal program([] {
        host::start();
        tg_print(stdout, "\33[6n?");
        tg_terminal_ask("6n");
        return 0;
    });
    std::string printed;
    EXPECT_EQ(0, program.wait(&printed));
    EXPECT_EQ("?\33[6n", printed);
}

TEST(console_window, is_the_terminal_where_there_is_one)
{
    on_terminal program([] {
        // With both streams at /dev/null, whatever shows up must come through the terminal that
        // the console opens.
        std::freopen("/dev/null", "w", stdout);
        std::freopen("/dev/null", "r", stdin);
        return run([] {
            EXPECT_TRUE(tg_platform_workbench_tui_console());
            tg_print(stdout, "open\n");
            char key = 0;
            while (tg_platform_stdin_read_char(10, key) == tg_stdin_result::read)
                tg_print(stdout, "(%c)\n", key);
            tg_print(stdout, "RETURN?\n");
            // Closing waits for a line, so that the user can still read the window: "bye" is typed
            // only after RETURN? was seen. What is printed later goes unseen, and the second close
            // neither waits nor prints.
            tg_platform_workbench_tui_console_close();
            tg_print(stdout, "unseen\n");
            tg_platform_workbench_tui_console_close();
            return tg_platform_break_pending() ? 1 : 0;
        });
    });
    program.read_until("open\r\n");
    program.type("a\n");
    // The line feed is a key as well: 'a' gives "(a)" and the line feed gives a pair of brackets
    // with a line end between them.
    program.read_until("(a)\r\n(\r\n)\r\n");
    program.type("\3");
    program.read_until("RETURN?\r\n");
    program.type("bye\n");
    std::string last;
    EXPECT_EQ(0, program.wait(&last));
    EXPECT_EQ("bye\r\n", last);  // echoed, and nothing after it
}

// A hangup ends the input and leaves a break pending. The close must then not wait for Return, as
// nobody is left to type it; the test would hang here otherwise.
TEST(console_window, ends_the_input_for_good_when_it_is_closed)
{
    on_terminal program([] {
        return run([] {
            EXPECT_TRUE(tg_platform_workbench_tui_console());
            tg_print(stdout, "open\n");
            char key = 0;
            EXPECT_EQ(tg_stdin_result::end, tg_platform_stdin_read_char(10, key));
            EXPECT_TRUE(tg_platform_break_pending());
            tg_platform_workbench_tui_console_close();
            return 7;
        });
    });
    program.read_until("open\r\n");
    program.send(SIGHUP);
    EXPECT_EQ(7, program.wait());
}

TEST(console_window, fails_without_terminal_and_screen)
{
    const auto start = [] {
        // A new session has no controlling terminal, and without DISPLAY there is no screen to
        // open a window on. EXPECT_EXIT runs this in a child process, so the test program keeps
        // its own session and environment.
        setsid();
        unsetenv("DISPLAY");
        std::exit(run([] { return tg_platform_workbench_tui_console() ? 1 : 0; }));
    };
    EXPECT_EXIT(start(), testing::ExitedWithCode(0), "");
}

// The same five calls are printed under different settings. Without interaction only the line end
// is left. With it, the screen is cleared in the theme's colours, and a reset returns to these,
// not to the terminal's own. Colour off silences all sequences again, while colour on without
// interaction colours the text but leaves out clearing the screen and the line.
TEST(console_ui, colours_by_mode_and_theme)
{
    using enum tg_console_role;
    captured_stream out;
    const auto print_all = [&out] {
        tg_console_ui_enter_screen(out);
        tg_console_ui_role(out, peer);
        tg_console_ui_reset(out);
        tg_console_ui_end_line(out);
        tg_console_ui_leave_screen(out);
        return out.take();
    };
    EXPECT_EQ("\n", print_all());
    EXPECT_STREQ("", tg_console_ui_role_string(status));
    tg_console_ui_set_interactive(true);
    EXPECT_EQ(
        "\33[0;32;41m\33[H\33[J"
        "\33[0;1;33;41m\33[0;32;41m\33[K\n"
        "\33[0m\n",
        print_all());
    tg_console_ui_set_color_mode(tg_console_color::off);
    EXPECT_EQ("\n", print_all());
    tg_console_ui_set_interactive(false);
    tg_console_ui_set_color_mode(tg_console_color::on);
    tg_console_ui_set_theme(tg_console_theme::plain);
    EXPECT_EQ("\33[0;1;33m\33[0m\n", print_all());
}

// The text is Latin-1 in the program. It is handed out unchanged until the console is set to
// UTF-8, when FC becomes C3 BC and DF becomes C3 9F. Null stays null.
TEST(console_ui, converts_texts_for_a_utf8_console)
{
    EXPECT_STREQ("Gr\xFC\xDF", tg_console_ui_text("Gr\xFC\xDF"));
    tg_console_ui_set_charset(tg_console_charset::utf8);
    EXPECT_STREQ("Gr\u00fc\u00df", tg_console_ui_text("Gr\xFC\xDF"));
    EXPECT_EQ(nullptr, tg_console_ui_text(nullptr));
}
