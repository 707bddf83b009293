/*
 * Feeds made-up Bot API answers to the commands that read or echo a bot's updates, once or in a
 * loop, and checks what they print and leave in their files. The helpers put the answers on a
 * small HTTP server and return the command's result, a bar and its output, as in 0|ana: hel lo.
 * The order of work matters most: an update is shown, kept in the log and the chat list, and only
 * then passed over by raising the offset, so one that couldn't be kept comes again.
 */
#include "tg_bot_updates.hpp"

#include <gtest/gtest.h>

#include "bot_server.hpp"
#include "tg_bot_inbox.hpp"

namespace {

constexpr tg_bot_files files{.token = "token", .offset = "offset", .inbox_log = "log", .chat_state = "chats"};

// The date is the leap day of the year 2000: 951782400 is 11016 days of 86400 seconds. members is
// put in as raw JSON, so a caller brings its own quotes and escapes.
std::string update(int id, const std::string& members, const std::string& from = R"({"username":"ana"})")
{
    return "{\"update_id\":" + std::to_string(id) + R"(,"message":{"date":951782400,"chat":{"id":5},"from":)" + from +
           "," + members + "}}";
}

const std::string hello = update(8, R"("text":"hel\nlo")");
// The bar in this name would split a line of the log or the chat list, which use it between
// fields. In both files it comes out as a space, while the screen shows it as it is.
const std::string sticker = update(9, R"("sticker":{})", R"({"first_name":"Ana |"})");
const std::string no_message = R"({"update_id":10,"edited_message":{}})";
const std::string accepted = "HTTP/1.1 200 OK\r\n\r\n{\"ok\":true}";

class bot_updates : public testing::Test {
protected:
    static std::string read(tg_bot_reading reading, const std::string& list)
    {
        bot_server server({updates(list)});
        return printed([&] { return tg_run_telegram_read_once_state_paths(files, reading); });
    }
    static std::string echo(std::vector<std::string> answers)
    {
        bot_server server(std::move(answers));
        return printed([] { return tg_run_telegram_echo_once_state_paths(files); });
    }

private:
    test_drawer drawer_;
};

}  // namespace

TEST_F(bot_updates, are_kept_and_shown_as_lines_of_a_chat)
{
    EXPECT_EQ("0|ana: hel lo\nAna |: <sticker>\ntelegram: <update without message>\n",
              read(tg_bot_reading::chat, hello + "," + sticker + "," + no_message));
    EXPECT_EQ("11\n", read_file("offset"));
    EXPECT_EQ(
        "2000-02-29 00:00:00 UTC | 8 | chat 5 | ana | text | hel lo\n"
        "2000-02-29 00:00:00 UTC | 9 | chat 5 | Ana   | sticker | <sticker>\n"
        "unknown | 10 | chat  | unknown | none | <no message>\n",
        read_file("log"));
    EXPECT_EQ("5|Ana  |2000-02-29 00:00:00 UTC|<sticker>\n", read_file("chats"));
    EXPECT_EQ("0|chat: no new messages\n", read(tg_bot_reading::chat, ""));
    EXPECT_EQ("0|", read(tg_bot_reading::human, ""));
}

TEST_F(bot_updates, are_shown_as_items_of_an_inbox)
{
    // Log, chat list and offset are written update by update, not once at the end, so a break in
    // between repeats no more than the update at hand. Update 10 has no message and changes no
    // chat, hence no chat state line for it.
    EXPECT_EQ(
        "0|inbox offset loaded: none\n"
        "inbox item: 0\ninbox update: 8\ninbox date: 2000-02-29 00:00:00 UTC\ninbox chat: 5\ninbox sender: ana\n"
        "inbox type: text\ninbox text: hel lo\n"
        "inbox line: 2000-02-29 00:00:00 UTC | 8 | chat 5 | ana | text | hel lo\n"
        "inbox log appended: log\nchat state updated: chats\ninbox next offset: 9\ntelegram offset saved: 9\n"
        "inbox item: 1\ninbox update: 10\ninbox message: none\n"
        "inbox log appended: log\ninbox next offset: 11\ntelegram offset saved: 11\n"
        "inbox processed: 2 update(s)\n",
        read(tg_bot_reading::inbox, hello + "," + no_message));
    for (const char* const file : {"log", "chats"})
        EXPECT_EQ(std::filesystem::perms{0600}, std::filesystem::status(file).permissions()) << file;
    EXPECT_EQ("0|inbox offset loaded: 11\ninbox: no update to process\n", read(tg_bot_reading::inbox, ""));
}

