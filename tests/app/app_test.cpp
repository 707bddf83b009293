#include "tg_app.hpp"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "test_drawer.hpp"
#include "test_peer.hpp"
#include "tg_console_ui.hpp"
#include "tg_log.hpp"
#include "tg_net.hpp"
#include "tg_release.hpp"

namespace {

struct run_result {
    int status;
    std::string output;
    std::string errors;
};

run_result run(std::vector<std::string> words)
{
    words.insert(words.begin(), "Sorvane");
    std::vector<char*> pointers;
    for (std::string& word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    const int status = tg_app_run(static_cast<int>(words.size()), pointers.data());
    return {status, testing::internal::GetCapturedStdout(), testing::internal::GetCapturedStderr()};
}

const std::string banner =
    "tessivor " TG_VERSION " bootstrap\nplatform: AmigaOS 4.x\n[amigaos4:info] core initialized\ndata dir: PROGDIR:\n";
const std::string no_self_tests = "Self-tests are not compiled into this build.\n";

class app : public testing::Test {
    test_drawer drawer_;
};

}  // namespace

TEST_F(app, prints_the_usage_where_it_belongs)
{
    const run_result help = run({"--ui-color", "pink", "--connect-timeout", "x", "-h"});
    EXPECT_EQ(0, help.status);
    EXPECT_TRUE(help.output.starts_with("Usage: Sorvane [options]\n"));
    EXPECT_EQ("", help.errors);

    for (const char* const wrong : {"--nonsense", "--data-dir"}) {
        const run_result mistake = run({"--help", wrong});
        EXPECT_EQ(1, mistake.status);
        EXPECT_EQ("", mistake.output);
        EXPECT_EQ(
            help.output + "\nYou see this because \"" + wrong + "\" is no option or lacks some of its arguments.\n",
            mistake.errors);
    }
}

TEST_F(app, checks_the_connect_time_out)
{
    for (const char* const wrong : {"3601", "+5", " 5", "5 ", "", "4294967296"}) {
        const run_result result = run({"--connect-timeout", wrong});
        EXPECT_EQ(2, result.status) << wrong;
        EXPECT_EQ("connect timeout: invalid value\n", result.errors);
        EXPECT_EQ("", result.output);
    }
    EXPECT_EQ(0, run({"--connect-timeout", "3600"}).status);
    EXPECT_EQ(3600U, tg_net_connect_timeout_seconds());
    EXPECT_EQ(0, run({"--connect-timeout", "0"}).status);
    EXPECT_EQ(0U, tg_net_connect_timeout_seconds());
}

TEST_F(app, applies_the_console_words_up_to_the_first_wrong_one)
{
    const run_result tui = run({"--ui-charset", "utf8", "--ui-tui", "ON", "--ui-theme", "plain", "--ui-color", "on"});
    EXPECT_EQ(2, tui.status);
    EXPECT_EQ("ui-tui: use on or off\n", tui.errors);
    EXPECT_EQ(tg_console_color::on, tg_console_ui_color_mode());
    EXPECT_EQ(tg_console_theme::plain, tg_console_ui_theme());
    EXPECT_EQ(tg_console_charset::latin1, tg_console_ui_charset());

    EXPECT_EQ("ui-color: use on, off or auto\n", run({"--ui-theme", "x", "--ui-color", "ON"}).errors);
    EXPECT_EQ("ui-theme: use dark or plain\n", run({"--ui-theme", ""}).errors);
    EXPECT_EQ("ui-charset: use latin1 or utf8\n", run({"--ui-charset", "UTF-8"}).errors);
    EXPECT_EQ(0, run({"--ui-charset", "utf8", "--ui-tui", "off", "--ui-color", "auto"}).status);
    EXPECT_EQ(tg_console_charset::utf8, tg_console_ui_charset());
    EXPECT_EQ(tg_console_color::automatic, tg_console_ui_color_mode());
}

TEST_F(app, begins_with_a_banner_unless_it_will_chat_with_the_user)
{
    EXPECT_EQ(banner, run({}).output);
    EXPECT_EQ("tessivor " TG_VERSION " bootstrap\nplatform: AmigaOS 4.x\ndata dir: here\n",
              run({"-q", "--data-dir", "here"}).output);
    for (const std::vector<std::string>& chat : std::vector<std::vector<std::string>>{
             {"--telegram-human-chat"},
             {"--telegram-chat", "5"},
             {"--mtproto-start"},
             {"--mtproto-start-file", "api", "auth", "hash", "peers"},
             {"--mtproto-chat-file", "127.0.0.1", "1", "api", "auth", "2", "peers"}}) {
        const run_result result = run(chat);
        EXPECT_FALSE(result.output.empty()) << chat[0];
        EXPECT_EQ(std::string::npos, result.output.find("tessivor")) << chat[0];
    }
}

TEST_F(app, runs_the_first_mode_in_its_own_order)
{
    const run_result self_test = run({"--mtproto-start", "--console-ui-test", "--telegram-tls-status"});
    EXPECT_EQ(no_self_tests, self_test.output);
    EXPECT_EQ(2, self_test.status);

    const run_result window = run({"--telegram-tls-status", "--gui-live"});
    EXPECT_TRUE(window.output.starts_with(banner));
    EXPECT_EQ(std::string::npos, window.output.find("tls status")) << window.output;
    EXPECT_EQ(2, window.status);

    const run_result json = run({"--telegram-path-test", "t", "m", "--json-test", "{\"a\":1}", "a"});
    EXPECT_TRUE(json.output.starts_with(banner + "json field: a\n")) << json.output;
    EXPECT_EQ(0, json.status);
}

TEST_F(app, goes_on_after_a_connection_test_that_went_well)
{
    const test_port port;
    const run_result good = run({"--net-test", "127.0.0.1", port.number(), "--console-ui-test"});
    EXPECT_EQ(banner + "net test: 127.0.0.1:" + port.number() + " ok\n" + no_self_tests, good.output);

    const run_result bad = run({"--net-test", "127.0.0.1", "1", "--console-ui-test"});
    EXPECT_TRUE(bad.output.starts_with(banner + "net test: 127.0.0.1:1 failed: ")) << bad.output;
    EXPECT_FALSE(bad.output.ends_with(no_self_tests));
    EXPECT_EQ(2, bad.status);
}

TEST_F(app, finds_the_token_file_that_was_named_or_the_one_in_the_data_directory)
{
    // Without a token in its file the preflight ends before it asks the network.
    std::filesystem::create_directory("here");
    for (const char* const file : {"telegram-token.txt", "here/telegram-token.txt", "own.txt"})
        write_file(file, "\n");
    struct token_case {
        std::vector<std::string> words;
        std::string file;
    };
    for (const token_case& one : std::vector<token_case>{
             {{}, "PROGDIR:telegram-token.txt"},
             {{"--data-dir", ""}, "telegram-token.txt"},
             {{"--data-dir", "here"}, "here/telegram-token.txt"},
             {{"--data-dir", "here/", "--token-file", ""}, "here/telegram-token.txt"},
             {{"--data-dir", "here", "--token-file", "own.txt"}, "own.txt"},
         }) {
        std::vector<std::string> words = one.words;
        words.push_back("--telegram-preflight");
        const std::string line = "telegram preflight token file: ";
        EXPECT_TRUE(run(words).output.ends_with(line + one.file + "\n" + line + "failed: invalid-argument\n"))
            << one.file;
    }
    const run_result long_path = run({"--data-dir", std::string(237, 'x'), "--telegram-preflight"});
    EXPECT_TRUE(long_path.output.ends_with("\ntelegram token file: default path too long\n"));
    EXPECT_EQ(2, long_path.status);
    const run_result selected =
        run({"--data-dir", std::string(232, 'x'), "--token-file", "own.txt", "--telegram-client-console"});
    EXPECT_TRUE(
        selected.output.ends_with("\ntelegram token file: own.txt\n"
                                  "telegram selected chat file: default path too long\n"))
        << selected.output;
    EXPECT_EQ(2, selected.status);
}

// There is no TLS, so each ends at its first call, with the files that it was given.
TEST_F(app, gives_bots_their_files_and_says_what_is_missing)
{
    write_file("own.txt", "1:a");
    write_file("chats", "5|ana||\n7|bo||\n");
    std::filesystem::copy_file("chats", "telegram-chats.txt");
    const std::string unsupported = ": failed: https-error / tls-error / unsupported\n";
    struct bot_case {
        std::vector<std::string> words;
        std::string output;
    };
    for (const bot_case& one : std::vector<bot_case>{
             {{"--telegram-getme", "own.txt"}, "telegram getMe"},
             {{"--telegram-getme-default"}, "telegram token file: own.txt\ntelegram getMe"},
             {{"--telegram-echo-loop", "own.txt", "offset", "1", "2"},
              "telegram echo loop iteration: 1/2\ntelegram offset loaded: none\ntelegram echo once state getUpdates"},
             {{"--telegram-session-default", "offset", "log", "chats"},
              "telegram token file: own.txt\ntelegram manual session: receive only\ntelegram inbox log file: log\n"
              "telegram chat state file: chats\ninbox offset loaded: none\ntelegram read once state getUpdates"},
             {{"--telegram-send-chat", "own.txt", "chats", "2", "Hello"},
              "telegram send chat index: 2\ntelegram send chat id: 7\ntelegram sendMessage"},
             {{"--telegram-send-last-default", "Hello"},
              "telegram token file: own.txt\ntelegram chat state file: telegram-chats.txt\n"
              "telegram send chat index: 1\ntelegram send chat id: 5\ntelegram sendMessage"},
         }) {
        std::vector<std::string> words{"-q", "--data-dir", "", "--token-file", "own.txt"};
        words.insert(words.end(), one.words.begin(), one.words.end());
        const run_result result = run(words);
        EXPECT_TRUE(result.output.ends_with("data dir: \n" + one.output + unsupported)) << result.output;
        EXPECT_EQ("This needs a connection with TLS, which this system doesn't offer to programs.\n", result.errors);
        EXPECT_EQ(2, result.status);
    }
}
