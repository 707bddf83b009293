// Somebody's first start, and what he sees until the chats are there.
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>
#include <thread>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_program.hpp"
#include "tg_login_turn.hpp"

namespace {

// Plays the first login from outside: a script of user steps is written to a file, the program is
// run on it, and its `see` steps, its exit status and the files it leaves behind decide. Steps
// that begin with `tell` change what the datacentre does next, so a refusal or a lost answer can
// be placed between two keys. The fixture is built anew for each test, while several runs within
// one test share its files and its datacentre. That is why telegram-auth.bin matters: a run that
// finds a valid one skips these pages.
class login_pages : public testing::Test {
protected:
    login_pages() { write_file("data/telegram-api.txt", "12345\n0123456789abcdef0123456789abcdef\n"); }

    // Gives what the script has printed.
    std::string play(const std::string& script)
    {
        write_file("script", script);
        setenv("SORVANE_SCRIPT", "script", 1);
        const program_result run = run_program(SORVANE_REHEARSAL, {"--gui-live"});
        // EXPECT, since ASSERT cannot be used in a function that returns a value. The output is
        // therefore returned after a failed run too.
        EXPECT_EQ(0, run.status) << run.errors << run.output;
        return run.output;
    }

    // Members are built in this order and destroyed in reverse, so the drawer outlives the
    // datacentre. The constructor's body, which writes the first file, runs when both exist.
    const test_drawer drawer;
    test_datacentre datacentre;
};

}  // namespace

TEST_F(login_pages, lead_to_the_chats_with_number_code_and_password)
{
    // Backspace turns +999 662-00023 into 9996620002, the number whose login needs a password. In
    // the code field the key removes the 2 and its first repeat the 1; the second repeat finds
    // nothing left and must not leave the page. The 11 letters of `open barley` show as 11 stars.
    play(R"(
        wait
        type p
        see Enter your phone number (+...)
        key return
        see Enter your phone (+ country code)
        type +999 662-00023
        key backspace
        key return
        see (5 digits)
        type 12
        key backspace
        repeat backspace
        repeat backspace
        see (5 digits)
        type 12345
        key return
        see Wrong code - try again
        type 22222
        key return
        see 2FA password (Enter if you have none)
        type open barley
        see ***********
        key return
        see Wrong password - try again
        type open sesame
        key return
        see Live - F1-F10 chats, Ctrl+Q quits
        close
    )");
    EXPECT_TRUE(std::filesystem::exists("telegram-auth.bin"));
}

TEST_F(login_pages, lead_to_the_chats_with_a_phone_that_scans_the_code)
{
    // The window has no ticks of its own while the user looks for the phone.
    play(R"(
        see Getting a code from Telegram...
        deactivate
        wait 40
        see Scan it with Telegram on your phone
        tell scan mira
        wait 80
        see Live - F1-F10 chats, Ctrl+Q quits
        close
    )");
    EXPECT_TRUE(std::filesystem::exists("telegram-auth.bin"));
}

TEST_F(login_pages, help_those_who_forgot_their_password)
{
    // TAB goes back and forth between the password and the mailed code, so the third one is needed
    // to reach the code field again.
    play(R"(
        wait
        type p9996620002
        key return
        type 22222
        key return
        key tab
        see Code sent to o***@example.org: type it
        key tab
        see Forgot it? TAB mails a code to the recovery email
        key tab
        type 1
        key return
        see Wrong or expired code, try again
        type 123456
        key return
        answer OK
        see Live - F1-F10 chats, Ctrl+Q quits
        close
    )");
}

TEST_F(login_pages, take_any_letter_of_a_password)
{
    // Thirteen letters give thirteen stars, though they take 18 bytes in UTF-8. Backspace must
    // remove the whole last Ж, or the rest would not match the password that was set. The message
    // later shows as `5 EUR Zhuk`, so `see` has to look for the replaced letters.
    play(R"(
        tell password otto pass€wordé Ж
        wait
        type p9996620002
        key return
        type 22222
        key return
        type pass€wordé ЖЖ
        see *************
        key backspace
        key return
        see Live - F1-F10 chats, Ctrl+Q quits
        click Garden club
        wait 5
        key return
        type 5 € Жук
        see 5 EUR Zhuk
        close
    )");
}

