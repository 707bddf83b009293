/*
 * Plays whole login dialogues with the wizard, as a user at a terminal would, against a test data
 * centre. A test may queue answers with datacentre.script and then gives log_in a list of turns:
 * text to wait for, keys to type and perhaps a command for the data centre. log_in works through
 * them in order and returns the wizard's exit status, while the output gathers in `said`. Files
 * and data centre last for the whole test, so a second log_in meets what the first one left.
 */
#include "tg_login_wizard.hpp"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "signals.hpp"
#include "test_catalog.hpp"
#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_terminal.hpp"
#include "tg_console_ui.hpp"
#include "tg_locale.hpp"
#include "tg_mtproto_session.hpp"

namespace fs = std::filesystem;

namespace {

constexpr int failed = 2;

// What the user waits for, and then types. The data centre may be told something before.
struct talk {
    // An empty `typed` just waits for the text. Each wait goes on where the one before ended, so
    // turns must follow the order of the output, and a prompt that comes twice needs two turns.
    const char* shown;
    const char* typed;
    const char* command = nullptr;
};

// The constructor's body runs when the members exist, so `drawer` is there before the relative
// paths are written. It is declared before `datacentre` and therefore outlives it.
class wizard : public testing::Test {
protected:
    wizard()
    {
        fs::create_directory("data");
        write_file("api", "1\nhash\n");
    }

    // From data centre 4, where nobody but Jonas lives. The whole dialogue is in `said`.
    int log_in(bool can_show_codes, const std::vector<talk>& dialogue)
    {
        // The view accepts each symbol without drawing it. The line that its second function
        // prints lets a test see that the code was taken away, and at which point.
        on_terminal user([=, this] {
            host::watch_signals();
            tg_console_ui_set_charset(tg_console_charset::utf8);
            tg_locale_open();
            if (can_show_codes)
                tg_mtproto_login_qr_view = {[](const tg_qr_symbol&) { return true; },
                                            [] { std::puts("(the code is gone)"); }};
            return tg_mtproto_auth_login_wizard_file("127.0.0.4", datacentre.port(), "4", "api", "auth", "hash",
                                                     stdout);
        });
        said.clear();
        // The command goes out after the prompt and before the keys, in time for the request that
        // the answer causes. The pause before a lone Return is needed because the wizard ignores
        // Returns left over from the answer before. Typed at once, an intended empty answer could
        // pass for one of those.
        for (const talk& next : dialogue) {
            said += user.read_until(next.shown);
            const bool is_hidden = std::string_view(next.shown) == password;
            // For other prompts both sides are false and stops_echoing() isn't called. At the
            // password prompt echoing must have stopped before anything is typed, or the password
            // would end up in `said`.
            EXPECT_EQ(is_hidden, is_hidden && user.stops_echoing());
            if (next.command != nullptr)
                datacentre.command(next.command);
            // He reads what it asks first.
            if (std::string_view(next.typed) == "\n")
                std::this_thread::sleep_for(std::chrono::milliseconds(600));
            user.type(next.typed);
        }
        std::string rest;
        const int status = user.wait(&rest);
        said += rest;
        return status;
    }

    // Logins start at data centre 4, so a 2 from here means that the authorization was saved for
    // the account's own data centre.
    static std::uint32_t home()
    {
        tg_mtproto_session session;
        tg_mtproto_auth_key key;
        EXPECT_EQ(tg_mtproto_session_status::ok, tg_mtproto_session_load_authorization("auth", session, key));
        return session.dc_id;
    }

    // The prompts.
    static constexpr const char* number = "Phone number: ";
    static constexpr const char* code = "Telegram code (empty to abort): ";
    static constexpr const char* password = "2FA password, empty to abort: ";
    static constexpr const char* recovery = "Recovery code, empty to go back: ";
    static constexpr const char* scan = "to use your phone number instead.";

    // The digit after 99966 stands for the data centre and, five times over, is the code:
    // 9996620002 takes 22222 and goes to 2, while 9996640004 takes 44444 and stays at 4. The +,
    // the blank and the dash in a typed number don't matter.
    static constexpr talk ottos_number{number, "+999 662-0002\n"};
    static constexpr talk right_code{code, "22222\n"};

