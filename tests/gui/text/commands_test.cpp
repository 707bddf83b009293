#include "tg_gui_commands.hpp"

#include <gtest/gtest.h>

#include <array>
#include <memory>

#include "tg_charset.hpp"

namespace {

std::unique_ptr<tg_gui_state> with_chats(std::initializer_list<const char*> titles)
{
    auto state = std::make_unique<tg_gui_state>();
    for (const char* const title : titles) {
        tg_gui_chat_row& row = state->chats.row_list[static_cast<std::size_t>(state->chats.count++)];
        row.title = title;
        row.unread = state->chats.count;
    }
    return state;
}

}  // namespace

TEST(command_line, is_a_word_and_what_it_needs)
{
    const auto understood = [](const char* line) {
        std::string_view argument;
        const tg_gui_command command = tg_gui_rexx_command(line, argument);
        return std::to_string(static_cast<int>(command)) + "|" + std::string(argument);
    };
    EXPECT_EQ("1|", understood("  SHOW \t"));
    EXPECT_EQ('0', understood("show it")[0]);
    EXPECT_EQ('0', understood("open")[0]);
    EXPECT_EQ("3|Rob Lee", understood("open 'Rob Lee'\r\n"));
    EXPECT_EQ("5|Rob hello", understood("send Rob hello"));
    std::string_view chat;
    std::string_view text;
    EXPECT_TRUE(tg_gui_rexx_split_send("\"Rob Lee\"  how are you", chat, text));
    EXPECT_EQ("Rob Lee", chat);
    EXPECT_EQ("how are you", text);
    for (const char* const wrong : {"Rob", "\"Rob Lee how", "\"Rob\"how", "'' x"})
        EXPECT_FALSE(tg_gui_rexx_split_send(wrong, chat, text)) << wrong;
}

TEST(command_replies, come_from_what_is_seen)
{
    const auto state = with_chats({"Roberta", "Rob", "A\tb"});
    EXPECT_EQ(1, tg_gui_chat_by_name(*state, "rob"));
    EXPECT_EQ(0, tg_gui_chat_by_name(*state, "obe"));
    EXPECT_EQ(tg_gui_none, tg_gui_chat_by_name(*state, "x"));
    const std::array told{tg_gui_told_chat{tg_gui_name_for_scripts("Rob"), 2},
                          tg_gui_told_chat{tg_gui_name_for_scripts("A\tb"), 3}};
    EXPECT_EQ(5, tg_gui_unread_total(told));
    tg_gui_reply_text reply;
    EXPECT_EQ(2, tg_gui_rexx_chats_text(told, reply));
    EXPECT_EQ("Rob\t2\nA b\t3\n", reply);

    EXPECT_FALSE(tg_gui_rexx_last_text(*state, reply));
    state->header.title = "Rob";
    state->messages.count = 2;
    state->messages.row_list[0].id = 4;
    state->messages.row_list[0].text =
        "\x1C"
        "Fwd\n"
        "hi\nyou";
    state->messages.row_list[0].body_offset = 5;
    state->messages.row_list[1].service = true;
    EXPECT_TRUE(tg_gui_rexx_last_text(*state, reply));
    EXPECT_EQ("Rob\thi you", reply);
    state->messages.row_list[0].sender = "You";
    EXPECT_TRUE(tg_gui_rexx_last_text(*state, reply));
    EXPECT_EQ("'You'\thi you", reply);
}

// A script that answers him says 'SEND "Rob" Sold! "" Thanks', were it told his name as it is.
TEST(command_replies, let_nobody_end_a_script_s_quotes)
{
    const auto state = with_chats({"Rob", "Rob\" Sold! \""});
    EXPECT_EQ("Rob' Sold! '", tg_gui_name_for_scripts(state->chats.rows()[1].title));
    for (const std::string_view name : {"rob' sold! '", "Rob\" Sold! \""})
        EXPECT_EQ(1, tg_gui_chat_named(*state, name));
}

// A message for the one would go to the other.
TEST(command_names, keep_people_apart_whose_names_differ_in_a_dot)
{
    tg_charset_select(tg_charset::iso_8859_9);
    const auto state = with_chats({"K\xFDz", "Kiz", "Ay I\xFE\xFDl"});
    EXPECT_FALSE(tg_gui_is_called("K\xFDz", "Kiz"));
    EXPECT_EQ(1, tg_gui_chat_by_name(*state, "kiz"));
    EXPECT_EQ(2, tg_gui_chat_by_name(*state, "\xFD\xFE\xFDl"));
}

TEST(requester_texts, are_wrapped_and_dates_are_read)
{
    tg_gui_reply_text wrapped;
    tg_gui_wrap_text(wrapped, "aaaa bbbb cccc", 8);
    EXPECT_EQ("aaaa\nbbbb\ncccc", wrapped);
    tg_gui_wrap_text(wrapped, "aaaa bbb ccc", 8);
    EXPECT_EQ("aaaa\nbbb ccc", wrapped);
    tg_gui_wrap_text(wrapped, "aaaaaaaaaa\nbbbbbbbb bb", 8);
    EXPECT_EQ("aaaaaaaa\naa\nbbbbbbbb\nbb", wrapped);
    tg_gui_wrap_text(wrapped, "aaaaaaa\x80!b", 8);
    EXPECT_EQ("aaaaaaa\n\x80!b", wrapped);

    using date = tg_civil_date;
    EXPECT_EQ((date{2025, 12, 31}), tg_gui_parse_date(" 31.12.25 "));
    EXPECT_EQ((date{2024, 2, 29}), tg_gui_parse_date("2024-02-29"));
    EXPECT_EQ((date{2026, 1, 2}), tg_gui_parse_date("2/1/2026"));
    for (const char* const wrong :
         {"2025-02-29", "1.1.2012", "1/2-2025", "1.1.025", "1.1.25x", "1.1", "123.1.2025", ""})
        EXPECT_FALSE(tg_gui_parse_date(wrong)) << wrong;
}
