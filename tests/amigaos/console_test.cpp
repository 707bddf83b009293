/*
 * Runs small programs on a terminal of their own and checks what the console does between them and
 * it: translating characters and colours, reading lines or single keys, reporting size and pastes,
 * and giving the terminal back at the end. The function handed to on_terminal is the program,
 * while the test types, resizes and sends signals from the other side. Both run at the same time,
 * so the program prints words such as "raw" and the test waits for them with read_until before it
 * goes on. The last test needs no terminal and looks at files and NIL: instead.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "dos.hpp"
#include "exec.hpp"
#include "latin1.hpp"
#include "newlib.hpp"
#include "signals.hpp"
#include "start.hpp"
#include "streams.hpp"
#include "test_drawer.hpp"
#include "test_terminal.hpp"

namespace {

void start()
{
    host::start();
    // With this table the program's byte FC is the letter that the terminal sends and gets as the
    // two bytes C3 BC.
    host::use_terminal_charset(&latin1);
}

// What one read gives, as a line.
void print_read()
{
    // Stays 0 when nothing is read, so the end of the input is printed as "0:00".
    char byte = 0;
    const std::int32_t count = Read(Input(), &byte, 1);
    // The inner cast is needed where char is signed: FC would otherwise be widened and printed as
    // FFFFFFFC.
    std::printf("%d:%02X\n", static_cast<int>(count), static_cast<unsigned>(static_cast<unsigned char>(byte)));
}

std::string read_text(std::size_t length)
{
    std::string text(length, '\0');
    for (char& byte : text)
        EXPECT_EQ(1, Read(Input(), &byte, 1));
    return text;
}

}  // namespace

TEST(console, translates_a_terminal_and_nothing_else)
{
    const test_drawer drawer;
    on_terminal program([] {
        start();
        // Taken before the stream is reopened twice; writing through this old pointer must still
        // reach the terminal afterwards.
        FILE* const kept = stdout;
        std::setvbuf(stdout, nullptr, _IONBF, 0);
        // The text is split after DF because the e of the next piece would otherwise count as a
        // further hex digit.
        std::printf("\33[32mGr\xFC%s",
                    "\xDF"
                    "e\n");
        newlib::freopen("T:out", "w", stdout);
        std::printf("\33[32mGr\xFC\n");
        newlib::freopen("*", "w", stdout);
        std::fputs("\33[41m\xFC\n", kept);
        return 0;
    });
    std::string printed;
    EXPECT_EQ(0, program.wait(&printed));
    // Colour 32 arrives as 97 and 41 as 40, the letters as UTF-8, and a colour reset follows each
    // of the two stretches on the terminal. The file below keeps the bytes and the colour number
    // as they were printed.
    EXPECT_EQ("\33[97mGr\u00fc\u00dfe\r\n\33[0m\33[40m\u00fc\r\n\33[0m", printed);
    EXPECT_EQ("\33[32mGr\xFC\n", read_file(drawer.path() / "runtime/sorvane/out"));
}

TEST(console, prints_into_no_other_file_when_a_stream_is_closed)
{
    const test_drawer drawer;
    on_terminal program([] {
        // Closed before start(), which leaves descriptors 1 and 2 free. The next file opened would
        // get the lowest free number, and what is printed to stdout or stderr would land in it.
        close(STDOUT_FILENO);
        close(STDERR_FILENO);
        start();
        const BPTR file = Open("T:keys", MODE_NEWFILE);
        std::puts("out");
        std::fputs("error", stderr);
        return Close(file) ? 0 : 1;
    });
    EXPECT_EQ(0, program.wait());
    EXPECT_EQ("", read_file(drawer.path() / "runtime/sorvane/keys"));
}

TEST(console, gives_lines_and_single_keys)
{
    on_terminal program([] {
        start();
        print_read();
        print_read();
        EXPECT_TRUE(SetMode(Input(), 1));
        // The time is in microseconds: one millisecond here, where no key has been typed yet, and
        // ten seconds below.
        EXPECT_FALSE(WaitForChar(Input(), 1000));
        std::puts("raw");
        EXPECT_TRUE(WaitForChar(Input(), 10000000));
        print_read();
        print_read();
        print_read();
        SetMode(Input(), 0);
        std::puts("cooked");
        print_read();
        return 0;
    });
    program.type("x\n");
    program.read_until("raw");
    // Half of a two-byte character. The rest follows 20 milliseconds later, and the program must
    // still get one whole byte, FC.
    program.type("\xC3");
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    program.type("\xBC\r\x04");
    // In raw mode the return stays 0D and Ctrl-D is a plain key, 04. None of the keys is echoed
    // between the lines, and going back to lines switches the marking of pastes off. After that
    // Ctrl-D ends the input again.
    EXPECT_EQ("\r\n1:FC\r\n1:0D\r\n1:04\r\n\33[?2004lcooked", program.read_until("cooked"));
    EXPECT_TRUE(program.echoes());
    program.type("\x04");  // the end of the input
    program.read_until("0:00");
    EXPECT_EQ(0, program.wait());
}

TEST(console, tells_its_size_and_when_that_changes)
{
    on_terminal program([] {
        start();
        SetMode(Input(), 1);
        std::puts("raw");
        // Returns once the "k" is there, so that the report asked for next has a waiting key to
        // overtake.
        EXPECT_TRUE(WaitForChar(Input(), 10000000));
        // Ahead of the key that waits.
        EXPECT_TRUE(host::selected_input().answer("0 q"));
        EXPECT_FALSE(host::selected_input().answer("6n"));
        // 13 characters of report, with the 25 rows and 80 columns set by the test, and then the
        // key as the 14th.
        EXPECT_EQ("\33[1;1;25;80 rk", read_text(14));
        // Asks to be told of size changes. The request alone brings no event; each later one is
        // the five characters read below.
        EXPECT_TRUE(host::selected_input().answer("12{"));
        EXPECT_FALSE(WaitForChar(Input(), 1000));
        std::puts("watching");
        EXPECT_EQ("\33[12|", read_text(5));
        std::puts("seen");
        EXPECT_EQ("\33[12|", read_text(5));  // others had the terminal
        EXPECT_TRUE(host::selected_input().answer("12}"));
        std::puts("done");
        // The window was resized once more before this key was typed. An event for that would come
        // first, so reading x shows that the reports have stopped.
        EXPECT_EQ("x", read_text(1));
        return 0;
    });
    program.resize(25, 80);
    program.read_until("raw");
    program.type("k");
    program.read_until("watching");
    program.resize(30, 80);
    program.read_until("seen");
    program.send(SIGCONT);
    program.read_until("done");
    program.resize(25, 80);
    program.type("x");
    EXPECT_EQ(0, program.wait());
}

TEST(console, tells_pasted_lines_from_typed_ones)
{
    on_terminal program([] {
        start();
        SetMode(Input(), 1);
        std::puts("raw");
        EXPECT_EQ("a\r", read_text(2));
        EXPECT_TRUE(WaitForChar(Input(), 0));
        EXPECT_EQ("b\r", read_text(2));
        // The next line was typed while the program was busy.
        EXPECT_FALSE(WaitForChar(Input(), 0));
        // The "no" is given just once; the same question now finds the c.
        EXPECT_TRUE(WaitForChar(Input(), 0));
        EXPECT_EQ("c", read_text(1));
        return 0;
    });
    program.read_until("\33[?2004h");
    program.read_until("raw");
    // Between the paste markers stand two lines, a and b, and after them a return and c. The
    // program reads both lines and then c, so the markers and one of the two returns around the
    // end marker never reach it.
    program.type("\33[200~a\rb\r\33[201~\rc");
    std::string last;
    EXPECT_EQ(0, program.wait(&last));
    EXPECT_TRUE(last.ends_with("\33[?2004l")) << last;
}

TEST(console, ends_the_input_on_ctrl_c_and_the_program_on_the_next)
{
    on_terminal program([] {
        start();
        SetMode(Input(), 1);
        std::puts("reading");
        print_read();
        // SetSignal with two zeros reads the signals without clearing them, so the second call
        // must still see the break that the first one saw.
        const bool noted = (SetSignal(0, 0) & SetSignal(0, 0) & SIGBREAKF_CTRL_C) != 0;
        // The end of the input counts as readable, so a program that waits before reading doesn't
        // hang here.
        std::puts(noted && WaitForChar(Input(), 10000000) ? "noted" : "lost");
        std::printf("\33[31m");
        std::fflush(stdout);
        // The program does nothing more by itself, so only the second Ctrl-C can end it.
        for (;;)
            pause();
        return 0;
    });
    program.read_until("reading");
    EXPECT_FALSE(program.echoes());
    program.type("\3");
    program.read_until("0:00");
    program.read_until("noted");
    program.read_until("\33[30m");
    program.type("\3");
    std::string last;
    // It must die of the signal itself and not exit with a code, but first switch paste marking
    // off, reset the colour and turn the echo on again.
    EXPECT_EQ(-SIGINT, program.wait(&last));
    EXPECT_EQ("\33[?2004l\33[0m", last);
    EXPECT_TRUE(program.echoes());
}

TEST(console, leaves_the_terminal_as_it_was)
{
    // 0 stands for no signal: there the program reads a key and ends by itself with 3. In the
    // other rounds the negative signal number shows that cleaning up hasn't hidden the cause of
    // death.
    for (const int signal : {SIGTERM, SIGHUP, SIGABRT, 0}) {
        on_terminal program([] {
            start();
            SetMode(Input(), 1);
            std::puts("raw");
            print_read();
            return 3;
        });
        program.read_until("raw");
        EXPECT_FALSE(program.echoes());
        if (signal != 0)
            program.send(signal);
        else
            program.type("x");
        EXPECT_EQ(signal != 0 ? -signal : 3, program.wait());
        EXPECT_TRUE(program.echoes()) << "after signal " << signal;
    }
}

TEST(console, lends_the_terminal_while_it_is_stopped)
{
    // The part of a shell with job control.
    on_terminal program([] {
        // Changing the foreground group from a background one raises SIGTTOU, which would stop the
        // caller. The shell's part does so after the job took the terminal, and the job, which
        // inherits this setting, when it takes it.
        std::signal(SIGTTOU, SIG_IGN);
        const pid_t job = fork();
        if (job == 0) {
            // A group of its own in the foreground, so that stopping the job leaves the shell's
            // part running.
            setpgid(0, 0);
            tcsetpgrp(STDIN_FILENO, getpid());
            start();
            SetMode(Input(), 1);
            std::puts("raw");
            print_read();
            return 0;
        }
        int status = 0;
        // Without WUNTRACED this would return only when the job has ended, and a stopped one would
        // never be noticed.
        waitpid(job, &status, WUNTRACED);
        tcsetpgrp(STDIN_FILENO, getpid());
        std::puts(WIFSTOPPED(status) ? "stopped" : "ended");
        std::fflush(stdout);
        char line[8];
        const bool resume = read(STDIN_FILENO, line, sizeof line) > 0;
        // The terminal goes back before SIGCONT; a job woken in the background would be stopped
        // again on reading from it. If no line came, the job is killed so that the wait below
        // ends.
        tcsetpgrp(STDIN_FILENO, job);
        kill(job, resume ? SIGCONT : SIGKILL);
        waitpid(job, &status, 0);
        return WEXITSTATUS(status);
    });
    program.read_until("raw");
    program.type("\x1A");
    program.read_until("stopped");
    EXPECT_TRUE(program.echoes());
    program.type("fg\n");
    program.read_until("fg\r\n");
    // The shell's part changes no terminal modes, so it is the woken job that has to make the
    // terminal raw again.
    EXPECT_TRUE(program.stops_echoing());
    program.type("x");
    program.read_until("1:78");
    EXPECT_EQ(0, program.wait());
    EXPECT_TRUE(program.echoes());
}

TEST(console, stays_raw_where_no_shell_could_wake_it)
{
    on_terminal program([] {
        start();
        SetMode(Input(), 1);
        // Nobody above this program would send SIGCONT, so a stop would be for good. It must run
        // on and still be raw afterwards.
        raise(SIGTSTP);
        std::puts("awake");
        print_read();
        return 0;
    });
    program.read_until("awake");
    EXPECT_FALSE(program.echoes());
    program.type("x");
    EXPECT_EQ(0, program.wait());
}

TEST(console, waits_on_after_other_signals_than_ctrl_c)
{
    using namespace std::chrono;
    on_terminal program([] {
        start();
        std::puts("waiting");
        const auto begin = steady_clock::now();
        // 400 milliseconds, during which the test sends 20 signals about 5 milliseconds apart. A
        // wait that ended at the first of them would print "short".
        const bool readable = WaitForChar(Input(), 400000);
        const bool whole = steady_clock::now() - begin >= milliseconds(400);
        std::puts(readable ? "readable" : whole ? "whole" : "short");
        return 0;
    });
    program.read_until("waiting");
    for (int i = 0; i < 20; ++i) {
        program.send(SIGCONT);
        std::this_thread::sleep_for(milliseconds(5));
    }
    program.read_until("whole");
    EXPECT_EQ(0, program.wait());
}

TEST(console, knows_files_and_nil)
{
    const test_drawer drawer;
    const BPTR file = Open("T:text", MODE_NEWFILE);
    ASSERT_NE(nullptr, file);
    // FC is stored as one byte: a file gets no translation, can't be made raw, but has a handler
    // port. NIL: has none and is at its end at once.
    EXPECT_EQ(2, Write(file, "\xFC\n", 2));
    EXPECT_FALSE(IsInteractive(file));
    EXPECT_FALSE(SetMode(file, 1));
    EXPECT_NE(nullptr, HandlerPort(file));
    EXPECT_TRUE(Close(file));
    EXPECT_EQ("\xFC\n", read_file(drawer.path() / "runtime/sorvane/text"));

    const BPTR nil = Open("NIL:", MODE_OLDFILE);
    ASSERT_NE(nullptr, nil);
    char byte = 'x';
    EXPECT_EQ(0, Read(nil, &byte, 1));
    EXPECT_EQ(nullptr, HandlerPort(nil));
    EXPECT_FALSE(WaitForChar(nil, 1000));
    EXPECT_TRUE(Close(nil));
    // The bare name is a directory, which can't be opened like a file.
    EXPECT_EQ(nullptr, Open("T:", MODE_OLDFILE));
    EXPECT_EQ(nullptr, Open("T:missing", MODE_OLDFILE));
}
