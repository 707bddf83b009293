#include "tg_app_chat.hpp"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "test_drawer.hpp"
#include "tg_app_login.hpp"
#include "tg_format.hpp"
#include "tg_login_turn.hpp"
#include "tg_mtproto_service.hpp"
#include "tg_mtproto_session.hpp"
#include "tg_net.hpp"

namespace {

constexpr int chat_status = 7;

void save_login(const char* file, std::uint32_t dc_id)
{
    tg_mtproto_session session;
    session.dc_id = dc_id;
    EXPECT_EQ(tg_mtproto_session_status::ok, tg_mtproto_session_save_authorization(file, session, {}));
}

// How the login goes in a test.
struct {
    int status = 0;
    std::uint32_t dc_id = 4;  // where it ends
    void (*meanwhile)() = [] {};
} login;

int log_in(std::string_view host, std::string_view port, std::string_view dc_id, const char* api_file,
           const char* auth_file, const char* code_hash_file, std::FILE* out)
{
    tg_print(out, "login %s:%s %s %s %s %s\n", host, port, dc_id, api_file, auth_file, code_hash_file);
    login.meanwhile();
    save_login(auth_file, login.dc_id);
    return login.status;
}

int chat(std::string_view host, std::string_view port, const char* api_file, const char* auth_file,
         std::string_view dc_id, const char* peer_cache_file, std::FILE* out)
{
    tg_print(out, "chat %s:%s %s %s %s %s\n", host, port, api_file, auth_file, dc_id, peer_cache_file);
    return chat_status;
}

class chat_start : public testing::Test {
protected:
    chat_start()
    {
        login = {};
        config.account().api_file = "api";
        config.account().auth_file = "auth";
        config.account().code_hash_file = "hash";
        config.chat_peer_cache = "peers";
    }

    // What the user sees and what the steps are told, with the exit status in front.
    std::string start(int (*mode)(const tg_config&, const tg_app_chat_steps&) = tg_app_mtproto_start)
    {
        testing::internal::CaptureStdout();
        const int status = mode(config, {log_in, chat});
        return std::to_string(status) + "|" + testing::internal::GetCapturedStdout();
    }

    tg_config config;
    const std::string port = tg_mtproto_dc_port();
    const std::string no_login = "No saved login found. Starting login wizard.\n";
    const std::string wizard = "login 127.0.0.4:" + port + " 4 api data/telegram-login.bin hash\n";

private:
    test_drawer drawer_;
};

}  // namespace

TEST_F(chat_start, logs_in_first_and_follows_the_account_to_its_data_centre)
{
    login.dc_id = 2;
    const std::string hints =
        "Login complete.\nNo cached chat list found.\nUse /add name inside Sorvane to search users or groups.\n";
    const std::string opening = "Opening chat.\nchat 127.0.0.2:" + port + " api auth 2 peers\n";
    EXPECT_EQ("7|" + no_login + wizard + hints + opening, start());
    EXPECT_EQ(30U, tg_net_connect_timeout_seconds());

    write_file("peers", "");
    EXPECT_EQ("7|" + hints + opening, start());
    for (const std::size_t size : {1U, 127U, 128U}) {
        write_file("peers", std::string(size, 'x'));
        EXPECT_EQ("7|" + opening, start()) << size;
    }

    write_file("auth", "scrambled");
    EXPECT_EQ("7|Saved login is not usable. Starting login wizard.\n" + wizard + opening, start());
}

TEST_F(chat_start, ends_without_a_chat_when_the_login_is_of_no_use)
{
    login.dc_id = 10002;
    EXPECT_EQ("2|" + no_login + wizard + "mtproto start: unsupported-dc 10002\n", start());
    // And that login stays.
    EXPECT_EQ("2|mtproto start: unsupported-dc 10002\n", start());

    write_file("auth", "scrambled");
    login.status = 46;
    EXPECT_EQ("46|Saved login is not usable. Starting login wizard.\n" + wizard, start());
    EXPECT_EQ("scrambled", read_file("auth"));

    config.account().auth_file = "none";
    config.account().host = "127.0.0.4";
    config.account().port = port.c_str();
    config.account().dc_id = "4";
    EXPECT_EQ("46|" + no_login + wizard, start(tg_app_mtproto_chat_file));

    login.status = 0;
    config.account().auth_file = "missing/auth";
    EXPECT_EQ("2|" + no_login +
                  "The login could not be saved. Check that the disk isn't full or write-protected, then try again.\n",
              start());
    config.account().auth_file = "new";
    login.meanwhile = [] { std::filesystem::create_directory("new.tg-new"); };
    EXPECT_EQ(
        "2|" + no_login + wizard + "Signed in, but new could not be written: rename data/telegram-login.bin to it.\n",
        start());
    EXPECT_TRUE(std::filesystem::exists(tg_login_key_file));
    config.account().auth_file = "";
    EXPECT_EQ("2|mtproto start: auth-file-unusable invalid-argument\n", start());
}

TEST_F(chat_start, lets_one_program_log_in_at_a_time)
{
    static const tg_config& other = config;
    login.meanwhile = [] { EXPECT_EQ(2, tg_app_mtproto_start(other, {log_in, chat})); };
    const std::string said = start();
    EXPECT_TRUE(said.starts_with("7|" + no_login + wizard + no_login + "Another Sorvane is logging in here.")) << said;
    EXPECT_FALSE(std::filesystem::exists("data/telegram-login.turn"));
}

TEST_F(chat_start, keeps_to_the_address_that_was_given_unless_the_account_lives_elsewhere)
{
    struct given_case {
        const char* dc_id;
        std::uint32_t home;
        std::string opened;
    };
    config.account().host = "127.0.0.9";
    config.account().port = "99";
    config.account().code_hash_file = nullptr;
    for (const auto& [dc_id, home, opened] : {
             given_case{"2", 2, "127.0.0.9:99 api auth 2"},
             given_case{"2", 3, "127.0.0.3:" + port + " api auth 3"},
             given_case{"test:2", 10002, "127.0.0.9:99 api auth test:2"},
             given_case{"2", 10002, "127.0.0.9:99 api auth 2"},
         }) {
        std::filesystem::remove("auth");
        config.account().dc_id = dc_id;
        login.dc_id = home;
        const std::string login_step =
            std::string("login 127.0.0.9:99 ") + dc_id + " api data/telegram-login.bin data/phone-code-hash.txt\n";
        EXPECT_EQ("7|" + no_login + login_step + "chat " + opened + " peers\n", start(tg_app_mtproto_chat_file));
    }

    // Whatever is in a file that is there.
    write_file("auth", "scrambled");
    EXPECT_EQ("7|chat 127.0.0.9:99 api auth 2 peers\n", start(tg_app_mtproto_chat_file));
}
