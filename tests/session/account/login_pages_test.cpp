/*
 * Logs in against the test service, by code and password, by a scanned link or by password
 * recovery, and checks each step's answer. A login has to be begun first, which creates
 * session->login; the steps then lead to signed_in, and activate() makes the new login the
 * session's own. Until then the new login stays apart from telegram-auth.bin, so a failure at any
 * point checked here leaves a usable file. The tests share the fixture's session, state and world,
 * and script lost answers or errors into single calls.
 */
#include "tg_login_pages.hpp"

#include "session_fixture.hpp"

namespace fs = std::filesystem;

namespace {

using next = tg_login_next;

class login_pages : public session_fixture {
protected:
    // A file left by an earlier test would count as an old login, so each test begins without one.
    login_pages() { fs::remove("telegram-auth.bin"); }

    std::string phone() const { return std::string(tg_gui_session_login_phone(*session)); }
    std::string activate()
    {
        tg_display_text<96> reason;
        const tg_login_activated end = tg_gui_session_login_activate(*session, reason);
        // A reason is given exactly when the activation isn't done; both "not opened" and "not
        // saved" have to explain themselves.
        EXPECT_EQ(end == tg_login_activated::done, reason.empty());
        return end == tg_login_activated::done         ? "done"
               : end == tg_login_activated::not_opened ? "not opened"
                                                       : "not saved";
    }
};

}  // namespace

TEST_F(login_pages, let_in_with_a_code_and_a_password)
{
    // Without a login begun there is nothing to send a code for, so even a good number fails.
    EXPECT_EQ(next::failure, tg_gui_session_login_send_code(*session, "+999 662-0002"));
    ASSERT_TRUE(tg_gui_session_login_begin(*session));
    EXPECT_EQ(next::failure, tg_gui_session_login_resend_code(*session));
    // Without a digit in it, the text is turned down on the spot; the empty list of calls below
    // shows that nothing was sent.
    EXPECT_EQ(next::failure, tg_gui_session_login_send_code(*session, "Otto"));
    EXPECT_EQ("Type your phone number", session->login->error.view());
    EXPECT_TRUE(world.calls().empty());

    // Otto lives at data centre 2, and this begins at 4.
    EXPECT_EQ(next::code, tg_gui_session_login_send_code(*session, "+999 662-0002"));
    // Blank and hyphen are gone from the number that is kept: "+999 662-0002" becomes
    // "+9996620002".
    EXPECT_EQ("+9996620002", phone());
    EXPECT_EQ(next::wrong_code, tg_gui_session_login_sign_in(*session, "12345"));
    EXPECT_FALSE(session->login->error.empty());
    world.command("expire_codes");
    EXPECT_EQ(next::old_code, tg_gui_session_login_sign_in(*session, "22222"));
    // An expired code can't be used again, so the number is sent once more, this time without the
    // plus, which is accepted as well.
    EXPECT_EQ(next::code, tg_gui_session_login_send_code(*session, "9996620002"));
    EXPECT_EQ(next::password, tg_gui_session_login_sign_in(*session, "22222"));
    EXPECT_EQ(next::wrong_password, tg_gui_session_login_check_password(*session, "open barley"));
    EXPECT_EQ("Wrong password - try again", session->login->error.view());
    // An empty password gets the same answer as a wrong one and doesn't end the login; the right
    // one still works afterwards.
    EXPECT_EQ(next::wrong_password, tg_gui_session_login_check_password(*session, ""));
    EXPECT_EQ("Wrong password - try again", session->login->error.view());
    EXPECT_EQ(next::signed_in, tg_gui_session_login_check_password(*session, "open sesame"));

    // Signing in alone doesn't write the file. It appears through activate(), which also removes
    // data/telegram-login.bin and session->login.
    EXPECT_FALSE(fs::exists("telegram-auth.bin"));
    state->mode = tg_gui_mode::password;
    EXPECT_EQ("done", activate());
    EXPECT_FALSE(fs::exists("data/telegram-login.bin"));
    EXPECT_FALSE(session->login);
    EXPECT_EQ(otto.id, session->own_id);
    EXPECT_EQ(tg_gui_mode::chat, state->mode);
    EXPECT_TRUE(session->open.chat);
    EXPECT_GT(state->messages.count, 0);
    EXPECT_TRUE(status().starts_with("Live")) << status();
}

TEST_F(login_pages, let_in_with_a_code_that_a_phone_scans)
{
    // Mira's account lives elsewhere, too.
    ASSERT_TRUE(tg_gui_session_login_begin(*session));
    EXPECT_EQ(next::link, tg_gui_session_login_qr_step(*session));
    EXPECT_TRUE(session->login->qr_link.view().starts_with("tg://login?token="));
    // As long as nobody has scanned the link, each step gives a link again, so the step can be
    // repeated at leisure.
    EXPECT_EQ(next::link, tg_gui_session_login_qr_step(*session));
    // Telegram has forgotten the key.
    world.script("auth.exportLoginToken", "error 401 AUTH_KEY_UNREGISTERED");
    EXPECT_EQ(next::failure, tg_gui_session_login_qr_step(*session));
    // Empties the record, so that the first call seen below belongs to the next step. That one
    // begins with req_pq, the start of a new key exchange, because the old key is of no use.
    world.calls();
    EXPECT_EQ(next::link, tg_gui_session_login_qr_step(*session));
    EXPECT_TRUE(world.calls().front().starts_with("req_pq"));
    // The connection breaks just there, and another code has to do.
    world.command("scan mira");
    world.script("auth.importLoginToken", "close");
    // The scanned token is used up with the broken connection. The step fails, the next one gives
    // a fresh link, and that has to be scanned again.
    EXPECT_EQ(next::failure, tg_gui_session_login_qr_step(*session));
    EXPECT_EQ(next::link, tg_gui_session_login_qr_step(*session));
    world.command("scan mira");
    EXPECT_EQ(next::signed_in, tg_gui_session_login_qr_step(*session));
    EXPECT_EQ("done", activate());
    EXPECT_EQ(mira.id, session->own_id);
}

