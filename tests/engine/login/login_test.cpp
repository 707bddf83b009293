#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <functional>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_objects.hpp"
#include "tg_login_exchanges.hpp"
#include "tg_net.hpp"

namespace fs = std::filesystem;
using result = tg_login_result;

namespace {

constexpr const char* nora = "9996620001";
constexpr const char* otto = "9996620002";  // has a password

std::string without_dots(const std::string& text)
{
    return text.substr(std::min(text.find_first_not_of('.'), text.size()));
}

class login : public testing::Test {
protected:
    login()
    {
        tg_net_set_connect_timeout_seconds(60);
        fs::create_directory("data");
    }

    tg_mtproto_request_target target(const char* dc_id = "2")
    {
        host_ = "127.0.0." + std::string(dc_id);
        return {host_, datacentre.port(), "1", "auth", dc_id};
    }
    result send_code(const char* phone) { return tg_mtproto_auth_send_code(target(), "h", phone, "hash", out); }
    result sign_in(const char* phone, std::string_view code = "22222")
    {
        return tg_mtproto_auth_sign_in(target(), phone, "hash", code, out);
    }
    result check_password(std::string_view password)
    {
        return tg_mtproto_auth_check_password_text(target(), password, out);
    }
    result look_at_token(tg_login_token& token, tg_login_key key = tg_login_key::saved)
    {
        return tg_mtproto_auth_qr_step(target(), "h", key, {}, token, out);
    }

    // Without the dots that show progress.
    std::string told() { return without_dots(out.take()); }

    const test_drawer drawer;
    test_datacentre datacentre;
    captured_stream out;

private:
    std::string host_;
};

void expect_secret(const char* file)
{
    EXPECT_EQ(fs::perms::owner_read | fs::perms::owner_write, fs::status(file).permissions()) << file;
}

}  // namespace

TEST_F(login, with_a_code_needs_none_the_next_time)
{
    EXPECT_EQ(result::done, send_code(nora));
    EXPECT_EQ("Login code sent.\nCheck your other Telegram apps (mobile/desktop/web) for the code.\n", told());
    expect_secret("auth");
    expect_secret("hash");
    EXPECT_EQ(result::wrong_code, sign_in(nora, "12345"));
    EXPECT_EQ("mtproto auth.signIn: rpc-error 400 PHONE_CODE_INVALID\n", told());
    EXPECT_EQ(result::done, sign_in(nora));
    EXPECT_EQ("", told());

    EXPECT_EQ(result::computer_known, send_code(nora));
    EXPECT_EQ("Telegram knows this computer: signed in without a code.\n", told());
    // Nobody else gets in with that.
    EXPECT_EQ(result::done, send_code(otto));
    EXPECT_EQ(result::password_needed, sign_in(otto));
    EXPECT_EQ(result::done, check_password("open sesame"));
    told();
    EXPECT_EQ(result::password_needed, send_code(otto));
    EXPECT_EQ("Telegram knows this computer: no code needed.\n", told());
    EXPECT_EQ(result::done, check_password("open sesame"));
}