    const test_drawer drawer;
    test_datacentre datacentre;
    std::string said;
};

}  // namespace

TEST_F(wizard, asks_for_a_number_a_code_and_a_password)
{
    // The last thing that it asks the service. One lost connection spoils no login.
    datacentre.script("users.getUsers", "close");
    // A scripted answer serves a single call, and later ones are answered as usual. So the first
    // users.getUsers is cut off and the wizard has to ask again to end with 0.
    EXPECT_EQ(0, log_in(false, {{"The QR code cannot be shown here.", ""},
                                {number, "12\n"},
                                {"That number is not valid. ", ""},
                                ottos_number,
                                {"Using Telegram DC 2.", ""},
                                {"Type S and press Return to get it by SMS.", ""},
                                {code, "S\n"},
                                {"Telegram allows that in ", ""},
                                {code, "12345\n"},
                                {"That code was not accepted.", ""},
                                right_code,
                                {password, "open barley\n"},
                                {"That password was not accepted.", ""},
                                {password, "open sesame\n"}}));
    EXPECT_TRUE(said.ends_with("Login complete.\r\n")) << said;
    EXPECT_EQ(std::string::npos, said.find("sesame"));
    EXPECT_EQ(2U, home());
}

TEST_F(wizard, helps_those_whose_code_is_late_or_whose_password_is_lost)
{
    datacentre.script("auth.requestPasswordRecovery", "error 400 PASSWORD_RECOVERY_NA");
    // Just the first /recover meets the scripted error. The second gets a code, an empty recovery
    // code leads back to the password, and the third opens the recovery prompt once more.
    EXPECT_EQ(0, log_in(false, {ottos_number,
                                {code, "22222\n", "expire_codes"},
                                {"That code has expired.", ""},
                                right_code,
                                {password, "/recover\n"},
                                {"This account has no recovery email", ""},
                                {password, "/recover\n"},
                                {"A code was sent to o***@example.org.", ""},
                                {"With the code the cloud password is removed.", ""},
                                {recovery, "\n"},
                                {password, "/recover\n"},
                                {recovery, "1\n"},
                                {"That code was not accepted", ""},
                                {recovery, "123456\n"},
                                {"Telegram removed the cloud password", ""}}));
    EXPECT_TRUE(said.ends_with("Login complete.\r\n")) << said;
}

TEST_F(wizard, asks_for_the_code_in_another_way_in_the_users_language)
{
    // The catalog has Latin-1 bytes and the terminal must show UTF-8, so \xFC has to come out as
    // ü. Text 1747 fills the %s of 2087 and 2091. A hex escape runs on as long as hex digits
    // follow; here an r or an n ends each of them.
    test_catalog::speak_german({{1747, "f\xFCr dich per SMS"},
                                {2086, "F\xFCr Telegram den Code eingeben.\n"},
                                {2087, "Mit S k\xF6nnte er %s kommen.\n"},
                                {2088, "Code f\xFCr Telegram: "},
                                {2091, "F\xFCr den Code %s wird Telegram gefragt.\n"}});
    datacentre.script("auth.sendCode",
                      "answer auth.sentCode(type: auth.sentCodeTypeApp(length: 5), phone_code_hash: \"x\", next_type: "
                      "auth.codeTypeSms())");
    EXPECT_EQ(failed, log_in(false, {{number, "9996640004\n"},
                                     {"Mit S könnte er für dich per SMS kommen.", ""},
                                     {"Code für Telegram: ", "S\n"},
                                     {"Für den Code für dich per SMS wird Telegram gefragt.", ""},
                                     {"Code für Telegram: ", "\n"}}));
}

