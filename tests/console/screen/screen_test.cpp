/*
 * Checks the console chat's screen by what a terminal would show. The screen writes to a captured
 * stream; look() takes what came since the last call and plays it on a test console, from which
 * the rows are read. Nothing reaches that console without look(), so a test must call it, or
 * messages(), before it reads a row. Cutting lines into rows and building the bar of tabs are
 * checked on their own, without a screen.
 */
#include "tg_console_screen.hpp"

#include <gtest/gtest.h>

#include <random>

#include "test_console.hpp"
#include "test_drawer.hpp"

namespace {

// An id ends the line, so its text needs no line end. Without an id and a line end the line stays
// open, and the next page goes on with it.
tg_console_page page_of(std::string_view text, std::uint64_t preview_id = 0)
{
    tg_console_page page;
    page.put(text);
    if (preview_id != 0)
        page.end_line(preview_id);
    return page;
}

// Makes the cut visible: "_" is a column of indent, "/" ends a row.
std::string wrapped(std::string_view line, std::size_t width)
{
    std::string rows;
    for (const tg_console_row& row : tg_console_wrap(line, width))
        rows.append(row.indent, '_').append(line.substr(row.begin, row.end - row.begin)) += '/';
    return rows;
}

// Eleven rows of 40 columns, the messages in rows 2 to 9, and the console that shows them.
class console_screen : public testing::Test {
protected:
    console_screen()
    {
        screen.open({11, 40});
        // Takes out what opening wrote, so that a test's first look() gives just its own output.
        look();
    }

    // Gives what was written since the last look.
    std::string look()
    {
        std::string written = out.take();
        console.play(written);
        return written;
    }
    std::string messages()
    {
        look();
        return console.rows(2, 9);
    }
    void show_lines(int first, int last)
    {
        tg_console_page page;
        for (; first <= last; ++first)
            page.print("%d\n", first);
        screen.show(page);
    }

    test_console console{11, 40};
    captured_stream out;
    // Must come after out, which it writes to: members are built in this order and destroyed in
    // reverse.
    tg_console_screen screen{out};
};

}  // namespace

TEST(console_text, is_cut_between_words)
{
    // Later rows are indented by two columns, so a width of 6 holds 6 characters and then 4; at a
    // width of 2 the indent is one. Blanks at a cut are dropped. Colour sequences and accents take
    // no column, wide characters two: at a width of 5 the third would end in column 6.
    constexpr struct {
        std::string_view line;
        std::size_t width;
        std::string_view rows;
    } cases[] = {
        {"", 6, "/"},
        {"abcd efgh", 6, "abcd/__efgh/"},
        {"0123456789", 6, "012345/__6789/"},
        {"abcdef  gh", 6, "abcdef/__gh/"},
        {"abcdef  ", 6, "abcdef/"},
        {"\33[0;1mabc\33[0m def", 4, "\33[0;1mabc\33[0m/__de/__f/"},
        {"\u6771\u4eac\u6771", 5, "\u6771\u4eac/__\u6771/"},
        {"e\u0301e\u0301e", 2, "e\u0301e\u0301/_e/"},
    };
    tg_console_ui_set_charset(tg_console_charset::utf8);
    for (const auto& each : cases)
        EXPECT_EQ(each.rows, wrapped(each.line, each.width)) << each.line;
    // In an 8-bit charset each byte is a character, but for the one that begins a sequence.
    tg_console_ui_set_charset(tg_console_charset::latin1);
    EXPECT_EQ("\x9Bm\xE9\xC3\xA9/__\xE9/", wrapped("\x9Bm\xE9\xC3\xA9\xE9", 3));
}

TEST(console_tabs, give_more_chats_before_longer_names)
{
    const std::string long_name(30, 'n');
    const std::vector<tg_console_tab> tabs{{long_name, true, false}, {long_name, false, true}, {long_name}};
    // Names shrink before a chat is left out: at 39 three tabs of 13 columns fit exactly, with 8
    // letters each and no F. At 20 there are two of 10, and at 5 none.
    constexpr struct {
        std::size_t width;
        std::string_view bar;
        std::size_t count;
    } cases[] = {
        {79, "[F1 nnnnnnnnnnnnnnnn ]| F2 nnnnnnnnnnnnnnnn* | F3 nnnnnnnnnnnnnnnn  ", 3},
        {39, "[1 nnnnnnnn ] 2 nnnnnnnn*  3 nnnnnnnn  ", 3},
        {20, "[1 nnnnn ] 2 nnnnn* ", 2},
        {8, "[1 nnn ]", 1},
        {5, "", 0},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(each.bar, tg_console_tabs_bar(tabs, each.width));
        EXPECT_EQ(each.count, tg_console_tabs_fitting(tabs, each.width));
    }
}