TEST_F(login, keeps_the_old_key_until_a_code_was_sent)
{
    constexpr const char* label = "mtproto auth.sendCode: ";
    struct {
        const char* steps;
        result expected;
        std::string said;
        const char* reason;
    } const cases[] = {
        {"error 303 PHONE_MIGRATE_4", tg_login_moves(4), "", "PHONE_MIGRATE_4"},
        // For a number that has no account yet.
        {"error 303 NETWORK_MIGRATE_2", tg_login_moves(2), "", "NETWORK_MIGRATE_2"},
        {"error 303 PHONE_MIGRATE_215", tg_login_moves(215), "", "PHONE_MIGRATE_215"},
        {"error 303 PHONE_MIGRATE_216", result::failed, "rpc-error 303 PHONE_MIGRATE_216\n", "PHONE_MIGRATE_216"},
        {"error 303 PHONE_MIGRATE_04", result::failed, "rpc-error 303 PHONE_MIGRATE_04\n", "PHONE_MIGRATE_04"},
        {"error 303 PHONE_MIGRATE_4X", result::failed, "rpc-error 303 PHONE_MIGRATE_4X\n", "PHONE_MIGRATE_4X"},
        // Only an answer to a token can mean that.
        {"error 401 SESSION_PASSWORD_NEEDED", result::failed, "", "SESSION_PASSWORD_NEEDED"},
        {"answer auth.sentCode(type: auth.sentCodeTypeApp(length: 5))", result::failed, "sent-code-parse-failed\n", ""},
        {"answer auth.sentCodeSuccess(authorization: auth.authorizationSignUpRequired())", result::failed,
         "signup-required\n", "SIGN_UP_REQUIRED"},
        {"answer auth.loggedOut()", result::failed, "unexpected-result 0xc3a2835f\n", "unexpected answer c3a2835f"},
        {"close", result::failed, "transport-failed (closed)\n", "transport closed"},
    };
    write_file("auth", "the old key");
    for (const auto& c : cases) {
        datacentre.script("auth.sendCode", c.steps);
        EXPECT_EQ(c.expected, send_code(nora)) << c.steps;
        EXPECT_EQ(c.said.empty() ? "" : label + c.said, told()) << c.steps;
        EXPECT_EQ(c.reason, tg_mtproto_query_fail) << c.steps;
        EXPECT_EQ("the old key", read_file("auth")) << c.steps;
    }
    EXPECT_FALSE(fs::exists("hash"));
}

TEST_F(login, says_when_the_disk_is_full)
{
    tg_mtproto_request_target full_disk = target();
    full_disk.auth_file = "/dev/full";
    EXPECT_EQ(result::failed, tg_mtproto_auth_send_code(full_disk, "h", nora, "hash", out));
    EXPECT_EQ("mtproto auth.sendCode: auth-file-save-failed (file-error)\n", told());
    EXPECT_EQ(tg_login_not_saved, tg_mtproto_query_fail);
    EXPECT_EQ(result::failed, tg_mtproto_auth_send_code(target(), "h", nora, "/dev/full", out));
    EXPECT_EQ("mtproto auth.sendCode: code-hash-save-failed (write-failed)\n", told());
    EXPECT_EQ(tg_login_not_saved, tg_mtproto_query_fail);
}

TEST_F(login, asks_for_the_code_in_another_way)
{
    const auto again = [&] { return tg_mtproto_auth_resend_code(target(), nora, "hash", out); };
    EXPECT_EQ(0U, tg_mtproto_sent_code_resend_wait());
    ASSERT_EQ(result::done, send_code(nora));
    EXPECT_GT(tg_mtproto_sent_code_resend_wait(), 0U);
    const std::string first_hash = read_file("hash");
    told();
    EXPECT_EQ(result::done, again());
    EXPECT_EQ("Login code sent again.\nTelegram is sending the code by SMS to your phone.\n", told());
    EXPECT_NE(first_hash, read_file("hash"));

    struct {
        const char* steps;
        const char* said;
        const char* reason;
    } const cases[] = {
        {"error 400 SEND_CODE_UNAVAILABLE", "Resend failed: no other way to send it\n", "SEND_CODE_UNAVAILABLE"},
        {"error 400 PHONE_CODE_EXPIRED", "Resend failed: the code expired, press ESC\n", "PHONE_CODE_EXPIRED"},
        {"error 420 FLOOD_WAIT_3600", "Resend failed: too many tries, wait 3600 s\n", "FLOOD_WAIT_3600"},
        {"error 400 PHONE_NUMBER_INVALID", "mtproto auth.resendCode: rpc-error 400 PHONE_NUMBER_INVALID\n",
         "PHONE_NUMBER_INVALID"},
        {"answer auth.sentCodeSuccess(authorization: auth.authorizationSignUpRequired())",
         "mtproto auth.resendCode: sent-code-parse-failed\n", ""},
    };
    for (const auto& c : cases) {
        datacentre.script("auth.resendCode", c.steps);
        EXPECT_EQ(result::failed, again()) << c.steps;
        EXPECT_EQ(c.said, told());
        EXPECT_EQ(c.reason, tg_mtproto_query_fail);
    }
    EXPECT_EQ(result::done, sign_in(nora));
}