TEST_F(wizard, takes_return_that_is_held_for_no_answer_to_what_comes_next)
{
    // The spare Returns must not count as empty answers, since an empty code would end the login.
    // Those typed ahead of an answer are skipped too. None of these strings is a lone \n, so
    // log_in types them without its pause.
    EXPECT_EQ(0, log_in(false, {{number, "9996620002\n\n\n"},
                                {code, "\n\n22222\n\n\n"},
                                {password, "\r\r/recover\r"},
                                {recovery, "\n\n123456\n\n"}}));
    EXPECT_TRUE(said.ends_with("Login complete.\r\n")) << said;
}

TEST_F(wizard, asks_again_for_what_could_not_be_checked)
{
    // The right code fails four times through no fault of its own: a wait, a lost connection, an
    // internal error and a transport error. The wizard must keep the number and ask just for the
    // code again. The 3 of FLOOD_WAIT_3 is the wait that it shows. account.getPassword is called
    // after the password is typed, so its error also leads back to that prompt.
    EXPECT_EQ(0, log_in(false, {ottos_number,
                                {code, "22222\n", "script auth.signIn error 420 FLOOD_WAIT_3"},
                                {"Telegram asks to wait 3 seconds", ""},
                                {code, "22222\n", "script auth.signIn close"},
                                {"Could not reach Telegram", ""},
                                {code, "22222\n", "script auth.signIn error 500 INTERNAL"},
                                {"Telegram refused the login", ""},
                                {code, "22222\n", "script auth.signIn transport -404; close"},
                                right_code,
                                {password, "open sesame\n", "script auth.checkPassword error 420 FLOOD_WAIT_3"},
                                {"Telegram asks to wait 3 seconds", ""},
                                {password, "open sesame\n", "script account.getPassword error 500 INTERNAL"},
                                {"Telegram refused the login", ""},
                                {password, "/recover\n"},
                                {recovery, "123456\n", "script auth.recoverPassword transport -404; close"},
                                {recovery, "\n"},
                                {password, "open sesame\n"}}));
    EXPECT_TRUE(said.ends_with("Login complete.\r\n")) << said;
}

TEST_F(wizard, shows_a_code_to_scan)
{
    // The scan is reported to the data centre before Return is typed, and that Return doesn't
    // leave the code. It takes a "p" to go on with the phone number, as in the last dialogue.
    EXPECT_EQ(0, log_in(true, {{scan, "\n", "scan mira"}, {"Your account lives on Telegram DC 2.", ""}}));
    EXPECT_TRUE(said.ends_with("Signed in with the QR code.\r\n(the code is gone)\r\n")) << said;
    // Whoever has the link can use it for the login, so it goes to the view and must not be
    // printed.
    EXPECT_EQ(std::string::npos, said.find("tg://"));
    EXPECT_EQ(2U, home());

    EXPECT_EQ(0, log_in(true, {{scan, "\n", "scan otto"}, {password, "open sesame\n"}}));
    EXPECT_EQ(0, log_in(true, {{scan, "p\n"}, {number, "9996640004\n"}, {code, "44444\n"}}));
}

TEST_F(wizard, ends_before_it_begins_where_no_login_can_be_saved)
{
    // In the place of the file that would be written first.
    fs::create_directory("auth.tg-new");
    // No turns: the wizard must end by itself, and without a single call, so that nobody types a
    // whole login that can't be kept.
    EXPECT_EQ(failed, log_in(false, {}));
    EXPECT_TRUE(
        said.ends_with("The login could not be saved. Check that the disk isn't full or write-protected, "
                       "then try again.\r\n"))
        << said;
    EXPECT_EQ(0U, datacentre.calls().size());
}

TEST_F(wizard, begins_anew_when_telegram_takes_the_login_back)
{
    for (int i = 0; i < 2; ++i)
        datacentre.script("users.getUsers", "error 401 SESSION_REVOKED");
    // Both refusals are used up by the first login's last look, so the second login passes its
    // own. It needs the number alone, with no code.
    EXPECT_EQ(0, log_in(false, {{number, "9996640004\n"}, {code, "44444\n"}, {number, "9996640004\n"}}));
    EXPECT_NE(said.npos, said.find("Telegram asks to start over. Type your number again.\r\n")) << said;
    datacentre.script("account.getPassword", "error 401 AUTH_KEY_UNREGISTERED");
    // Here the refusal comes while the password is checked. It leads back to the number as well,
    // where an empty answer ends the wizard.
    EXPECT_EQ(failed, log_in(false, {ottos_number, right_code, {password, "open sesame\n"}, {number, "\n"}}));

    // One that has no answer doesn't take the login back.
    for (int i = 0; i < 2; ++i)
        datacentre.script("users.getUsers", "error 500 INTERNAL");
    EXPECT_EQ(0, log_in(false, {{number, "9996640004\n"}})) << said;
}

