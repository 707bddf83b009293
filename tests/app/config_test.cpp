#include "tg_config.hpp"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

#include "test_drawer.hpp"
#include "tg_config_files.hpp"

namespace fs = std::filesystem;

namespace {

// A command line and what the program made of it.
class parsed {
public:
    explicit parsed(std::vector<std::string> words) : words_(std::move(words))
    {
        words_.insert(words_.begin(), "Sorvane");
        for (std::string& word : words_)
            pointers_.push_back(word.data());
        understood = tg_config_parse(config, static_cast<int>(pointers_.size()), pointers_.data());
    }

    tg_config config;
    bool understood = false;

private:
    std::vector<std::string> words_;
    std::vector<char*> pointers_;
};

std::string text(const char* word)
{
    return word != nullptr ? word : "(none)";
}

}  // namespace

TEST(usage, reads_to_the_letter_as_written_down)
{
    captured_stream out;
    tg_config_print_usage(out, "Sorvane");
    EXPECT_EQ(read_file(SORVANE_TEST_FILES "/app/usage.txt"), out.take());
}

TEST(command_line, without_words_keeps_the_defaults)
{
    tg_config config;
    EXPECT_TRUE(tg_config_parse(config, 0, nullptr));
    EXPECT_TRUE(parsed({}).understood);
    EXPECT_EQ("PROGDIR:", text(config.data_dir));
    EXPECT_EQ(tg_log_level::info, config.log_level);
}

TEST(command_line, takes_required_arguments_whatever_they_look_like)
{
    const parsed line({"--mtproto-auth-send-code", "host", "-443", "2", "--help", "-v", "+49", "auth", "hash", "-q"});
    ASSERT_TRUE(line.understood);
    const tg_mode_arguments& arguments = line.config.arguments(tg_mode::mtproto_auth_send_code);
    EXPECT_EQ("host", text(arguments.host));
    EXPECT_EQ("-443", text(arguments.port));
    EXPECT_EQ("2", text(arguments.dc_id));
    EXPECT_EQ("--help", text(arguments.api_id));
    EXPECT_EQ("-v", text(arguments.api_hash));
    EXPECT_EQ("+49", text(arguments.phone));
    EXPECT_EQ("auth", text(arguments.auth_file));
    EXPECT_EQ("hash", text(arguments.code_hash_file));
    EXPECT_FALSE(line.config.help);
    EXPECT_EQ(tg_log_level::warn, line.config.log_level);
}

TEST(command_line, ends_an_option_at_the_first_optional_word_that_is_another_option)
{
    const parsed client({"--telegram-client", "token", "5", "--verbose"});
    ASSERT_TRUE(client.understood);
    EXPECT_EQ("5", text(client.config.arguments(tg_mode::telegram_client).poll_seconds));
    EXPECT_EQ("(none)", text(client.config.arguments(tg_mode::telegram_client).max_iterations));
    EXPECT_EQ(tg_log_level::debug, client.config.log_level);

    const parsed files({"--mtproto-auth-check-local-files", "api", "auth", "-x", "hash"});
    EXPECT_FALSE(files.understood);
    EXPECT_EQ("(none)", text(files.config.arguments(tg_mode::mtproto_auth_check_local_files).code_hash_file));
}

TEST(command_line, is_refused_when_a_word_is_unknown_or_missing)
{
    const std::vector<std::vector<std::string>> lines{
        {"--data-dir"},
        {"--HELP"},
        {"--hel"},
        {"-vq"},
        {"--data-dir=x"},
        {""},
        {"chat"},
        {"-h, --help"},
        {"--mtproto-auth-send-code", "1", "2", "3", "4", "5", "6", "7"},
        {"--help", "--nonsense"},
    };
    for (const std::vector<std::string>& line : lines)
        EXPECT_FALSE(parsed(line).understood) << line[0];
}

TEST(command_line, lets_modes_of_one_account_share_their_arguments_and_others_not)
{
    const test_drawer drawer;
    const parsed account({"--mtproto-auth-forget", "mine", "hash", "--mtproto-start"});
    const tg_mode_arguments& forget = account.config.arguments(tg_mode::mtproto_auth_forget);
    EXPECT_EQ("telegram-auth.bin", text(forget.auth_file));
    EXPECT_EQ("phone-code-hash.txt", text(forget.code_hash_file));
    EXPECT_EQ("data/telegram-api.txt", text(forget.api_file));
    EXPECT_EQ("data/telegram-peers.txt", text(account.config.chat_peer_cache));

    const parsed peers({"--mtproto-auth-list-peers-file", "h", "p", "api", "auth", "2", "9", "list",
                        "--mtproto-chat-file", "h2", "p", "api", "auth", "2", "chat"});
    EXPECT_EQ("list", text(peers.config.arguments(tg_mode::mtproto_auth_list_peers_file).peer_cache_file));
    EXPECT_EQ("h2", text(peers.config.arguments(tg_mode::mtproto_auth_list_peers_file).host));
    EXPECT_EQ("chat", text(peers.config.chat_peer_cache));

    const parsed bots({"--telegram-send", "token", "1", "hello", "--telegram-getme", "other"});
    EXPECT_TRUE(bots.config.has(tg_mode::telegram_send_message));
    EXPECT_TRUE(bots.config.has(tg_mode::telegram_getme));
    EXPECT_EQ("token", text(bots.config.arguments(tg_mode::telegram_send_message).file));
    EXPECT_EQ("other", text(bots.config.arguments(tg_mode::telegram_getme).file));

    const parsed probes({"--mtproto-req-pq-probe", "a", "1", "--mtproto-req-dh-probe", "b", "2", "3"});
    EXPECT_EQ("b", text(probes.config.arguments(tg_mode::mtproto_req_pq_probe).host));
}

