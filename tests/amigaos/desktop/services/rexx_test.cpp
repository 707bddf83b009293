/*
 * Exercises the lines that pass between a program's public port, other programs and Rexx scripts.
 * An echoing_program owns the port and sends a line back in angle brackets; run_script posts a
 * script to the port REXX, serves the lines that come from it and then takes the script's own
 * message back at the same port. Since serve() blocks until a line is there, callers that aren't
 * scripts run in a thread of their own. Text is Latin-1 on the side of the port and UTF-8 outside.
 */
#include <gtest/gtest.h>
#include <poll.h>

#include <cstdlib>
#include <filesystem>
#include <future>
#include <string>

#include "dos.hpp"
#include "processes.hpp"
#include "public_port.hpp"
#include "rexxsyslib.hpp"
#include "test_drawer.hpp"

namespace {

// A program with a port of its own, which repeats every line that it gets.
class echoing_program {
public:
    explicit echoing_program(const char* name)
    {
        port_->ln_Name = name;
        is_public_ = AddPort(port_);
    }
    // The destructor deletes the port, so a copy would delete it a second time.
    echoing_program(const echoing_program&) = delete;
    echoing_program& operator=(const echoing_program&) = delete;
    ~echoing_program()
    {
        RemPort(port_);
        DeleteMsgPort(port_);
    }

    bool is_public() const { return is_public_; }
    MsgPort* port() { return port_; }

    // Answers one line.
    std::string serve(std::int32_t code)
    {
        Wait(port_->signal());
        auto* const message = GetMsg<RexxMsg>(port_);
        // Copied before the reply, because the message belongs to its sender again after ReplyMsg.
        std::string line = message->rm_Args[0];
        EXPECT_EQ(RXCOMM | RXFF_RESULT, message->rm_Action);
        message->rm_Result1 = code;
        // Only code 0 comes with a text. With 10, the caller gets the code and no result.
        message->rm_ResultText = code == 0 ? CreateArgstring("<" + line + ">") : nullptr;
        ReplyMsg(message);
        return line;
    }

private:
    MsgPort* port_ = CreateMsgPort();
    bool is_public_ = false;
};

// Runs a script to its end, while the program answers so many lines.
RexxMsg& run_script(echoing_program& program, const char* name, int lines)
{
    // These are static because the message holds bare pointers into both strings and is returned
    // by reference. The next call overwrites all three, so a result has to be read before it.
    static RexxMsg script;
    static std::string argument = "Zo\xEB; rm *";
    static std::string path;
    path = name;
    script.mn_ReplyPort = program.port();
    script.rm_FileExt = "rexx";
    script.rm_CommAddr = program.port()->ln_Name.c_str();
    script.rm_Action = RXFUNC | 1;
    script.rm_Args[0] = path.data();
    script.rm_Args[1] = argument.data();
    PutMsg(FindPort("REXX"), &script);
    // The count has to be exact, as lines and the finished script arrive at one port. With too
    // few, a line is taken for the script's return; with too many, serve() takes the script for a
    // line.
    while (lines-- > 0)
        program.serve(0);
    Wait(program.port()->signal());
    EXPECT_EQ(&script, GetMsg(program.port()));
    EXPECT_EQ(NT_REPLYMSG, script.ln_Type);
    return script;
}

}  // namespace

TEST(public_port, answers_the_lines_of_other_programs)
{
    const test_drawer drawer;
    echoing_program program("SORVANE");
    ASSERT_TRUE(program.is_public());
    EXPECT_NE(nullptr, FindPort("SORVANE"));
    EXPECT_EQ(nullptr, FindPort("SORVANE.1"));

    const auto caller = std::async(std::launch::async, [] {
        const host::open_file port = host::call_port("SORVANE");
        const auto first = host::ask_port(port, "OPEN Zoë");
        const auto second = host::ask_port(port, "");
        return first->result.value_or("") + std::to_string(second->code) + second->result.value_or("nothing");
    });
    EXPECT_EQ("OPEN Zo\xEB", program.serve(0));
    EXPECT_EQ("", program.serve(10));
    // The parts are the first result, the code 10 and the word for the missing second result. The
    // cast is there because get() isn't const.
    EXPECT_EQ("<OPEN Zoë>10nothing", const_cast<std::future<std::string>&>(caller).get());
}