TEST_F(login, tells_what_is_wrong_with_a_code)
{
    EXPECT_EQ(result::failed, sign_in(nora));
    EXPECT_EQ("mtproto auth.signIn: code-hash-load-failed (open-failed)\n", told());
    write_file("hash", "\n");
    EXPECT_EQ(result::failed, sign_in(nora));
    EXPECT_EQ("mtproto auth.signIn: code-hash-empty\n", told());
    EXPECT_EQ(result::failed, sign_in(nora, ""));
    EXPECT_EQ("mtproto auth.signIn: invalid-arguments\n", told());
    EXPECT_EQ(0U, datacentre.calls().size());

    ASSERT_EQ(result::done, send_code(nora));
    for (const auto& [error, expected] : {
             std::pair{"PHONE_PASSWORD_PROTECTED", result::password_needed},
             std::pair{"PHONE_CODE_EMPTY", result::wrong_code},
             std::pair{"PHONE_NUMBER_BANNED", result::failed},
         }) {
        datacentre.script("auth.signIn", std::string("error 400 ") + error);
        EXPECT_EQ(expected, sign_in(nora));
        EXPECT_EQ(error, tg_mtproto_query_fail);
    }
    datacentre.command("expire_codes");
    EXPECT_EQ(result::wrong_code, sign_in(nora));
    EXPECT_EQ("PHONE_CODE_EXPIRED", tg_mtproto_query_fail);
}

TEST_F(login, tells_a_code_that_came_by_email)
{
    datacentre.script("auth.sendCode",
                      "answer auth.sentCode(type: auth.sentCodeTypeEmailCode(email_pattern: \"n***\", length: 5), "
                      "phone_code_hash: \"some hash\")");
    ASSERT_EQ(result::done, send_code(nora));
    EXPECT_EQ("Login code sent.\nCheck your email for the code.\n", told());
    (void)sign_in(nora);
    EXPECT_EQ(
        "auth.signIn(phone_number: \"9996620001\", phone_code_hash: \"some hash\", "
        "email_verification: emailVerificationCode(code: \"22222\"))",
        datacentre.calls().back());
}

TEST_F(login, makes_a_new_account)
{
    constexpr const char* nobody = "9996629999";
    // As a Shell hands it over where a letter has one byte.
    const char* const name = "Zo\xEB";
    const auto sign_up = [&] { return tg_mtproto_auth_sign_up(target(), nobody, "hash", name, "", out); };
    ASSERT_EQ(result::done, send_code(nobody));
    told();
    EXPECT_EQ(result::failed, sign_in(nobody));
    EXPECT_EQ("mtproto auth.signIn: signup-required; run --mtproto-auth-sign-up\n", told());
    EXPECT_EQ("SIGN_UP_REQUIRED", tg_mtproto_query_fail);
    datacentre.script("auth.signUp", "answer auth.authorizationSignUpRequired()");
    EXPECT_EQ(result::failed, sign_up());
    EXPECT_EQ("mtproto auth.signUp: signup-still-required\n", told());
    EXPECT_EQ(result::done, sign_up());
    EXPECT_EQ("mtproto auth.signUp: signed up\nmtproto auth.signUp: auth state updated\n", told());
    EXPECT_NE(std::string::npos, datacentre.calls().back().find("first_name: \"Zoë\""));
}