TEST(command_line, prepares_the_data_drawer_on_the_way_also_when_it_is_refused_later)
{
    const test_drawer drawer;
    write_file("telegram-api.txt", "api");
    write_file("phone-code-hash.txt", "old");
    fs::create_directory("data");
    write_file("data/phone-code-hash.txt", "new");
    EXPECT_FALSE(parsed({"--mtproto-start", "--nonsense"}).understood);
    EXPECT_EQ("api", read_file("data/telegram-api.txt"));
    EXPECT_EQ("new", read_file("data/phone-code-hash.txt"));
    EXPECT_FALSE(fs::exists("telegram-api.txt"));
    EXPECT_FALSE(fs::exists("phone-code-hash.txt"));
}

TEST(command_line, moves_an_api_file_only_where_nothing_gets_lost)
{
    const test_drawer drawer;
    const auto start = [](const char* api_file) {
        return text(parsed({"--mtproto-start-file", api_file, "b", "c", "peers"}).config.account().api_file);
    };
    fs::create_directory("data");
    write_file("data/telegram-api.txt", "old");
    write_file("telegram-api.txt", "new");
    EXPECT_EQ("telegram-api.txt", start("telegram-api.txt"));
    EXPECT_EQ("new", read_file("telegram-api.txt"));
    EXPECT_EQ("old", read_file("data/telegram-api.txt"));

    write_file("telegram-api.txt", "old");
    EXPECT_EQ("data/telegram-api.txt", start("telegram-api.txt"));
    EXPECT_FALSE(fs::exists("telegram-api.txt"));

    fs::create_symlink("data/telegram-api.txt", "telegram-api.txt");
    EXPECT_EQ("telegram-api.txt", start("telegram-api.txt"));
    fs::rename("data/telegram-api.txt", "telegram-api.txt");
    fs::create_symlink("../telegram-api.txt", "data/telegram-api.txt");
    start("telegram-api.txt");
    EXPECT_EQ("old", read_file("data/telegram-api.txt"));

    fs::remove("data/telegram-api.txt");
    const std::string path = drawer.path() / "telegram-api.txt";
    EXPECT_EQ(drawer.path() / "data/telegram-api.txt", start(path.c_str()));

    // A file of another name was never moved.
    fs::create_symlink("data", "my-data");
    EXPECT_EQ("my-telegram-api.txt", start("my-telegram-api.txt"));
}

TEST(command_line, looks_for_a_bare_peer_cache_in_data)
{
    struct window_case {
        std::vector<std::string> words;
        std::string peers;
    };
    const std::string longest(89, 'x');
    const std::vector<window_case> cases{
        {{"--gui-live", "-v"}, "data/telegram-peers.txt"},
        {{"--gui-live", "mine", "--gui-live"}, "data/telegram-peers.txt"},
        {{"--gui-chats", "mine"}, "data/mine"},
        {{"--gui-chats-live", longest}, "data/" + longest},
        {{"--gui-chats", longest + "x"}, longest + "x"},
        {{"--gui-live-debug", "T:mine"}, "T:mine"},
        {{"--gui-live", "a/mine"}, "a/mine"},
        {{"--gui-live", ""}, ""},
        {{"--gui-session-tick-self"}, "data/telegram-peers.txt"},
    };
    const test_drawer drawer;
    for (const window_case& one : cases)
        EXPECT_EQ(one.peers, text(parsed(one.words).config.window_peer_cache)) << one.words[0] << one.words.size();
    EXPECT_EQ(fs::perms::owner_all, fs::status("data").permissions());

    write_file("peers", "moves");
    EXPECT_EQ("data/peers", text(parsed({"--mtproto-start-file", "a", "b", "c", "peers"}).config.chat_peer_cache));
    EXPECT_EQ("moves", read_file("data/peers"));
    write_file("peers", "goes");
    EXPECT_TRUE(parsed({"--gui-chats", "peers"}).understood);
    EXPECT_EQ("moves", read_file("data/peers"));
    EXPECT_FALSE(fs::exists("peers"));
}

TEST(command_line, still_finds_the_api_file_that_it_moves_into_data)
{
    const test_drawer drawer;
    const auto api_file = [](const char* peers) {
        return text(parsed({"--mtproto-start-file", "telegram-api.txt", "b", "c", peers}).config.account().api_file);
    };
    write_file("telegram-api.txt", "mine");
    EXPECT_EQ("telegram-api.txt", api_file("T:peers"));
    EXPECT_EQ("data/telegram-api.txt", api_file("peers"));
    EXPECT_EQ("mine", read_file("data/telegram-api.txt"));
}

TEST(superseded_files, vanish_from_the_programs_drawer)
{
    const test_drawer drawer;
    write_file("telegram-test", "");
    write_file("RunMTProtoStart.info", "");
    write_file("Sorvane", "");
    tg_config_remove_superseded();
    EXPECT_FALSE(fs::exists("telegram-test"));
    EXPECT_FALSE(fs::exists("RunMTProtoStart.info"));
    EXPECT_TRUE(fs::exists("Sorvane"));
}