TEST_F(wizard, ends_where_telegram_still_wants_a_password_at_the_last_look)
{
    for (int i = 0; i < 2; ++i)
        datacentre.script("users.getUsers", "error 401 SESSION_PASSWORD_NEEDED");
    // Also a 401, but it must not lead back to the number as SESSION_REVOKED does: the wizard ends
    // and names the error.
    EXPECT_EQ(failed, log_in(false, {{number, "9996640004\n"}, {code, "44444\n"}}));
    EXPECT_TRUE(said.ends_with("Telegram refused the login. Try again later (SESSION_PASSWORD_NEEDED).\r\n")) << said;
}

TEST_F(wizard, says_what_to_do_where_telegram_wants_an_email_first)
{
    const char* const needs_email =
        "script auth.sendCode answer auth.sentCode(type: auth.sentCodeTypeSetUpEmailRequired(), phone_code_hash: "
        "\"x\")";
    EXPECT_EQ(failed, log_in(false, {{number, "9996640004\n", needs_email}, {number, "\n"}}));
    EXPECT_NE(said.npos, said.find("\nNo code is coming: Telegram wants this account to add and verify a login email. "
                                   "Do that once in an official Telegram app, then sign in here again.\r\n"
                                   "Type the number again"))
        << said;
}

TEST_F(wizard, can_be_left_everywhere)
{
    // On a terminal \x04 is Ctrl+D and \x03 is Ctrl+C, the interrupt.
    constexpr const char* end_of_input = "\x04";
    // At the code to scan, the end of input just leads on to the number, where a second one closes
    // the wizard. "Otto" has no digits and counts as empty. The 5000 ms hold back the answer to
    // auth.sendCode so that the interrupt comes first. After a third invalid number the wizard
    // asks no more. A code on the screen must be taken away after an interrupt too.
    const struct {
        bool can_show_codes;
        std::vector<talk> dialogue;
        const char* last_words;
    } cases[] = {
        {true, {{scan, "\x03"}}, "Stopped.\r\n(the code is gone)\r\n"},
        {true, {{scan, end_of_input}, {number, end_of_input}}, "mtproto login wizard: input-closed\r\n"},
        {false, {{number, "\n"}}, "mtproto login wizard: input-empty\r\n"},
        {false, {{number, "Otto\n"}}, "mtproto login wizard: input-empty\r\n"},
        {false, {ottos_number, {code, "\n"}}, "mtproto login wizard: aborted\r\n"},
        {false, {ottos_number, {code, end_of_input}}, "mtproto login wizard: input-closed\r\n"},
        {false, {ottos_number, right_code, {password, "\n"}}, "mtproto login wizard: aborted\r\n"},
        {false, {ottos_number, right_code, {password, end_of_input}}, "mtproto login wizard: input-closed\r\n"},
        {false, {ottos_number, right_code, {password, "open sesame\n"}, {"Verifying", "\x03"}}, "Stopped.\r\n"},
        {false,
         {{number, "9996620002\n", "script auth.sendCode wait 5000; answer"}, {"Sending login code", "\x03"}},
         "Stopped.\r\n"},
        {false,
         {{number, "1\n"}, {number, "1\n"}, {number, "1\n"}},
         "That number is not valid. Type it with the country code, e.g. +39 3331234567.\r\n"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(failed, log_in(c.can_show_codes, c.dialogue));
        EXPECT_TRUE(said.ends_with(c.last_words)) << said;
    }
}