TEST_F(bot_updates, are_read_five_at_a_time)
{
    std::string list = update(1, R"("text":"1")");
    for (int id = 2; id <= 5; ++id)
        list += "," + update(id, R"("text":"1")");
    EXPECT_TRUE(
        read(tg_bot_reading::plain, list).ends_with("saved: 6\ntelegram read once state: processed 5 update(s)\n"));
    // A sixth item has to be looked at to tell whether more is waiting. The bare 7 is no update,
    // so that look fails after five were handled.
    EXPECT_TRUE(read(tg_bot_reading::human, list + ",7").ends_with(" update limit check failed: update-error\n"));
    list += "," + update(6, R"("text":"1")");
    EXPECT_TRUE(read(tg_bot_reading::plain, list)
                    .ends_with("saved: 6\ntelegram read once state: update limit reached: 5\n"
                               "telegram read once state: processed 5 update(s)\n"));
    EXPECT_TRUE(read(tg_bot_reading::human, list).ends_with("ana: 1\nmore messages pending\n"));
    EXPECT_EQ("6\n", read_file("offset"));
}

// Many messages wait, and each is as long as messages get.
TEST_F(bot_updates, may_be_long)
{
    std::string text;
    for (int i = 0; i < 4096; ++i)
        text += "\\u20ac";
    std::string list = update(1, "\"text\":\"" + text + "\"");
    for (int id = 2; id <= 100; ++id)
        list += "," + update(id, "\"text\":\"" + text + "\"");
    const std::string shown = read(tg_bot_reading::chat, list);
    // The size shows that nothing was cut: 2 for the result and its bar, five lines of 6 + 3 *
    // 4096 = 12294 bytes, as the euro sign takes three in UTF-8, and 30 for the last line, 61502
    // together.
    EXPECT_EQ(
        2 + 5 * (std::string("ana: \n").size() + 3 * 4096) + std::string("chat: update limit reached: 5\n").size(),
        shown.size());
    // The log has each message whole, and the list of chats its beginning.
    std::string whole;
    for (int i = 0; i < 4096; ++i)
        whole += "€";
    EXPECT_TRUE(read_file("log").ends_with(" | text | " + whole + "\n"));
    // The chat list keeps 510 bytes, which is 170 euro signs, so the cut falls between two
    // characters here.
    EXPECT_TRUE(read_file("chats").ends_with("UTC|" + whole.substr(0, 510) + "\n"));
}

TEST_F(bot_updates, stay_when_they_cannot_be_kept)
{
    const auto full_disk = [] {
        tg_bot_files on_full_disk = files;
        // On Linux this device can be opened, but writing to it fails as on a full disk. That
        // makes the log fail after the message was shown.
        on_full_disk.inbox_log = "/dev/full";
        return tg_run_telegram_read_once_state_paths(on_full_disk, tg_bot_reading::chat);
    };
    {
        bot_server server({updates(hello)});
        EXPECT_EQ("2|ana: hel lo\ninbox log: write failed: write-failed\n", printed(full_disk));
    }
    // A line that was cut short. What is written next must begin on a line of its own and not be
    // glued to it.
    write_file("log", "half a li");
    // Without an offset the update is offered again, so the failed write above has lost nothing.
    EXPECT_FALSE(std::filesystem::exists("offset"));
    read(tg_bot_reading::chat, hello);
    EXPECT_EQ("half a li\n2000-02-29 00:00:00 UTC | 8 | chat 5 | ana | text | hel lo\n", read_file("log"));
    EXPECT_EQ("2|telegram read once state getUpdates: http status 409\ntelegram ok: false\n", [] {
        bot_server server({"HTTP/1.1 409 Conflict\r\n\r\n{\"ok\":false}"});
        return printed([] { return tg_run_telegram_read_once_state_paths(files, tg_bot_reading::chat); });
    }());
}

TEST_F(bot_updates, are_kept_by_one_program_only)
{
    test_port port;
    setenv("SORVANE_DC_PORT", port.number().c_str(), 1);
    write_file("token", "1004:secret\n");
    // The answer is held back until the offset file has changed, so the command has loaded no
    // offset and finds 9 there before it keeps the first update. It must then stop without keeping
    // either, and leave the other program's offset alone.
    std::thread service([&port] {
        test_peer peer = port.accept();
        peer.receive_to("\r\n\r\n");
        // Another program got them a moment ago.
        write_file("offset", "9\n");
        peer.send(updates(hello + "," + sticker));
    });
    EXPECT_EQ("0|ana: hel lo\n",
              printed([] { return tg_run_telegram_read_once_state_paths(files, tg_bot_reading::chat); }));
    service.join();
    EXPECT_FALSE(std::filesystem::exists("log"));
    EXPECT_FALSE(std::filesystem::exists("chats"));
    EXPECT_EQ("9\n", read_file("offset"));
}

