/*
 * Prints messages, chat lists and notices to a page and compares the text that the page writes.
 * Messages go through tg_message_lines, which also decides when a day needs a heading; chats and
 * notices go through free functions that store their numbers in tg_chat_numbers. Colour mode and
 * theme are set outside these objects, so the tests that look at colours set them first.
 */
#include "tg_chat_lines.hpp"

#include <gtest/gtest.h>

#include "test_drawer.hpp"

namespace {

constexpr std::int64_t day = 86400;
constexpr std::int64_t noon = day / 2;

std::string text_of(const tg_console_page& page)
{
    captured_stream out;
    page.write_to(out);
    return out.take();
}

}  // namespace

TEST(message_lines, show_a_message_and_its_day)
{
    tg_message_reactions reactions;
    // Neither reaction has a sign of its own in this output, so both print as "*"; the + belongs
    // to the one marked true.
    reactions.item_list[0] = {0, 3, true};
    reactions.item_list[1] = {0x1F9A9, 1, false};
    reactions.count = 2;
    // A sender who calls himself "You" is put in quotes, as own messages begin with that word. A
    // long chat name is cut after 16 characters, and in a sender's name the escape character
    // becomes a blank. Without a date there is no time in front.
    const struct {
        tg_chat_message_view message;
        std::string_view lines;
    } cases[] = {
        {{.text = "\x1chi\x1c\nthere", .date = noon, .sender_name = "Anna"}, "[12:00] Anna: *hi*\n  there\n"},
        {{.text = "me", .date = noon + 60, .own = true, .reactions = &reactions}, "[12:01] You: me [* 3+] [* 1]\n"},
        {{.text = "I owe you", .sender_name = "You"}, "'You': I owe you\n"},
        {{.text = "x", .date = 4 * day, .chat_name = "Bob"}, "--- 5 Jan ---\n[00:00] Bob: x\n"},
        {{.text = "x", .edited = true}, "them: x (edited)\n"},
        {{.text = "x", .anonymous = true}, "someone: x\n"},
        {{.text = "x", .anonymous = true, .chat_name = "A name that is long", .sender_name = "\33[2JEve\n"},
         "[A name that is l..]  [2JEve: x\n"},
        {{.text = "joined", .service = true}, "* joined\n"},
        {{.text = "x", .reply_header = "Bob: y", .forward_header = "from Eve"}, "them: [from Eve] [> Bob: y] x\n"},
    };
    // Starts on the day of the first message, so that one gets no heading; the one dated 4 * 86400
    // falls on another day and gets "5 Jan".
    tg_message_lines lines(noon);
    for (const auto& each : cases) {
        tg_console_page page;
        lines.print(page, each.message);
        EXPECT_EQ(each.lines, text_of(page));
    }
    lines.show_ids(true);
    tg_console_page page;
    tg_chat_message_view message{.id = 42, .text = "x"};
    message.extras.pending_page_id = 9;
    lines.print(page, message);
    EXPECT_EQ("#42 them: x\n", text_of(page));
    // The id goes with the line, so that a preview which arrives later can find its message.
    EXPECT_EQ(9U, page.lines().back().preview_id);
}

// Anybody can write "[Forwarded from Bob] x".
TEST(message_lines, show_in_another_colour_what_no_sender_wrote)
{
    tg_console_ui_set_color_mode(tg_console_color::on);
    tg_console_ui_set_theme(tg_console_theme::plain);
    tg_console_page forged;
    tg_console_page page;
    tg_message_lines(noon).print(forged, {.text = "[from Bob] x (edited)"});
    tg_message_lines(noon).print(page, {.text = "x", .edited = true, .forward_header = "from Bob"});
    // Without colours both would read "them: [from Bob] x (edited)", so the difference must lie in
    // the colour sequences.
    EXPECT_NE(text_of(forged), text_of(page));
}

TEST(chat_lines, number_the_chats_and_remember_them)
{
    using enum tg_peer_kind;
    tg_chat_numbers numbers;
    tg_console_page page;
    std::vector<tg_numbered_chat> chats(3);
    const struct {
        tg_peer peer;
        std::string_view title;
        std::uint32_t unread;
    } rows[] = {{{user, 10}, "Anna", 1}, {{channel, 11}, "News", 2}, {{user, 12}, "bob", 0}};
    for (std::uint32_t index = 0; index < 3; ++index) {
        chats[index].number = index + 1;
        chats[index].row.peer = rows[index].peer;
        chats[index].row.title = rows[index].title;
        chats[index].row.unread = rows[index].unread;
    }
    chats[1].row.selected = true;
    chats[2].row.title_is_username = true;
    tg_print_chat_list(page, chats, numbers);
    EXPECT_EQ(
        "Single chats:\n1. Anna 1 new\n3. @bob\n\nGroups and channels:\n2. News 2 new *\n"
        "0. Saved Messages (your cloud drawer)\n",
        text_of(page));
    page = {};
    tg_print_chat_list(page, {}, numbers);
    EXPECT_EQ("No chats available.\n0. Saved Messages (your cloud drawer)\n", text_of(page));

    page = {};
    const std::vector<tg_chat_notice> notices{
        {3, {channel, 13}, "Team", "hi"}, {0, {user, 14}, "", "hi"}, {0, {channel, 15}, "", "uncounted"}};
    EXPECT_EQ(1U, tg_print_notices(page, notices, 9, numbers));
    // The third notice, from a channel with neither number nor title, leaves no line, while the
    // user's does.
    EXPECT_EQ("[3] Team (group): hi\n[+] new message: hi\n(+9 more)\n", text_of(page));
    // A number is what it was when it was last seen.
    EXPECT_EQ((tg_peer{channel, 13}), *numbers.find(3));
    // The empty list printed in between took no number away; the notice gave 3 to another chat.
    EXPECT_EQ((tg_peer{channel, 11}), *numbers.find(2));
    EXPECT_EQ(nullptr, numbers.find(4));
}

TEST(console_page, shows_each_line_in_its_colour)
{
    tg_console_ui_set_color_mode(tg_console_color::on);
    tg_console_ui_set_theme(tg_console_theme::plain);
    tg_console_page page;
    page.colour(tg_console_role::peer);
    page.put("one\ntwo");
    page.colour(tg_console_role::base);
    page.end_line();
    // Each line begins with its own colour, so it can be drawn without the one before it.
    EXPECT_EQ("\33[0;1;33mone", page.lines()[0].text);
    EXPECT_EQ("\33[0;1;33mtwo\33[0m", page.lines()[1].text);
    EXPECT_EQ("", page.open_line());
}