// The code counts no more then, and the number is taken.
TEST_F(login, knows_the_new_account_whose_first_answer_was_lost)
{
    constexpr const char* nobody = "9996629998";
    const auto sign_up = [&] { return tg_mtproto_auth_sign_up(target(), nobody, "hash", "Zoe", "", out); };
    ASSERT_EQ(result::done, send_code(nobody));
    EXPECT_EQ(result::failed, sign_in(nobody));
    datacentre.script("auth.signUp", "error 400 PHONE_CODE_EXPIRED");
    EXPECT_EQ(result::failed, sign_up());
    EXPECT_EQ("PHONE_CODE_EXPIRED", tg_mtproto_query_fail);
    datacentre.script("auth.signUp", "foreign answer; close");
    EXPECT_EQ(result::failed, sign_up());
    datacentre.script("auth.signUp", "error 400 PHONE_NUMBER_OCCUPIED");
    for (int again = 0; again < 2; ++again) {
        told();
        EXPECT_EQ(result::done, sign_up());
        EXPECT_TRUE(told().ends_with("mtproto auth.signUp: signed up\nmtproto auth.signUp: auth state updated\n"));
    }
}

TEST_F(login, goes_on_where_the_answer_to_the_code_was_lost)
{
    // Nobody has taken this one.
    ASSERT_EQ(result::done, send_code(otto));
    datacentre.command("expire_codes");
    EXPECT_EQ(result::wrong_code, sign_in(otto));
    EXPECT_EQ("PHONE_CODE_EXPIRED", tg_mtproto_query_fail);
    for (const auto& [phone, next] : {std::pair{nora, result::done}, std::pair{otto, result::password_needed}}) {
        ASSERT_EQ(result::done, send_code(phone));
        datacentre.script("auth.signIn", "foreign answer; close");
        EXPECT_EQ(result::failed, sign_in(phone));
        EXPECT_EQ(next, sign_in(phone));
    }
    EXPECT_EQ(result::done, check_password("open sesame"));
}

TEST_F(login, succeeds_only_when_the_service_says_so)
{
    tg_login_token token;
    const struct {
        const char* method;
        const char* success;  // how it begins
        std::function<result()> step;
    } steps[] = {
        {"auth.signIn", "auth.authorization(", [&] { return sign_in(nora); }},
        {"auth.recoverPassword", "auth.authorization(",
         [&] { return tg_mtproto_auth_recovery_finish(target(), "123456", out); }},
        {"auth.exportLoginToken", "auth.loginTokenSuccess(authorization: auth.authorization(",
         [&] { return look_at_token(token); }},
    };
    const std::string key = datacentre.authorize(2).file_text;
    write_file("hash", "hash\n");
    random_objects objects(7);
    for (int round = 0; round < 60; ++round) {
        constexpr std::array types{"auth.Authorization", "auth.loginTokenSuccess", "auth.LoginToken", "auth.SentCode",
                                   "Updates"};
        const std::string answer = tl::print(objects.make(types[objects.below(types.size())]));
        for (const auto& each : steps) {
            write_file("auth", key);
            datacentre.script(each.method, "answer " + answer);
            EXPECT_EQ(answer.starts_with(each.success), each.step() == result::done) << each.method << ' ' << answer;
        }
    }
}

TEST_F(login, by_a_scanned_code_follows_the_account_to_its_data_centre)
{
    tg_login_token token;
    ASSERT_EQ(result::show_token, look_at_token(token, tg_login_key::made_new));
    EXPECT_EQ("", told());
    const tg_login_token shown = token;
    EXPECT_EQ(result::show_token, look_at_token(token));
    EXPECT_EQ(shown.token, token.token);

    datacentre.command("scan otto");
    EXPECT_EQ(result::password_needed, look_at_token(token));
    ASSERT_EQ(result::show_token, look_at_token(token, tg_login_key::made_new));
    datacentre.command("scan mira");
    EXPECT_EQ(result::done, look_at_token(token));

    ASSERT_EQ(result::show_token, look_at_token(token, tg_login_key::made_new));
    datacentre.command("scan jonas");
    ASSERT_EQ(result::import_token, look_at_token(token));
    EXPECT_EQ(4U, token.dc);
    // Where the token comes from and where the next one goes may be the same record.
    EXPECT_EQ(result::done, tg_mtproto_auth_qr_step(target("4"), "", tg_login_key::made_new, token.token, token, out));

    datacentre.script("auth.exportLoginToken",
                      "answer auth.loginTokenSuccess(authorization: auth.authorizationSignUpRequired())");
    EXPECT_EQ(result::failed, look_at_token(token, tg_login_key::made_new));
    EXPECT_EQ("SIGN_UP_REQUIRED", tg_mtproto_query_fail);
    datacentre.script("auth.exportLoginToken", "answer auth.authorization(user: userEmpty())");
    EXPECT_EQ(result::failed, look_at_token(token));
}