// Each pair stands in for the P that opens the number page and the S that asks for an SMS. The
// script looks only for the end of the notice, because the seconds before it change.
TEST_F(login_pages, know_their_keys_on_other_keyboards)
{
    // The second one has several letters in Latin-1.
    for (const auto& [phone, sms] : {std::pair{"з", "ы"}, {"Щ", "І"}, {"π", "Σ"}})
        play(std::string("wait\n type ") + phone +
             "\n see Enter your phone number (+...)\n type 9996620001\n see 9996620001\n key return\n"
             "see (5 digits)\n type " +
             sms + "\n see s, then press S again\n close");
}

TEST_F(login_pages, take_codes_that_are_words)
{
    for (const std::string type : {"auth.sentCodeTypeSmsWord()", "auth.sentCodeTypeSmsPhrase()"}) {
        // The answer names a next way and a timeout, as for a code of digits, but here S has to be
        // a letter of the code. `süße Seas` has it small and large, besides a space and letters
        // beyond ASCII.
        const std::string seen =
            play("wait\n type p9996620001\n tell script auth.sendCode answer auth.sentCode(type: " + type +
                 R"(, phone_code_hash: "x", next_type: auth.codeTypeCall(), timeout: 60)
            key return
            see Code sent by SMS
            texts
            type süße Seas
            see süße Seas
            tell script auth.signIn error 400 PHONE_CODE_INVALID
            key return
            see Wrong code - try again
            close
        )");
        EXPECT_EQ(std::string::npos, seen.find("Press S")) << seen;
        // The last call is the refused sign-in. It must carry the words as typed, with their
        // capitals, space and umlaut.
        EXPECT_NE(std::string::npos, datacentre.calls().back().find("phone_code: \"süße Seas\""));
    }
}

TEST_F(login_pages, ask_for_no_code_while_telegram_wants_to_be_left_alone)
{
    // After 590 steps the notice still stands, and 20 more take the program past the 60 seconds.
    // That fits ten steps to a second.
    play(R"(
        tell script auth.exportLoginToken error 420 FLOOD_WAIT_60
        wait 590
        see Telegram asks to wait 60 seconds
        wait 20
        see Scan it with Telegram on your phone
        close
    )");
}

TEST_F(login_pages, lead_back_to_the_number)
{
    // The first backspace only empties the code field; the second, pressed anew on the empty
    // field, leads back to the number. There the 2 at the end is replaced by a 4, so the number
    // was kept and can be edited.
    play(R"(
        wait
        type p9996620002
        key return
        type 1
        key backspace
        see (5 digits)
        key backspace
        see +9996620002
        key backspace
        type 4
        tell script auth.sendCode answer auth.sentCode(type: auth.sentCodeTypeSetUpEmailRequired(), phone_code_hash: "x")
        key return
        see Telegram wants a login email first
        see Add one in Telegram's app on a phone, then log in here again
        close
    )");
}

TEST_F(login_pages, begin_anew_when_telegram_has_ended_what_had_begun)
{
    // The login is ended in two ways: by an error 401 when the password is asked about, and by
    // taking Otto's password away while its page is open. Both lead back to the number, still
    // filled in, so Return alone sends it again. The last round needs no password.
    play(R"(
        wait
        type p9996620002
        key return
        type 22222
        key return
        key return
        see Wrong password - try again
        tell script account.getPassword error 401 AUTH_KEY_UNREGISTERED
        type open
        key return
        see Telegram asks to start over
        see +9996620002
        key return
        type 22222
        key return
        see 2FA password (Enter if you have none)
        tell password otto
        key return
        see Telegram asks to start over
        see +9996620002
        key return
        type 22222
        key return
        see Live - F1-F10 chats, Ctrl+Q quits
        close
    )");
    EXPECT_TRUE(std::filesystem::exists("telegram-auth.bin"));
}