TEST(public_port, has_one_owner_as_long_as_he_lives)
{
    const test_drawer drawer;
    {
        const echoing_program first("SORVANE");
        EXPECT_TRUE(first.is_public());
        EXPECT_FALSE(echoing_program("SORVANE").is_public());
        // The refused second program is gone by now, and its destructor has called RemPort too.
        // That must not take the name from the first.
        EXPECT_NE(nullptr, FindPort("SORVANE"));
    }
    EXPECT_EQ(nullptr, FindPort("SORVANE"));
    for (const char* const name : {"", "../SORVANE"})
        EXPECT_FALSE(echoing_program(name).is_public()) << name;

    // What a program leaves behind that was killed.
    const host::open_file dead = host::listen_as("SORVANE");
    EXPECT_TRUE(dead);
    close(dead.descriptor());
    // A name with nobody behind it counts as free: it isn't found, and a new program can take it.
    EXPECT_EQ(nullptr, FindPort("SORVANE"));
    EXPECT_TRUE(echoing_program("SORVANE").is_public());
}

class rexx_script : public testing::Test {
protected:
    // The port REXX is found only while this link is in the drawer, as the end of
    // tells_how_it_failed shows.
    rexx_script() { std::filesystem::create_symlink(SORVANE_REXX, "rexx"); }

    test_drawer drawer;
    echoing_program program{"SORVANE"};
};

TEST_F(rexx_script, talks_to_the_program_and_not_to_a_shell)
{
    write_file("news.rexx", R"(
        parse arg name
        options results
        'touch' name '> shell'
        if rc = 0 then call lineout 'result', result
        address 'NOBODY' 'touch shell'
        call lineout 'result', rc
        exit 7
    )");
    // Just one line reaches the program. The second command goes to a port that doesn't exist,
    // which sets rc to 20 and lets the script go on to its exit 7. The argument's semicolon and
    // the > would have made a file if a shell had seen them.
    const RexxMsg& ended = run_script(program, "news", 1);
    EXPECT_EQ(7, ended.rm_Result1);
    EXPECT_EQ("<touch Zoë; rm * > shell>\n20\n", read_file("result"));
    EXPECT_FALSE(std::filesystem::exists("shell"));
}

TEST_F(rexx_script, is_told_of_no_failure_when_the_program_goes_away_behind_a_line)
{
    write_file("send.rexx", "trace off\n'SEND Mira Ahoy'\nexit rc");
    setenv("ASAN_OPTIONS", "detect_leaks=0", 1);
    constexpr unsigned patience = 60;
    const host::open_file port = host::listen_as("OTHER");
    auto code = std::async(std::launch::async, [] {
        return host::run_program({SORVANE_REXX, "send.rexx", "OTHER", ""}, patience);
    });
    pollfd calls{port.descriptor(), POLLIN, 0};
    EXPECT_EQ(1, poll(&calls, 1, patience * 1000));
    // The call is taken, but no line is answered and the caller isn't kept. The script sees this
    // as rc 15 and hands it on as its exit code.
    EXPECT_TRUE(host::accept_caller(port));
    EXPECT_EQ(15, code.get());
}

TEST_F(rexx_script, tells_how_it_failed)
{
    write_file("news.rexx", "say 1/0");
    EXPECT_EQ(10, run_script(program, "news.rexx", 0).rm_Result1);
    // Rexx error 42 is the arithmetic one that 1/0 raises. Result1 has only the severity, 10.
    EXPECT_EQ(42, run_script(program, "news.rexx", 0).rm_Result2);
    EXPECT_EQ(5, run_script(program, "missing", 0).rm_Result1);
    std::filesystem::remove("rexx");
    EXPECT_EQ(nullptr, FindPort("REXX"));
}

TEST_F(rexx_script, gives_its_code_to_whoever_starts_it_by_hand)
{
    write_file("by-hand.rexx", "parse arg code\nexit code");
    // The interpreter's library keeps a buffer to the end, which is no failure.
    setenv("ASAN_OPTIONS", "detect_leaks=0", 1);
    constexpr unsigned patience = 60;
    EXPECT_EQ(7, host::run_program({SORVANE_REXX, "by-hand.rexx", "SORVANE", "7"}, patience));
    // Started by hand, a missing script gives 10, whereas the message in tells_how_it_failed comes
    // back with 5.
    EXPECT_EQ(10, host::run_program({SORVANE_REXX, "missing.rexx", "SORVANE", "7"}, patience));
}