TEST_F(console_screen, has_a_place_for_everything)
{
    screen.set_status(" Sorvane - Anna");
    screen.set_hint("a hint");
    EXPECT_EQ(0U, screen.set_tabs({{"Anna", true}}));
    screen.show(page_of("one\n\n" + std::string(45, 'x') + "\n"));
    screen.show_input("> ", "typed", 2);
    // Rows are cut at 39 columns, one less than the screen has: 39, then 6 behind the indent.
    // Messages stand at the bottom, so the first four of the eight rows are empty.
    EXPECT_EQ("\n\n\n\none\n\n" + std::string(39, 'x') + "\n  " + std::string(6, 'x') + "\n", messages());
    EXPECT_EQ(" Sorvane - Anna", console.row(1));
    EXPECT_EQ(std::string(39, '-'), console.row(10));
    EXPECT_EQ("> typed", console.row(11));
    EXPECT_EQ(11U, console.cursor_row());
    EXPECT_EQ(5U, console.cursor_column());

    // A larger one has room for more.
    screen.open({12, 60});
    console = test_console(12, 60);
    look();
    EXPECT_EQ("[F1 Anna ]", console.row(2));
    EXPECT_EQ(std::string(49, '-') + " a hint --", console.row(11));
    EXPECT_EQ(1U, screen.set_tabs({{"Anna", true}}));
}

TEST_F(console_screen, writes_no_more_than_what_was_typed)
{
    const auto written = [this](std::string_view typed, std::size_t caret) {
        screen.show_input("> ", typed, caret);
        return look();
    };
    written("a", 1);
    EXPECT_EQ("b", written("ab", 2));
    EXPECT_EQ("", written("ab", 2));
    EXPECT_EQ("\b \b", written("a", 1));
    EXPECT_EQ("\33[11;3H", written("a", 0));
    written("ba", 1);
    EXPECT_EQ("> ba", console.row(11));
    // Messages leave the line as it is.
    screen.show(page_of("news\n"));
    written("ba", 2);
    // A single byte is enough only if the cursor was back behind the typed text after the news.
    EXPECT_EQ("c", written("bac", 3));
    // At the row's end the last word moves on.
    const std::string words = std::string(30, 'a') + " bbbbbb";
    // 2 + 30 + 1 + 6 fill all 39 columns; one more b doesn't fit and takes its word to the next
    // row.
    written(words, words.size());
    EXPECT_GT(written(words + 'b', words.size() + 1).size(), 1U);
    EXPECT_EQ("> " + std::string(30, 'a') + "\n  bbbbbbb\n", console.rows(10, 11));
}

TEST_F(console_screen, brings_covered_messages_back)
{
    // It wraps to 39, 37 and 14 characters, so the input takes two rows from the messages. That
    // hides 7 and 8 without moving the rest, while a new line does move them on.
    const std::string three_rows = std::string(90, 'x');
    show_lines(1, 8);
    screen.show_input("", three_rows, 0);
    EXPECT_EQ("1\n2\n3\n4\n5\n6\n", messages().substr(0, 12));
    screen.show_input("", "", 0);
    EXPECT_EQ("1\n2\n3\n4\n5\n6\n7\n8\n", messages());

    screen.show_input("", three_rows, 0);
    show_lines(9, 9);
    EXPECT_EQ("4\n5\n6\n7\n8\n9\n", messages().substr(0, 12));
    screen.show_input("", "", 0);
    EXPECT_EQ("2\n3\n4\n5\n6\n7\n8\n9\n", messages());
}