// A code counts once, and the answer to it may be lost.
TEST_F(login_pages, know_who_is_in_already)
{
    for (const char* const last_step : {
             "p9996620001\n key return\n tell script auth.signIn foreign answer; close\n type 22222",
             "p9996620002\n key return\n type 22222\n key return\n key tab\n"
             "tell script auth.recoverPassword foreign answer; close\n type 123456",
         }) {
        const std::string lines = last_step;
        // The last `type` begins the step whose answer gets lost: `type 22222` in the first case,
        // `type 123456` in the second. Searching from the front would find the earlier `type
        // 22222` there.
        const std::string code = lines.substr(lines.rfind("type"));
        play("wait\n type " + lines + "\n key return\n see Could not reach Telegram\n" + code + "\n key return\n" +
             (code == "type 123456" ? "answer OK\n" : "") + "see Live - F1-F10 chats, Ctrl+Q quits\n close");
        // Otherwise the next run would find this login and never show the pages.
        std::filesystem::remove("telegram-auth.bin");
    }
    play(R"(
        wait 40
        tell script auth.importLoginToken foreign answer; close
        tell scan mira
        wait 80
        see Live - F1-F10 chats, Ctrl+Q quits
        close
    )");
}

TEST_F(login_pages, ask_for_another_code_when_the_time_has_come)
{
    // The first S comes too early and only tells how long to wait. Once the codes have expired,
    // even the right one leads back to the number. No `close` follows, so ESC itself has to end
    // the program.
    play(R"(
        wait
        type p9996620002
        key return
        type s
        see Wait 2 s, then press S again
        wait 20
        type s
        see Code sent by SMS (5 digits)
        tell expire_codes
        type 22222
        key return
        see +9996620002
        key return
        see (5 digits)
        key escape
    )");
    EXPECT_FALSE(std::filesystem::exists("telegram-auth.bin"));
}

TEST_F(login_pages, wait_for_another_program_that_logs_in)
{
    const tg_login_turn other;
    // The test has to hold the turn itself, or the program would have nobody to wait for.
    ASSERT_FALSE(other.is_taken());
    play(R"(
        wait 30
        see Another Sorvane is logging in here
        type p9996620002
        key return
        see Another Sorvane is logging in here
        see Go on there, or end it first
        close
    )");
    // Even the number that was typed may not have led to a call.
    EXPECT_TRUE(datacentre.calls().empty());
}

// Somebody has logged in with the other one, and needn't do so again.
TEST_F(login_pages, open_what_another_program_has_logged_in)
{
    using namespace std::chrono_literals;
    std::optional<tg_login_turn> other(std::in_place);
    // A pipe in place of the script file, so that the steps can be written while the program runs.
    // Opening it for writing blocks until the program opens it for reading, hence the thread.
    ASSERT_EQ(0, mkfifo("script", 0600));
    setenv("SORVANE_SCRIPT", "script", 1);
    std::thread user([&] {
        std::ofstream line("script");
        line << "wait 30\nsee Another Sorvane is logging in here\npicture seen.png\n" << std::flush;
        // The picture appears once the program has played the steps before it. The loop gives up
        // after 6000 times 10 ms, a minute, so a program that is stuck cannot hold the test here
        // for good.
        for (int i = 0; i < 6000 && !std::filesystem::exists("seen.png"); ++i)
            std::this_thread::sleep_for(10ms);
        // The login has to be there before the turn is given back, or the program could take the
        // turn and find nobody logged in.
        write_file("telegram-auth.bin", datacentre.authorize(2, "nora").file_text);
        other.reset();
        line << "wait 110\nsee Live - F1-F10 chats, Ctrl+Q quits\nclose\n";
    });
    const program_result run = run_program(SORVANE_REHEARSAL, {"--gui-live"});
    EXPECT_EQ(0, run.status) << run.errors << run.output;
    // The thread uses this function's variables, and destroying a thread that was not joined would
    // end the whole test program.
    user.join();
}

TEST_F(login_pages, come_back_after_telegram_has_ended_the_login)
{
    const std::string login = datacentre.authorize(2, "nora").file_text;
    write_file("telegram-auth.bin", login);
    play(R"(
        see Live - F1-F10 chats, Ctrl+Q quits
        tell script * error 401 SESSION_REVOKED
        wait 60
        answer Log in again
    )");
    // The ended login is kept under another name, so the second run finds none and begins with the
    // code to scan.
    EXPECT_FALSE(std::filesystem::exists("telegram-auth.bin"));
    EXPECT_TRUE(std::filesystem::exists("telegram-auth-closed.bin"));
    play(R"(
        see Getting a code from Telegram...
        close
    )");
}
