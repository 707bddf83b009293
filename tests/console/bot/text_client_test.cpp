// A bot's owner at a terminal. The bot is Jonas, to whom Mira and Nora write.
#include "tg_text_client.hpp"

#include <gtest/gtest.h>

#include <filesystem>

#include "bot_server.hpp"
#include "start.hpp"
#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_terminal.hpp"
#include "tg_console_ui.hpp"
#include "tg_terminal.hpp"

namespace {

constexpr tg_bot_files files{
    .token = "token", .offset = "offset", .inbox_log = "log", .chat_state = "chats", .selected_chat = "selected"};

class text_client : public testing::Test {
protected:
    // The part of the token before the colon is the bot's user id: 1004 is Jonas.
    text_client() { write_file("token", "1004:secret"); }

    struct step {
        std::string typed;
        std::string seen;
    };
    // The text of a step is awaited before the next line is typed, so the steps can't overtake the
    // program.
    static void play(on_terminal& program, const std::vector<step>& steps)
    {
        for (const step& next : steps) {
            program.type(next.typed + "\n");
            program.read_until(next.seen);
        }
    }

    // Whether a message has reached somebody, who has a bot, too.
    static bool has_received(const std::string& person_id, const std::string& text)
    {
        // Reads that person's updates as a bot of the same id, and searches the raw JSON for the
        // text with a quote on either side. A message that merely contains the text doesn't count.
        write_file("other-token", person_id + ":x");
        const tg_bot_call_result call = tg_bot_get_updates_from_token_file("other-token", "");
        return call.answer.text().find("\"text\":\"" + text + '"') != std::string_view::npos;
    }

    const test_drawer drawer;
    test_datacentre datacentre;
};

template <class function>
auto on_console(function run)
{
    // The returned function carries its own copy of run, so it may outlive this call.
    return [run] {
        host::start();
        tg_terminal_set_charset(tg_console_charset::latin1);
        return run();
    };
}

}  // namespace

TEST_F(text_client, reads_lists_and_answers_chats)
{
    datacentre.command("say mira jonas Grüße");
    on_terminal program(on_console([] { return tg_text_client_run(files, nullptr); }));
    program.read_until("telegram selected chat: none\r\n");
    program.read_until("miraunsal: Grüße\r\n");
    program.read_until("tg> ");
    play(program, {
                      {"/send Hi", "open a chat first with /open <index>\r\ntg> "},
                      {"/chats", "1. 1003 miraunsal "},
                      {"open two", "telegram text client: use open <index>\r\ntg> "},
                      {"0", "telegram chat: invalid chat index\r\ntg> "},
                      {"7", "telegram chats: index not found: 7\r\ntg> "},
                  });
    // This makes another list, which nobody has seen yet.
    datacentre.command("say nora jonas Hello");
    // Mira was number 1 in the list that has been seen, and Nora's message puts Nora there.
    // Numbers keep their old meaning until /chats shows the new list: reply 1 goes to Mira, then
    // the open group moves from 2 to 3 in the prompt, and 1 opens Nora's chat.
    play(program, {
                      {"/open 2", "telegram chat: selected index 2, chat -1000000003001\r\n"},
                      {"", "tg:2:-1000000003001> "},
                      {"/back", "telegram chat: back\r\ntg:2:-1000000003001> "},
                      {"reply 1 Danke für die Grüße", "tg:2:-1000000003001> "},
                      {"/chats", "1. 1001 norafalk "},
                      {"", "tg:3:-1000000003001> "},
                      {"1", "tg:1:1001> "},
                      {"/watch off", "telegram chat: auto-read disabled\r\ntg:1:1001> "},
                      {"/nonsense", "telegram chat: unknown command, use /help\r\n"},
                      {std::string(510, 'x') + "üyz quit", "tg:1:1001> "},
                      {"/last", "norafalk | text | Hello\r\n"},
                      {"/quit", "telegram chat: quit\r\ntelegram text client: quit\r\n"},
                  });
    EXPECT_EQ(0, program.wait());
    // The file holds the number and the id of the chat that was open last.
    EXPECT_EQ("1|1001\n", read_file("selected"));
    EXPECT_TRUE(has_received("1003", "Danke für die Grüße"));
    EXPECT_FALSE(has_received("1001", "Danke für die Grüße"));
    // The long line is 510 times x and eight more characters. It goes out as two messages, and the
    // second ends in quit without ending the program.
    EXPECT_TRUE(has_received("1001", std::string(510, 'x')));
    EXPECT_TRUE(has_received("1001", "üyz quit"));
}

TEST_F(text_client, looks_for_messages_while_nobody_types)
{
    on_terminal program(on_console([] { return tg_text_client_run(files, "1"); }));
    program.read_until("auto-read every 1 second(s)\r\n");
    program.read_until("tg> ");
    datacentre.command("say mira jonas Are you there?");
    // The prompt is printed again below the message, since the news broke into the line where the
    // user would type.
    program.read_until("\r\nmiraunsal: Are you there?\r\ntg> ");
    // Ctrl+D on an empty line is the end of input, which counts as a normal end.
    program.type("\x04");
    program.read_until("telegram text client: eof\r\n");
    EXPECT_EQ(0, program.wait());
}

TEST_F(text_client, ends_when_a_message_is_refused)
{
    // A stored number of 0 belongs to a chat that is known by its id alone, so the prompt names
    // the id.
    write_file("selected", "0|4711");
    on_terminal program(on_console([] { return tg_text_client_run(files, nullptr); }));
    play(program, {{"/send Hello", "tg:id:4711> "}, {"", "telegram description: Bad Request: chat not found\r\n"}});
    EXPECT_EQ(2, program.wait());
}

TEST_F(text_client, remembers_a_typed_chat_once_something_has_reached_it)
{
    write_file("offset", "9");
    const auto say_hello_to = [](const std::string& chat, const std::string& seen, const std::string& last) {
        on_terminal program(on_console([] { return tg_text_client_run_human(files, nullptr); }));
        play(program, {{chat, "chat selected\r\n"}, {"Hello", seen}, {last, ""}});
        program.wait();
    };
    // Choosing a chat must not store it yet. 4711 is selected and then refuses the greeting, so
    // the file has to be missing still; 1003 takes the greeting and is stored with number 0.
    say_hello_to("4711", "chat not found\r\n", "");
    EXPECT_FALSE(std::filesystem::exists("selected"));
    say_hello_to("1003", "", "quit");
    EXPECT_EQ("0|1003\n", read_file("selected"));
}

TEST_F(text_client, talks_to_whoever_writes_first)
{
    write_file("offset", "2");  // without what is in the world already
    on_terminal program(on_console([] { return tg_text_client_run_human(files, "1"); }));
    // No chat is chosen, so this line goes nowhere. The first person who writes becomes the chat,
    // and the next line reaches Mira without anybody selecting her.
    play(program, {{"Hello?", "No chat yet."}});
    datacentre.command("say mira jonas Hello!");
    program.read_until("miraunsal: Hello!\r\n");
    play(program, {{"How are you?", ""}, {"quit", "bye\r\n"}});
    EXPECT_EQ(0, program.wait());
    EXPECT_TRUE(has_received("1003", "How are you?"));
}
