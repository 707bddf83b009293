#include "tg_log_out.hpp"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "test_connection.hpp"
#include "tg_account_files.hpp"
#include "tg_login_turn.hpp"

namespace {

namespace fs = std::filesystem;

using log_out = connected_test;

std::string files()
{
    std::vector<std::string> found;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator("."))
        if (entry.is_regular_file())
            found.push_back(entry.path().string().substr(2));
    std::ranges::sort(found);
    std::string text;
    for (const std::string& path : found)
        text += path + "\n";
    return text;
}

}  // namespace

TEST_F(log_out, counts_when_the_service_has_ended_the_session_or_had_already)
{
    fs::create_directory("data");
    const struct {
        std::string_view steps;
        bool ends;
    } cases[] = {
        {"error 500 INTERNAL", false},     {"close", false},
        {"answer boolTrue()", false},      {"error 401 AUTH_KEY_UNREGISTERED", true},
        {"answer auth.loggedOut()", true}, {"error 303 USER_MIGRATE_5", true},
    };
    for (const auto& c : cases) {
        datacentre.script("auth.logOut", c.steps);
        EXPECT_EQ(c.ends, tg_mtproto_log_out_on_context(target, log)) << c.steps;
    }
    // Five bytes of anybody on the line end no login.
    for (int i = 0; i < 2; ++i)
        datacentre.script("auth.logOut", "transport -404; close");
    EXPECT_FALSE(tg_mtproto_log_out_on_context(target, log));
    EXPECT_FALSE(fs::exists("data/telegram-future-tokens.txt"));
    datacentre.script("auth.logOut", R"(answer auth.loggedOut(future_auth_token: x"00ff"))");
    EXPECT_TRUE(tg_mtproto_log_out_on_context(target, log));
    EXPECT_EQ("00ff\n", read_file("data/telegram-future-tokens.txt"));
}

TEST(account_files, go_with_the_account_and_leave_the_users_own)
{
    const test_drawer drawer;
    tg_mtproto_logout_remove_files(nullptr, nullptr);
    EXPECT_EQ("", files());

    for (const char* const path : {"data", "photos", "photos/tgph-drawer", "avatars"})
        fs::create_directory(path);
    for (const char* const path :
         {"my-auth.bin", "telegram-auth-closed.bin", "my-peers.txt", "phone-code-hash.txt", "data/phone-code-hash.txt",
          "data/telegram-auth-dc1.bin", "data/telegram-auth-dc5.bin", "data/telegram-login.bin",
          "data/telegram-archived.txt", "data/telegram-pins.txt", "data/telegram-hidden.txt",
          "data/telegram-hidden-msgs.txt", "data/telegram-chat-notify.txt", "data/telegram-thumbs.bin",
          "data/telegram-last.txt", "data/telegram-saved.txt", "data/telegram-folder.txt", "data/telegram-drafts.txt",
          "avatars/tgav0000000000000001.jpg", "photos/arriving-2.tg-new",
          // These stay.
          "avatars/cat.jpg", "data/telegram-api.txt", "data/telegram-charset.txt", "data/telegram-downloads.txt",
          "data/telegram-future-tokens.txt", "photos/holiday.jpg", "photos/tgph-drawer/picture.jpg",
          "telegram-auth.bin"})
        write_file(path, "x");
    for (int i = 0; i < 50; ++i)
        write_file("photos/tgph" + std::to_string(i) + ".jpg", "x");

    static int forgotten = 0;
    tg_session_forget_account = [] { ++forgotten; };
    tg_mtproto_logout_remove_files("my-auth.bin", "my-peers.txt");
    EXPECT_EQ(
        "avatars/cat.jpg\ndata/telegram-api.txt\ndata/telegram-charset.txt\ndata/telegram-downloads.txt\n"
        "data/telegram-future-tokens.txt\nphotos/holiday.jpg\nphotos/tgph-drawer/picture.jpg\ntelegram-auth.bin\n",
        files());
    EXPECT_EQ(1, forgotten);
}

TEST(account_files, belong_to_somebody)
{
    const test_drawer drawer;
    fs::create_directory("data");
    tg_user_record nora;
    nora.id = 1001;
    nora.first_name = "Nora";
    nora.last_name = "Falk";
    nora.username = "norafalk";
    const std::string chat =
        "peer 1 type user id 0x1 access_hash 0x2 top 0 unread 0 self no bot no username - title Mum\n";
    const struct {
        const char* owner;
        bool is_her;
    } cases[] = {
        {"self id 0x3e9 username other title Other\n", true},
        {"self id 0x3ea username norafalk title Nora Falk\n", false},
        // From older versions.
        {"self username norafalk title Nora\n", true},
        {"self username - title Nora Falk\n", true},
        {"self username ottobrandt title Otto\n", false},
        {"self username - title -\n", false},
        {"", true},
    };
    for (const auto& [owner, is_her] : cases) {
        write_file("peers", owner + chat);
        for (const char* const path :
             {"telegram-auth.bin", "telegram-auth-closed.bin", "data/telegram-auth-dc3.bin", "data/telegram-pins.txt"})
            write_file(path, "x");
        write_file("data/telegram-login.bin", "new");
        EXPECT_EQ(!is_her, tg_take_over_account_files(nora, "telegram-auth.bin", "peers", tg_login_age::made_new))
            << owner;
        EXPECT_EQ(is_her ? "data/telegram-auth-dc3.bin\ndata/telegram-login.bin\ndata/telegram-pins.txt\npeers\n"
                           "telegram-auth-closed.bin\ntelegram-auth.bin\n"
                         : "data/telegram-login.bin\ntelegram-auth.bin\n",
                  files())
            << owner;
        if (is_her) {
            const std::string known = read_file("peers");
            EXPECT_NE(known.npos, known.find("self id 0x00000000000003e9 username norafalk title Nora Falk\npeer 1 "))
                << known;
            EXPECT_TRUE(known.ends_with(chat.substr(chat.find("username")))) << known;
        }
    }
}

TEST(account_files, stay_with_whoever_is_logging_in_meanwhile)
{
    const test_drawer drawer;
    const tg_login_turn his;
    write_file("telegram-auth.bin", "x");
    write_file("data/telegram-login.bin", "new");
    EXPECT_EQ(1, tg_remove_account_keys("telegram-auth.bin"));
    EXPECT_EQ("new", read_file("data/telegram-login.bin"));
}

TEST(account_files, go_the_next_time_when_the_program_is_killed)
{
    const test_drawer drawer;
    fs::create_directory("data");
    fs::create_directory("photos");
    for (int delay = 0; delay < 2000; delay += 50) {
        for (const char* const path : {"telegram-auth.bin", "data/telegram-auth-dc3.bin", "data/telegram-peers.txt",
                                       "data/telegram-saved.txt", "photos/tgph1.jpg", "photos/holiday.jpg"})
            write_file(path, "x");
        const pid_t child = fork();
        if (child == 0) {
            tg_mtproto_logout_remove_files(nullptr, nullptr);
            _exit(0);
        }
        usleep(static_cast<useconds_t>(delay));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        EXPECT_EQ("x", read_file("photos/holiday.jpg"));
        tg_mtproto_logout_remove_files(nullptr, nullptr);
        ASSERT_EQ("photos/holiday.jpg\n", files()) << delay;
    }
}
