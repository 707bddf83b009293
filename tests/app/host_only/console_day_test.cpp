// A day at the console: the whole program in a terminal, while others write all the while.
#include <gtest/gtest.h>

#include <csignal>
#include <string>

#include "test_datacentre.hpp"
#include "test_tmux.hpp"

namespace {

// Members are destroyed from the last to the first, so the terminal with the program in it goes
// before the data centre that the program talks to.
class console_day : public testing::Test {
protected:
    console_day()
    {
        // Keeps the terminal's settings in the file "before" and gives the shell a check that
        // prints "same" and a number only if they are unchanged. What is typed holds "same $1", so
        // its echo cannot pass for the answer.
        terminal.type("unset DISPLAY; stty -g >before; check() { stty -g | cmp - before && echo same $1; }\r");
    }

    void start(const std::string& settings = "")
    {
        terminal.type("clear; " + settings + " " SORVANE_REHEARSAL " --mtproto-start\r");
    }
    void expect_same_terminal()
    {
        // The program reads what is typed before the shell is back.
        terminal.wait_for("\n$\n");
        // A new number for each check: "same 1" left on the screen cannot answer the second one.
        const std::string number = std::to_string(++checks_);
        terminal.type("clear; check " + number + "\r");
        terminal.wait_for("same " + number + "\n");
    }
    void log_in()
    {
        terminal.wait_for("Phone number:");
        terminal.type("+9996620001\r");
        terminal.wait_for("Telegram code (empty to abort):");
        terminal.type("22222\r");
    }

    test_datacentre world;
    test_tmux terminal{90, 40};

private:
    int checks_ = 0;
};

}  // namespace

TEST_F(console_day, begins_in_an_empty_drawer)
{
    start();
    log_in();
    terminal.wait_for("\nChat number:");
    terminal.type("2\r");
    terminal.wait_for("Gr\u00fc\u00dfe aus \u0130zmir ");

    // Ten messages for this chat and one for another arrive in the middle of the word. "On my w"
    // and "ay" must still go out as one message, and all ten lines must be on the screen.
    terminal.type("On my w");
    for (int number = 1; number <= 10; ++number)
        world.command("say mira nora line " + std::to_string(number));
    world.command("say otto nora Hello");
    terminal.type("ay\r");
    terminal.wait_for("[Mira \u00dcnsal] > On my way\n[\u2713]\n");
    terminal.wait_for(" Brandt: Hello\n");
    const std::string seen = terminal.wait_for("line 10\n");
    for (int number = 1; number <= 10; ++number)
        EXPECT_NE(std::string::npos, seen.find("line " + std::to_string(number) + '\n')) << seen;

    terminal.type("\u65e5\u672c\u8a9e\r");
    terminal.wait_for("\u65e5\u672c\u8a9e\n[\u2713]\n");
    EXPECT_TRUE(world.command("history mira nora 1").front().ends_with("\u65e5\u672c\u8a9e"));
    // Line ends in pasted text send nothing: the five lines wait for Enter and go out as one
    // message.
    terminal.paste("one\ntwo\nthree\nfour\nfive\n");
    terminal.press("Enter");
    terminal.wait_for("\nfive\n[\u2713]\n");
    EXPECT_TRUE(world.command("history mira nora 1").front().ends_with("one\\ntwo\\nthree\\nfour\\nfive"));

    terminal.press("F3");
    terminal.wait_for("Did you find the manual?");
    terminal.press("Tab");
    terminal.wait_for("Current chat: Mira \u00dcnsal\nOpening chat\n");
    terminal.type("4\r");
    terminal.wait_for(" Sorvane - Amiga evening\n");
    terminal.press("S-Up");
    terminal.wait_for("---- older messages --");
    terminal.resize(60, 15);
    terminal.wait_for("\n[Amiga evening] >\n");

    terminal.type("/quit\r");
    terminal.wait_for("Bye.");
    expect_same_terminal();
}

TEST_F(console_day, leaves_the_terminal_as_it_was_however_it_ends)
{
    start();
    terminal.wait_for("Phone number:");
    terminal.press("C-c");
    expect_same_terminal();
    write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
    // The shell writes its own number down and then becomes the program, so the signal reaches the
    // program itself and no shell around it.
    start("sh -c 'echo $$ >pid; exec \"$0\" \"$@\"'");
    terminal.wait_for("\nChat number:");
    EXPECT_EQ(0, kill(std::stoi(read_file("pid")), SIGTERM));
    terminal.wait_for("Terminated");
    expect_same_terminal();
    start("SORVANE_DC_PORT=1");
    terminal.wait_for("cannot reach Telegram");
    expect_same_terminal();
}
