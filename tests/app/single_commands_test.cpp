// Single requests with a saved login, as a script makes them.
#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <thread>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_program.hpp"

namespace {

class single_commands : public testing::Test {
protected:
    single_commands()
    {
        // Commands that end in -file get the name of this file; the others get a number in its
        // place.
        write_file("api", "12345\n0123456789abcdef0123456789abcdef\n");
        write_file("auth", datacentre.authorize(2, "nora").file_text);
    }

    program_result run_command(const std::string& command, const std::vector<std::string>& words) const
    {
        std::vector<std::string> all{"--mtproto-auth-" + command, test_datacentre::host(2), datacentre.port()};
        all.insert(all.end(), words.begin(), words.end());
        return run_program(SORVANE_REHEARSAL, all);
    }
    // What it prints, with the exit status in front.
    std::string run(const std::string& command, const std::vector<std::string>& words) const
    {
        const program_result result = run_command(command, words);
        // A test that expects words on standard error has to call run_command itself.
        EXPECT_EQ("", result.errors);
        return std::to_string(result.status) + '|' + result.output;
    }

    const std::string login = "telegram-auth.bin";  // the drawer's own
    const test_drawer drawer;
    test_datacentre datacentre;
};

bool has(const std::string& text, const std::string& part)
{
    return text.find(part) != std::string::npos;
}

}  // namespace

TEST_F(single_commands, tell_of_the_account_and_its_chats)
{
    const std::string config = run("get-config-file", {"api", "auth", "2"});
    EXPECT_TRUE(config.starts_with("0|") && has(config, "mtproto help.getConfig: this_dc 2\n")) << config;
    const std::string self = run("get-self", {"1", "auth", "2"});
    EXPECT_TRUE(has(self, "mtproto users.getUsers(self): self yes bot no\n") && has(self, ": name Nora Falk\n"))
        << self;
    const std::string dialogs = run("get-dialogs", {"1", "auth", "2", "10"});
    // 0x3eb is 1003, the user id of Mira; the list of peers in the next test shows it with her
    // name.
    EXPECT_TRUE(has(dialogs, ": peer 3 type user id 0x00000000000003eb top ")) << dialogs;
    const std::string history = run("get-history-self-file", {"api", "auth", "2", "5"});
    EXPECT_TRUE(has(history, "mtproto messages.getHistory(self): messages ")) << history;
    // 101 chats are more than one request may ask for.
    EXPECT_TRUE(has(run("get-dialogs", {"1", "auth", "2", "101"}), "getDialogs: invalid-arguments\n"));
}

TEST_F(single_commands, write_to_a_chat_by_its_number)
{
    EXPECT_TRUE(run("send-self", {"1", "auth", "2", "A note"}).starts_with("0|"));
    // Has to come before send-peer-file, which looks up chat 2 and its access hash in the file
    // "peers" that this command writes.
    const std::string peers = run("list-peers-file", {"api", "auth", "2", "20", "peers"});
    EXPECT_TRUE(peers.starts_with("0|") && peers.ends_with("mtproto list-peers: peer_cache_saved peers\n")) << peers;
    // Saved Messages are among the chats, and have no number: "self" stands for them.
    EXPECT_FALSE(has(peers, "Nora")) << peers;
    EXPECT_TRUE(has(peers, ": peer 2 type user id 0x00000000000003eb title Mira ")) << peers;
    const std::string sent = run("send-peer-file", {"api", "auth", "2", "peers", "2", "Grüße"});
    EXPECT_TRUE(sent.starts_with("0|") && has(sent, "(peer): peer=user id=0x00000000000003eb access_hash=yes\n"))
        << sent;
    EXPECT_TRUE(datacentre.command("history mira nora 1").front().ends_with("Grüße"));
    EXPECT_TRUE(has(run("send-self", {"1", "auth", "2", ""}), "sendMessage(self): invalid-arguments\n"));
    // As long as a message can be.
    EXPECT_TRUE(run("send-self", {"1", "auth", "2", std::string(4096, 'x')}).starts_with("0|"));
}

