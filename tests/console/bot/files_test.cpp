/*
 * Checks the three small files the bot keeps: the offset of the next update, the list of chats and
 * the selected chat. They are lines of text with bars between the fields. Each test writes a file,
 * loads or changes it and compares what was printed and what the file holds then. A missing offset
 * or selection is a fresh start, but one that can't be read is an error.
 */
#include <gtest/gtest.h>

#include "bot_server.hpp"
#include "tg_bot_commands.hpp"
#include "tg_bot_files.hpp"
#include "tg_selected_chat.hpp"

namespace {

class bot_files : public testing::Test {
    test_drawer drawer_;
};

tg_client_state_chat chat(std::string_view id, std::string_view sender, std::string_view text = "hi")
{
    // The date is the same for each chat, so the expected lines don't depend on the clock.
    return {tg_plain_text<64>(id), tg_utf8_text<128>(sender), tg_plain_text<64>("today"), tg_utf8_text<512>(text)};
}

std::string update_chats(const tg_client_state_chat& news)
{
    // Here 1 stands for success, the other way round than an exit status, which is what the chat
    // lists further down return.
    return printed([&] { return tg_client_state_update_file_line("chats", news, true) ? 1 : 0; });
}

}  // namespace

TEST_F(bot_files, keep_the_offset)
{
    tg_bot_number offset;
    const auto load = [&] { return printed([&] { return tg_offset_state_load_file("offset", offset) ? 1 : 0; }); };
    EXPECT_EQ("1|", load());
    // A missing file loads well and gives an empty offset, which is the case on a first run.
    EXPECT_EQ("", offset);
    write_file("offset", "  42\r\n");
    EXPECT_EQ("1|", load());
    EXPECT_EQ("42", offset);
    EXPECT_EQ("1|telegram offset saved: 42\n",
              printed([&] { return tg_offset_state_save_file(tg_file_fopen_change("offset"), offset, true) ? 1 : 0; }));
    EXPECT_EQ("42\n", read_file("offset"));
    write_file("offset", "4x2");
    EXPECT_EQ("0|telegram offset file: invalid offset\n", load());
    // With 32 digits the number is too long for its text, and this is told apart from one with a
    // wrong character.
    write_file("offset", std::string(32, '1'));
    EXPECT_EQ("0|telegram offset file: failed: too-large\n", load());
    EXPECT_EQ("0|telegram offset file: write failed: open-failed\n", printed([&] {
                  return tg_offset_state_save_file(tg_file_fopen_change("none/offset"), offset, true) ? 1 : 0;
              }));
}

TEST_F(bot_files, list_the_chats_with_the_latest_first)
{
    // The file has mixed line ends, an empty line and no end on the last one. The id 420 begins
    // with 42, so a comparison of the start alone would change the wrong chat.
    write_file("chats", "7|a||\r\n\r\n42|b||old\n\n420|c||");
    EXPECT_EQ("1|chat state updated: chats\n", update_chats(chat("42", "b|\tb", "one\ntwo")));
    // The changed chat moves to the front and the others keep their order. Bars, tabs and line
    // breaks in the new text become blanks, as they would divide a field or a line.
    EXPECT_EQ("42|b  b|today|one two\n7|a||\n420|c||\n", read_file("chats"));

    tg_plain_text<64> id;
    const auto find = [&](std::uint32_t number) {
        return printed([&] { return tg_client_state_find_chat_id_by_index("chats", number, id) ? 1 : 0; });
    };
    // The numbers start at 1, in the order of the file.
    EXPECT_EQ("1|", find(3));
    EXPECT_EQ("420", id);
    EXPECT_EQ("0|telegram chats: index not found: 5\n", find(5));
    // An empty id is invalid, and so is one of 64 digits, because the text for it holds 63 and the
    // NUL.
    write_file("chats", "|nobody\n" + std::string(64, '1') + "|x\n8");
    EXPECT_EQ("0|telegram chats: selected line is invalid\n", find(1));
    // Bad lines keep their number, so that a number from this list still finds the same chat. A
    // line with nothing but an id is valid.
    EXPECT_EQ("0|1 | <invalid chat state line>\n2 | <invalid chat state line>\n3 | chat 8 |  |  | last: \n",
              printed([] { return tg_run_telegram_chats("chats"); }));
    EXPECT_EQ("2|telegram chats: read failed: open-failed\n", printed([] { return tg_run_telegram_chats("none"); }));
    EXPECT_EQ("0|telegram chats: none\n", printed([] { return tg_run_telegram_chats_default("none"); }));
}

TEST_F(bot_files, make_room_for_new_chats)
{
    const std::string text(500, 'x');
    for (int id = 1; id <= 100; ++id)
        ASSERT_EQ("1|chat state updated: chats\n", update_chats(chat(std::to_string(id), "a", text)));
    const std::string list = read_file("chats");
    EXPECT_LT(list.size(), 16384U);
    // A line takes 512 bytes here, and 513 for chat 100. The newest 31 make 15873, and one more
    // would come to 16385, so the oldest have to go as whole lines.
    EXPECT_GT(list.size(), 15800U);
    EXPECT_TRUE(list.starts_with("100|a|"));
    EXPECT_TRUE(list.ends_with("x\n"));
}

TEST_F(bot_files, remember_whom_the_owner_talks_to)
{
    tg_selected_chat selected;
    const auto load = [&](const std::string& content) {
        write_file("selected", content);
        // The load has to run before the fields are read, so it has a statement of its own.
        const bool is_good = tg_text_client_load_selected_chat("selected", selected);
        return std::to_string(is_good) + " " + std::string(selected.index) + " " + std::string(selected.chat_id);
    };
    // No file means that nobody is selected. An empty file, as below, is an error.
    EXPECT_TRUE(tg_text_client_load_selected_chat("none", selected));
    EXPECT_TRUE(selected.is_none());
    EXPECT_EQ("1 3 -100123", load(" 3|-100123\r\n"));
    EXPECT_TRUE(tg_text_client_save_selected_chat("selected", selected));
    EXPECT_EQ("3|-100123\n", read_file("selected"));
    // The load before this filled both fields, and a failed one has to leave them empty rather
    // than keep the old chat.
    for (const char* const wrong : {"", "3", "3|", "|3", "x|3", "3x|3"})
        EXPECT_EQ("0  ", load(wrong)) << wrong;
}