// Whoever reads the log in a terminal is safe, too.
TEST_F(bot_updates, cannot_drive_a_terminal)
{
    // Escape, 1b, and the single character that opens a control sequence, 9b, each become a space;
    // what follows them stays as plain text.
    EXPECT_EQ("0|a [2Jb: c [3;1Hd 2Je\n", read(tg_bot_reading::chat, update(8, R"("text":"c\u001b[3;1Hd\u009b2Je")",
                                                                            R"({"first_name":"a\u001b[2Jb"})")));
    EXPECT_TRUE(read_file("log").ends_with(" | a [2Jb | text | c [3;1Hd 2Je\n"));
    EXPECT_TRUE(read_file("chats").ends_with("|c [3;1Hd 2Je\n"));
}

TEST_F(bot_updates, are_echoed)
{
    // Two answers are enough, one for the list and one for the message sent. The sticker has no
    // text to echo and asks for nothing, yet moves the offset to 10.
    const std::string said = echo({updates(hello + "," + sticker), accepted});
    EXPECT_TRUE(said.starts_with("0|telegram offset loaded: none\ntelegram echo once state update index: 0\n")) << said;
    EXPECT_TRUE(
        said.ends_with("telegram echo once state: update has no text message\ntelegram offset saved: 10\n"
                       "telegram echo once state: processed 2 update(s), sent 1 message(s)\n"))
        << said;
    bot_server server({updates(hello), accepted});
    EXPECT_TRUE(printed([] { return tg_run_telegram_echo_once_paths("token", nullptr); }).ends_with("ok: true\n"));
    // The line break that the screen shows as a space goes back to the chat unchanged.
    EXPECT_TRUE(server.requests()[1].ends_with("{\"chat_id\":\"5\",\"text\":\"Echo: hel\\nlo\"}"));
}

TEST_F(bot_updates, stay_until_they_are_answered)
{
    // Being told to slow down says nothing against the message itself, so its update is left for
    // the next run. A 403, below, is passed over instead.
    const std::string busy = "HTTP/1.1 429 Too Many Requests\r\n\r\n{\"ok\":false}";
    EXPECT_TRUE(echo({updates(hello), busy}).ends_with("telegram ok: false\n"));
    EXPECT_FALSE(std::filesystem::exists("offset"));
}

TEST_F(bot_updates, that_nobody_can_answer_stop_no_others)
{
    const std::string blocked = "HTTP/1.1 403 Forbidden\r\n\r\n{\"ok\":false}";
    // With "Echo: " in front the answer would have 506 + 6 = 512 characters, and it is refused
    // before anything is sent. So the 403 below answers the first hello, and the acceptance the
    // second.
    const std::string too_long = update(8, "\"text\":\"" + std::string(506, 'x') + "\"");
    const std::string said = echo({updates(too_long + "," + hello + "," + hello), blocked, accepted});
    EXPECT_NE(std::string::npos, said.find("telegram echo once state: echo text too long\ntelegram offset saved: 9\n"))
        << said;
    EXPECT_TRUE(said.starts_with("2|")) << said;
    EXPECT_TRUE(said.ends_with("telegram echo once state: processed 3 update(s), sent 1 message(s)\n")) << said;
    // The first command takes one list, the loop the other two and the acceptance. Its last round
    // succeeds, but the 2 from the round before remains the result.
    bot_server server({updates(too_long), updates(too_long), updates(hello), accepted});
    EXPECT_TRUE(printed([] { return tg_run_telegram_echo_once_paths("token", nullptr); }).starts_with("2|"));
    const std::string looped = printed([] { return tg_run_telegram_echo_loop_paths(files, "0", "2"); });
    EXPECT_TRUE(looped.starts_with("2|")) << looped;
    EXPECT_TRUE(looped.ends_with("processed 1 update(s), sent 1 message(s)\n")) << looped;
}

TEST_F(bot_updates, are_read_again_and_again)
{
    const auto loop = [](const char* seconds, const char* most) {
        return printed([&] { return tg_run_telegram_read_loop_paths(files, tg_bot_reading::human, seconds, most); });
    };
    bot_server server({updates(""), updates("")});
    EXPECT_EQ("0|telegram read loop iteration: 1/2\ntelegram read loop iteration: 2/2\n", loop("0", "2"));
    // Both arguments are parsed before either range is checked, the seconds first: 3601 with -1
    // complains of the -1, and 3601 with 0 of the seconds.
    EXPECT_EQ("2|telegram read loop: invalid poll seconds\n", loop("", "x"));
    EXPECT_EQ("2|telegram read loop: invalid max iterations\n", loop("3601", "-1"));
    EXPECT_EQ("2|telegram read loop: poll seconds must be <= 3600\n", loop("3601", "0"));
    for (const char* const most : {"0", "10001"})
        EXPECT_EQ("2|telegram read loop: max iterations must be between 1 and 10000\n", loop("0", most));
}

TEST(inbox_date, is_in_utc)
{
    const auto date = [](std::string_view text) { return std::string(tg_format_inbox_date(tg_bot_number(text))); };
    EXPECT_EQ("1970-01-01 00:00:00 UTC", date("0"));
    // 2100 is no leap year, so the day after 28 February is 1 March.
    EXPECT_EQ("2100-03-01 00:00:01 UTC", date("4107542401"));
    EXPECT_EQ("unknown", date(""));
    EXPECT_EQ("1e9", date("1e9"));
}