TEST_F(login_pages, help_those_who_forgot_their_password)
{
    ASSERT_TRUE(tg_gui_session_login_begin(*session));
    ASSERT_EQ(next::code, tg_gui_session_login_send_code(*session, "9996620002"));
    ASSERT_EQ(next::password, tg_gui_session_login_sign_in(*session, "22222"));
    tg_display_text<128> address;
    world.script("auth.requestPasswordRecovery", "error 400 PASSWORD_RECOVERY_NA");
    // The scripted error answers a single call, so the same request succeeds right after it and
    // fills in the masked address.
    EXPECT_EQ(next::no_recovery_mail, tg_gui_session_login_recovery_request(*session, address));
    EXPECT_EQ(next::code, tg_gui_session_login_recovery_request(*session, address));
    EXPECT_EQ("o***@example.org", address.view());
    // A wrong recovery code leaves the login as it is, and the right one signs in without the
    // password.
    EXPECT_EQ(next::wrong_code, tg_gui_session_login_recover(*session, "1"));
    EXPECT_EQ(next::signed_in, tg_gui_session_login_recover(*session, "123456"));
    EXPECT_EQ("done", activate());
}

// Neither the old login nor the new one is ever lost.
TEST_F(login_pages, keep_both_logins_until_one_is_in_the_others_place)
{
    write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
    const std::string old_login = read_file("telegram-auth.bin");
    ASSERT_TRUE(tg_gui_session_login_begin(*session));
    // Nobody has signed in yet, so there is nothing to put in place, and the old file has to stay
    // as it was.
    EXPECT_EQ("not saved", activate());
    ASSERT_EQ(next::code, tg_gui_session_login_send_code(*session, "9996640004"));
    ASSERT_EQ(next::signed_in, tg_gui_session_login_sign_in(*session, "44444"));
    EXPECT_EQ(old_login, read_file("telegram-auth.bin"));

    // Its place can't be written for a while.
    fs::rename("telegram-auth.bin", "kept");
    // A directory that isn't empty stands where the file belongs, so the new login can't be moved
    // there. It has to remain in data/telegram-login.bin for a later try.
    fs::create_directories("telegram-auth.bin/full");
    EXPECT_EQ("not saved", activate());
    EXPECT_TRUE(fs::exists("data/telegram-login.bin"));
    fs::remove_all("telegram-auth.bin");
    fs::rename("kept", "telegram-auth.bin");

    // A session that doesn't open is a login all the same.
    setenv("SORVANE_DC_PORT", "1", 1);
    // Nothing answers at this port, so the session can't open, but the file is in place by now.
    // That is why a plain open() with the right port finds Jonas without a second login.
    EXPECT_EQ("not opened", activate());
    setenv("SORVANE_DC_PORT", world.port().c_str(), 1);
    open();
    tick();
    EXPECT_EQ(jonas.id, session->own_id);
}

// He would see Saved Messages alone.
TEST_F(login_pages, show_a_new_user_his_chats_also_where_an_answer_was_lost)
{
    for (const char* const method : {"users.getUsers", "updates.getState", "messages.getDialogs"}) {
        // Without the stored peers, the chats can't come from an earlier round and have to be
        // fetched during this activation.
        fs::remove_all("data/telegram-peers.txt");
        start();
        ASSERT_TRUE(tg_gui_session_login_begin(*session));
        ASSERT_NE(next::failure, tg_gui_session_login_send_code(*session, "9996640004"));
        (void)tg_gui_session_login_sign_in(*session, "44444");
        // Scripted after the sign-in, so that the lost answer falls into the activation and not
        // into the login steps.
        world.script(method, "close");
        EXPECT_EQ("done", activate());
        EXPECT_NE(nullptr, row_of(harbour)) << method << ": " << chats();
    }
}

TEST_F(login_pages, show_nobody_the_chats_of_another_person)
{
    write_file("telegram-auth.bin", world.authorize(2, "nora").file_text);
    open();
    ASSERT_NE(nullptr, row_of(garden));
    // The session is closed, but Nora's file and whatever was stored for her are still there when
    // Jonas logs in. Her group must not turn up among his chats.
    tg_gui_session_close(*session);
    ASSERT_TRUE(tg_gui_session_login_begin(*session));
    ASSERT_EQ(next::code, tg_gui_session_login_send_code(*session, "9996640004"));
    ASSERT_EQ(next::signed_in, tg_gui_session_login_sign_in(*session, "44444"));
    EXPECT_EQ("done", activate());
    EXPECT_EQ(jonas.id, session->own_id);
    EXPECT_EQ(nullptr, row_of(garden)) << chats();
    EXPECT_NE(nullptr, row_of(harbour)) << chats();
}

TEST_F(login_pages, wait_for_another_program_that_logs_in)
{
    // Holds the turn for as long as it lives, here to the end of the test. The login can't begin
    // meanwhile, and its steps fail without a single call.
    const tg_login_turn other;
    EXPECT_FALSE(tg_gui_session_login_begin(*session));
    EXPECT_EQ(next::failure, tg_gui_session_login_qr_step(*session));
    EXPECT_TRUE(world.calls().empty());
}