TEST_F(console_screen, stays_where_the_user_reads)
{
    show_lines(1, 300);
    screen.scroll_back();
    // A step is half of the eight rows: the last row goes from 300 to 296.
    EXPECT_EQ("289\n290\n291\n292\n293\n294\n295\n296\n", messages());
    EXPECT_EQ("---- older messages -- Shift+Down: back", console.row(10));
    show_lines(301, 303);
    EXPECT_EQ("289\n", messages().substr(0, 4));
    for (int time = 0; time < 100; ++time)
        screen.scroll_back();
    // Of 303 lines the newest 256 are left, so the oldest is 303 - 256 + 1 = 48, and further steps
    // back stop there.
    EXPECT_EQ("48\n49\n", messages().substr(0, 6));
    for (int time = 0; time < 100; ++time)
        screen.scroll_on();
    EXPECT_EQ("296\n297\n298\n299\n300\n301\n302\n303\n", messages());
    EXPECT_EQ(std::string(39, '-'), console.row(10));
}

TEST_F(console_screen, goes_home_to_the_newest_lines)
{
    show_lines(1, 20);
    screen.scroll_back();
    EXPECT_EQ(std::string::npos, messages().find("20"));
    screen.scroll_home();
    EXPECT_NE(std::string::npos, messages().find("20"));
}

TEST_F(console_screen, puts_a_preview_below_its_message)
{
    screen.show(page_of("link", 7));
    show_lines(1, 1);
    EXPECT_FALSE(screen.complete(8, page_of("no\n")));
    EXPECT_TRUE(screen.complete(7, page_of("title\nsummary\n")));
    EXPECT_FALSE(screen.complete(7, page_of("twice\n")));
    EXPECT_EQ("\n\n\n\nlink\ntitle\nsummary\n1\n", messages());
}

TEST_F(console_screen, stays_where_the_user_reads_when_previews_come)
{
    screen.show(page_of("above", 1));
    show_lines(1, 7);
    screen.show(page_of("last in sight", 2));
    show_lines(8, 9);
    screen.show(page_of("below", 3));
    screen.show(page_of("newest", 4));
    screen.scroll_back();
    EXPECT_EQ("1\n2\n3\n4\n5\n6\n7\nlast in sight\n", messages());
    // The first is above the view, the second in its last row and the third below it; wherever the
    // preview goes, the rows in view must stay.
    for (const std::uint64_t id : {1U, 2U, 3U}) {
        EXPECT_TRUE(screen.complete(id, page_of("title\nsummary\n")));
        EXPECT_EQ("1\n2\n3\n4\n5\n6\n7\nlast in sight\n", messages()) << id;
    }
    // Also behind a long line that he types.
    screen.show_input("", std::string(90, 'x'), 0);
    EXPECT_TRUE(screen.complete(4, page_of("title\nsummary\n")));
    EXPECT_EQ("1\n2\n3\n4\n5\n6\n", messages().substr(0, 12));
    screen.show_input("", "", 0);
    EXPECT_EQ("1\n2\n3\n4\n5\n6\n7\nlast in sight\n", messages());
    screen.scroll_home();
    EXPECT_EQ("8\n9\nbelow\ntitle\nsummary\nnewest\ntitle\nsummary\n", messages());
}

TEST_F(console_screen, goes_on_with_a_line)
{
    screen.show(page_of("Opening chat"));
    EXPECT_EQ("Opening chat\n", messages().substr(7));
    screen.show(page_of("."));
    screen.show(page_of(".\nHello\n"));
    EXPECT_EQ("Opening chat..\nHello\n", messages().substr(6));
}

// Whatever was moved or covered, the screen is what a fresh one would be.
TEST_F(console_screen, is_the_same_when_drawn_afresh)
{
    // The fixed seed gives the same steps in every run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int time = 0; time < 2000; ++time) {
        const auto number = static_cast<std::uint32_t>(random());
        switch (number % 8) {
            case 0:
                screen.scroll_back();
                break;
            case 1:
                screen.scroll_on();
                break;
            case 2:
            case 3:
                screen.show(page_of(std::string(number / 8 % 130, 'm') + "\nn\n"));
                break;
            default: {
                const std::string typed(number / 8 % 150, 't');
                screen.show_input("> ", typed, number / 1024 % (typed.size() + 1));
            }
        }
        if (time % 10 != 0)
            continue;
        // Empties the typed line and brings the view to the newest lines, so that the pictures
        // before and after opening show the same state.
        screen.show_input("> ", "", 0);
        for (int page = 0; page < 100; ++page)
            screen.scroll_on();
        look();
        const std::string before = console.rows(1, 11);
        screen.open({11, 40});
        look();
        ASSERT_EQ(console.rows(1, 11), before) << "after " << time;
    }
}