TEST_F(login, proves_the_cloud_password)
{
    constexpr const char* verifying = "Verifying password";
    constexpr const char* ready = "\nKey ready. Asking Telegram to check it.\n";
    EXPECT_EQ(result::failed, check_password(std::string(512, 'x')));
    EXPECT_EQ("mtproto auth.checkPassword: password-invalid\n", told());
    EXPECT_EQ(0U, datacentre.calls().size());

    ASSERT_EQ(result::done, send_code(otto));
    ASSERT_EQ(result::password_needed, sign_in(otto));
    told();
    EXPECT_EQ(result::wrong_password, check_password(std::string(257, 'x')));
    told();
    EXPECT_EQ(result::wrong_password, check_password("open barley"));
    const std::string said = told();
    EXPECT_TRUE(said.starts_with(verifying + std::string("..."))) << said;
    EXPECT_TRUE(said.ends_with(ready + std::string("mtproto auth.checkPassword: password-invalid\n"))) << said;
    EXPECT_EQ("PASSWORD_HASH_INVALID", tg_mtproto_query_fail);

    // It's another one by the time that the key is ready.
    datacentre.script("account.getPassword", "answer");
    datacentre.script("account.getPassword",
                      "answer account.password(new_algo: passwordKdfAlgoUnknown(), "
                      "new_secure_algo: securePasswordKdfAlgoUnknown())");
    EXPECT_EQ(result::failed, check_password("open sesame"));
    EXPECT_TRUE(
        told().ends_with("The account's password changed while this one was being checked. Sign in again with "
                         "the new one.\n"));
    EXPECT_EQ("AUTH_RESTART", tg_mtproto_query_fail);

    EXPECT_EQ(result::done, check_password("open sesame"));
    datacentre.command("password otto");
    told();
    EXPECT_EQ(result::done, check_password("any"));
    EXPECT_EQ("mtproto auth.checkPassword: no password required\nmtproto auth.checkPassword: auth state updated\n",
              told());
}

TEST_F(login, knows_passwords_as_they_are_typed_on_the_console)
{
    write_file("auth", datacentre.authorize(2, "nora").file_text);
    datacentre.command("password nora Sésam öffne dich");
    EXPECT_EQ(result::done, check_password("Sésam öffne dich"));
    EXPECT_EQ(result::done, check_password("S\xE9sam \xF6"
                                           "ffne dich"));
    EXPECT_EQ(result::wrong_password, check_password("Sesam offne dich"));
}

TEST_F(login, goes_on_without_the_password_for_those_who_get_a_mail)
{
    ASSERT_EQ(result::done, send_code(otto));
    ASSERT_EQ(result::password_needed, sign_in(otto));
    const auto finish = [&](std::string_view code) { return tg_mtproto_auth_recovery_finish(target(), code, out); };
    tg_utf8_text<128> address;
    datacentre.script("auth.requestPasswordRecovery", "error 400 PASSWORD_RECOVERY_NA");
    EXPECT_EQ(result::refused, tg_mtproto_auth_recovery_request(target(), address, out));
    EXPECT_EQ("PASSWORD_RECOVERY_NA", tg_mtproto_query_fail);
    EXPECT_EQ(result::wrong_code, finish("123456"));

    EXPECT_EQ(result::done, tg_mtproto_auth_recovery_request(target(), address, out));
    EXPECT_EQ("o***@example.org", address);
    EXPECT_EQ(result::wrong_code, finish("654321"));
    datacentre.script("auth.recoverPassword", "error 420 FLOOD_WAIT_5");
    EXPECT_EQ(result::refused, finish("123456"));
    EXPECT_EQ(result::failed, finish(""));
    EXPECT_EQ(result::done, finish("123456"));
    EXPECT_EQ(result::done, check_password("any"));
}
