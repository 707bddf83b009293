/*
 * Checks how the key of a fresh login takes the place of the authorization file: on the same disk,
 * on another disk, and when there is no key to put there. tg_app_login_key_to_auth is told where
 * the authorization belongs and finds the key in tg_login_key_file by itself. The login wizard is
 * tried only while the turn to log in is taken.
 */
#include "tg_app_login.hpp"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "test_drawer.hpp"
#include "tg_guard.hpp"
#include "tg_login_turn.hpp"

namespace fs = std::filesystem;

namespace {

constexpr fs::perms owner_only = fs::perms::owner_read | fs::perms::owner_write;

class login : public testing::Test {
protected:
    // drawer_ exists before this body runs, so "data", where the key file lies, is made inside the
    // drawer.
    login() { fs::create_directory("data"); }

private:
    test_drawer drawer_;
};

}  // namespace

TEST_F(login, puts_its_key_in_the_place_of_the_old_authorization)
{
    write_file("telegram-auth.bin", "old");
    write_file(tg_login_key_file, "new");
    EXPECT_TRUE(tg_app_login_key_to_auth("telegram-auth.bin", "data/telegram-peers.txt"));
    EXPECT_EQ("new", read_file("telegram-auth.bin"));
    EXPECT_FALSE(fs::exists(tg_login_key_file));
}

TEST_F(login, waits_for_no_other_program)
{
    const tg_login_turn others;
    captured_stream out;
    EXPECT_EQ(2, tg_app_login_wizard_file("", "", "", "api", "auth", "hash", out));
    EXPECT_TRUE(out.take().starts_with("Another Sorvane is logging in here."));
}

TEST_F(login, copies_its_key_to_another_disk)
{
    std::string other_disk = "/dev/shm/sorvane-test-XXXXXX";
    if (mkdtemp(other_disk.data()) == nullptr)
        GTEST_SKIP() << "no /dev/shm here";
    const tg_at_scope_end clean_up([&] { fs::remove_all(other_disk); });
    write_file(tg_login_key_file, "new");
    // A hard link cannot reach across file systems, so failing to make one shows that the other
    // disk is one of its own. If the link can be made, the copying would not be tested.
    std::error_code on_another_disk;
    fs::create_hard_link(tg_login_key_file, other_disk + "/link", on_another_disk);
    if (!on_another_disk)
        GTEST_SKIP() << "/dev/shm is no disk of its own here";

    const std::string auth_file = other_disk + "/auth.bin";
    write_file(auth_file, "old");
    EXPECT_TRUE(tg_app_login_key_to_auth(auth_file.c_str(), "data/telegram-peers.txt"));
    EXPECT_EQ("new", read_file(auth_file));
    EXPECT_EQ(owner_only, fs::status(auth_file).permissions());
    EXPECT_FALSE(fs::exists(tg_login_key_file));
}

TEST_F(login, leaves_the_old_authorization_when_its_key_cannot_be_put_there)
{
    write_file("telegram-auth.bin", "old");
    testing::internal::CaptureStdout();
    // No key file was written here, so there is nothing to put in place, and the old authorization
    // has to survive.
    EXPECT_FALSE(tg_app_login_key_to_auth("telegram-auth.bin", "data/telegram-peers.txt"));
    EXPECT_EQ("Signed in, but telegram-auth.bin could not be written: rename data/telegram-login.bin to it.\n",
              testing::internal::GetCapturedStdout());
    EXPECT_EQ("old", read_file("telegram-auth.bin"));
}
