// The console chat's screen as a user sees it, with the program that shows it with nobody behind it.
#include <gtest/gtest.h>

#include "test_tmux.hpp"

namespace {

// Gives the last count rows. The text ends with a line end, so the search goes back over count + 1
// of them: for one row it passes the final one and stops at the one before that row.
std::string last_rows(const std::string& screen, int count)
{
    std::size_t begin = screen.size();
    for (; count >= 0 && begin > 0; --count)
        begin = screen.rfind('\n', begin - 1);
    return screen.substr(begin + 1);
}

}  // namespace

TEST(console_chat, is_used_with_all_its_keys)
{
    test_tmux terminal(60, 16);
    terminal.type(SORVANE_CONSOLE_CHAT " utf8\r");
    terminal.wait_for(" Sorvane - Anna\n[F1 Anna ]| F2 Harbour walks  | F3 J\u00f6rg M\u00fcller* |");
    terminal.wait_for("[Anna] >");

    terminal.type("Gr\u00fc\u00dfe \u6771!");
    terminal.press("BSpace");
    terminal.press("Left");
    terminal.press("DC");
    // Backspace took the "!", Left and Delete the wide character. Home and Ctrl+W change neither
    // text nor caret, so the next character still lands at the end.
    terminal.press("Home");
    terminal.press("C-w");
    terminal.type("\U0001F44D");
    terminal.press("Enter");
    terminal.wait_for("You: Gr\u00fc\u00dfe \U0001F44D\n");

    // As a terminal pastes it. Newer versions of tmux would make "^[" of the escape character.
    terminal.type("\33[200~one\r\ttwo\33[2J\r\33[201~");
    // Inside the paste marks a line end doesn't send: it is shown as a sign in the row, the tab as
    // a blank, and the escape character is dropped. The last line end leaves no sign.
    terminal.wait_for("> one\u00b6 two [2J\n");
    terminal.press("F2");
    terminal.wait_for("Kept as a draft: one");
    terminal.wait_for("\n[Harbour walks] >\n");
    // The draft went into the history when F2 changed the chat, so Up brings it into the other
    // one.
    terminal.press("Up");
    terminal.wait_for("[Harbour walks] > one\u00b6 two [2J\n");
    terminal.press("Enter");
    terminal.wait_for("You: one\n   two [2J\n");

    // Typed ahead of a slow request, these are still two lines.
    terminal.type("/slow 1\rahead\rof time\r");
    terminal.wait_for("You: ahead\n[Harbour walks] > of time\n[12:00] You: of time\n");

    terminal.press("F5");
    terminal.wait_for("\n[\u6771\u4eac] >\n");
    terminal.type("/more 30\r");
    terminal.wait_for("Message 30");
    terminal.press("PPage");
    terminal.wait_for("---- older messages --");
    terminal.type("x");
    // At 40 columns the tabs lose their F, so the text waited for can't come from the wider
    // layout.
    terminal.resize(40, 12);
    EXPECT_EQ("[\u6771\u4eac] > x\n", last_rows(terminal.wait_for("\n 1 Anna "), 1).substr(0, 14));
}

TEST(console_chat, goes_on_below_where_it_may_not_fill_the_screen)
{
    test_tmux terminal(60, 16);
    terminal.type("clear; " SORVANE_CONSOLE_CHAT " plain utf8\r");
    terminal.wait_for("[Anna] >");
    terminal.type("Gr\u00fcn\b\u00dfe\r");
    terminal.wait_for("[Anna] > Gr\u00fc\u00dfe\n[12:00] You: Gr\u00fc\u00dfe\n[Anna] >\n");
    terminal.type("Gr\u00fa");
    terminal.press("Up");
    terminal.wait_for("\n[Anna] > Gr\u00fc\u00dfe\n\n");
    terminal.press("Down");
    terminal.press("F2");
    terminal.wait_for("Kept as a draft: Gr\u00fa\n[Harbour walks] >\n");

    // News come above what is typed.
    terminal.type("/talk\r");
    terminal.wait_for("news number 2\n[Harbour walks] >\n");
    terminal.type("/talk\r/ask\r");
    terminal.wait_for("\nChat number:\n");
    terminal.type("1");
    // F7 takes the place of the "1" and answers at once, so the number is 7 and not 17.
    terminal.press("F7");
    terminal.wait_for("\nChat number: 7\nIt was \"7\".\n[Harbour walks] >\n");
}

TEST(console_chat, stays_readable_where_there_is_no_room_for_its_layout)
{
    test_tmux terminal(60, 16);
    terminal.type(SORVANE_CONSOLE_CHAT " utf8\r");
    terminal.wait_for("[Anna] >");
    terminal.type("half");
    terminal.wait_for("[Anna] > half\n");
    // Six rows are too few for the layout, so the program goes on line by line with the typed
    // text; 16 rows bring the layout back.
    terminal.resize(60, 6);
    terminal.wait_for("\n[Anna] > half\n");
    terminal.type(" a line\r");
    terminal.wait_for("[Anna] > half a line\n[12:00] You: half a line\n[Anna] >\n");
    terminal.type("more");
    terminal.resize(60, 7);
    terminal.resize(60, 16);
    terminal.wait_for(" Sorvane - Anna\n[F1 Anna ]|");
    EXPECT_EQ("[Anna] > more\n", last_rows(terminal.wait_for("You: half a line\n"), 1));
    terminal.type("!\r");
    terminal.wait_for("You: more!\n");
}

TEST(console_chat, leaves_the_terminal_as_it_was)
{
    test_tmux terminal(60, 16);
    // The number makes each answer distinct, so one left on the screen can't be taken for a later
    // one. The typed command doesn't contain "same 1" itself, so its echo can't match either.
    terminal.type("stty -g >before; check() { stty -g | cmp - before && echo same $1; }\r");
    int count = 0;
    const auto expect_same = [&] {
        const std::string number = std::to_string(++count);
        // What is typed before the shell has its terminal back may get lost.
        terminal.wait_for("\n$\n");
        terminal.type("check " + number + "\r");
        terminal.wait_for("same " + number + "\n");
    };
    const auto start = [&] {
        // What stood there could be taken for the next one's.
        terminal.type("clear\r");
        terminal.wait_for("$" + std::string(15, '\n'));
        terminal.type(SORVANE_CONSOLE_CHAT "\r");
        terminal.wait_for("[Anna] >");
    };
    start();
    terminal.type("/quit\r");
    expect_same();
    start();
    terminal.press("C-c");
    expect_same();
    start();
    terminal.type("typed");
    // The key takes with it what wasn't read yet.
    terminal.wait_for("[Anna] > typed\n");
    terminal.press("C-z");
    terminal.wait_for("Stopped");
    expect_same();
    terminal.resize(70, 14);
    terminal.type("fg\r");
    terminal.wait_for(" Sorvane - Anna");
    terminal.wait_for("[Anna] > typed\n");
    terminal.press("C-z");
    terminal.wait_for("\n$\n");
    // The last way out is a signal to the stopped job. fg brings it forward, and the settings must
    // be the old ones afterwards, as after /quit, Ctrl+C and Ctrl+Z.
    terminal.type("kill %1; fg\r");
    expect_same();
}