TEST_F(single_commands, say_on_standard_error_that_the_login_has_ended)
{
    const struct {
        std::string method, command;
        std::vector<std::string> words;
    } cases[] = {
        {"users.getUsers", "get-self", {"1", login, "2"}},
        {"contacts.resolveUsername", "resolve-username-file", {"api", login, "2", "harbournews", "peers"}},
    };
    // Each case starts with a good login file again. Standard output keeps its short line for
    // scripts, while the sentence for people goes to standard error.
    for (const auto& [method, command, words] : cases) {
        write_file(login, read_file("auth"));
        datacentre.script(method, "error 401 AUTH_KEY_UNREGISTERED");
        const program_result result = run_command(command, words);
        EXPECT_EQ(2, result.status);
        EXPECT_TRUE(result.output.ends_with(": auth-key-unregistered\n")) << result.output;
        EXPECT_EQ("Telegram has ended this login (AUTH_KEY_UNREGISTERED): a new one is needed.\n", result.errors);
    }
}

TEST_F(single_commands, write_nothing_into_the_list_of_whoever_has_logged_in_meanwhile)
{
    write_file(login, read_file("auth"));
    // The answer is held back, so that the login can change while the program waits for it.
    datacentre.script("contacts.resolveUsername", "wait 1000; answer");
    auto result = std::async(std::launch::async, [this] {
        return run_command("resolve-username-file", {"api", login, "2", "harbournews", "peers"});
    });
    // Once a request has arrived, the program has surely read Nora's login. Changed sooner, the
    // file could already be Mira's at the first look, and nothing would be tested.
    while (datacentre.calls().empty())
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    write_file(login, datacentre.authorize(2, "mira").file_text);
    // The chat was looked up for Nora, so it must not enter a list that is now used with Mira's
    // login.
    EXPECT_EQ(2, result.get().status);
    EXPECT_FALSE(std::filesystem::exists("peers"));
}

// A script that is told of a failure sends the message again, as another one.
TEST_F(single_commands, tell_no_failure_of_a_message_that_may_have_arrived)
{
    // Counts what stands in Nora's chat with herself, at most 100 messages: from there on a new
    // one would not show.
    const auto count = [this] { return datacentre.command("history nora nora 100").size(); };
    // The steps are the answers to one send and its repeats, in order; messages is how many the
    // history gains. One lost answer or a timeout is made good by a repeat: status 0 and one
    // message, not two. After "foreign answer; close" the message is there, so a repeat that fails
    // gives 15 and not 2, even if the failure is an error from Telegram. After a bare "close", a
    // refused repeat gives 2, and the history has gained nothing.
    const struct {
        std::vector<std::string> steps;
        std::string status;
        int messages;
    } cases[] = {
        {{"foreign answer; close"}, "0|", 1},
        {{"close"}, "0|", 1},
        {{"error -503 Timeout"}, "0|", 1},
        {{"foreign answer; close", "close"}, "15|", 1},
        {{"foreign answer; close", "error 500 RANDOM_ID_DUPLICATE"}, "15|", 1},
        {{"foreign answer; close", "error 420 FLOOD_WAIT_5"}, "15|", 1},
        {{"close", "error 400 PEER_FLOOD"}, "2|", 0},
        {{"error 400 PEER_FLOOD"}, "2|", 0},
    };
    for (const auto& [steps, status, messages] : cases) {
        SCOPED_TRACE(steps.back());
        // All answers are lined up before the program starts, since it makes its repeats within a
        // single run.
        for (const std::string& each : steps)
            datacentre.script("messages.sendMessage", each);
        const std::size_t before = count();
        const std::string said = run("send-self", {"1", "auth", "2", "Backup done"});
        EXPECT_TRUE(said.starts_with(status)) << said;
        EXPECT_EQ(before + static_cast<std::size_t>(messages), count());
    }
    // Nothing answers at this address, so no message can have arrived and a plain failure is
    // right. run_command would put in the address of the test's data centre.
    const std::vector<std::string> to_nobody{"--mtproto-auth-send-self", "127.0.0.9", "1", "1", "auth", "2", "Ahoy"};
    EXPECT_EQ(2, run_program(SORVANE_REHEARSAL, to_nobody).status);
}
