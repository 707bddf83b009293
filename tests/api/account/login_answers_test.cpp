/*
 * Checks the parsers for the answers met while logging in and out: the sent code, the token for a
 * later login, the password parameters and the login token with its link. Each answer is built as
 * text, turned into a result by test_answer and parsed into a struct, whose fields are then
 * compared. Structs are often used for several answers in a row, which also shows whether old
 * values are cleared. An answer of another type must give invalid_data where that is tried.
 */
#include "tg_login_answers.hpp"

#include "test_answer.hpp"

using status = tg_mtproto_tl_status;

TEST(sent_code, tells_the_way_of_the_code_and_its_length)
{
    // The length is optional because some ways have none: a flash call has a pattern and a word by
    // SMS only its beginning. The parser must leave it unset there instead of giving 0.
    struct way_case {
        std::string_view type;
        std::uint32_t constructor;
        std::optional<std::uint32_t> length;
    };
    for (const way_case& c : {
             way_case{"auth.sentCodeTypeApp(length: 5)", tg_id::auth_sentCodeTypeApp, 5},
             way_case{R"(auth.sentCodeTypeFlashCall(pattern: "*"))", tg_id::auth_sentCodeTypeFlashCall, {}},
             way_case{R"(auth.sentCodeTypeMissedCall(prefix: "49", length: 6))", tg_id::auth_sentCodeTypeMissedCall, 6},
             way_case{R"(auth.sentCodeTypeEmailCode(email_pattern: "a*", length: 6, reset_available_period: 9))",
                      tg_id::auth_sentCodeTypeEmailCode, 6},
             way_case{R"(auth.sentCodeTypeFirebaseSms(nonce: "n", receipt: "r", push_timeout: 9, length: 7))",
                      tg_id::auth_sentCodeTypeFirebaseSms, 7},
             way_case{R"(auth.sentCodeTypeSmsWord(beginning: "b"))", tg_id::auth_sentCodeTypeSmsWord, {}},
         }) {
        // Only the type changes between the cases. The fields after it must be found although the
        // types differ in size, so a wrongly skipped type would spoil the hash and the timeout.
        const test_answer answer("auth.sentCode(type: " + std::string(c.type) +
                                 R"(, phone_code_hash: "hash", next_type: auth.codeTypeCall(), timeout: 60))");
        tg_sent_code code;
        EXPECT_EQ(status::ok, tg_mtproto_parse_auth_sent_code(answer, code)) << c.type;
        EXPECT_EQ(c.constructor, code.type);
        EXPECT_EQ(c.length, code.length) << c.type;
        EXPECT_EQ("hash", code.phone_code_hash);
        EXPECT_TRUE(code.next_type.has_value());
        EXPECT_EQ(60U, code.timeout);
    }
    tg_sent_code code;
    // This answer has no type of code, yet it counts as ok, and its hash is taken like that of a
    // sent code.
    const test_answer paid(R"(auth.sentCodePaymentRequired(store_product: "p", phone_code_hash: "hash"))");
    EXPECT_EQ(status::ok, tg_mtproto_parse_auth_sent_code(paid, code));
    EXPECT_EQ("hash", code.phone_code_hash);
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_auth_sent_code(test_answer("updates.state()"), code));
}

TEST(future_auth_token, comes_with_a_login_and_a_log_out)
{
    const std::string user = "user: user(id: 7)";
    // A missing token is fine and leaves the result empty, but a token that is present and empty
    // is invalid_argument. One of 256 bytes is refused with buffer_too_small and not cut short.
    struct token_case {
        std::string answer;
        status result;
        std::string_view token;
    };
    for (const token_case& c : {
             token_case{"auth.authorization(otherwise_relogin_days: 3, setup_password_required: true, tmp_sessions: 1, "
                        "future_auth_token: \"later\", " +
                            user + ")",
                        status::ok, "later"},
             token_case{"auth.authorization(" + user + ")", status::ok, ""},
             token_case{"auth.authorization(future_auth_token: \"\", " + user + ")", status::invalid_argument, ""},
             token_case{"auth.authorization(future_auth_token: \"" + std::string(256, 't') + "\", " + user + ")",
                        status::buffer_too_small, ""},
         }) {
        // A new token for each case, so that the empty one expected after a failure can't be
        // mistaken for a leftover.
        tg_future_auth_token token;
        EXPECT_EQ(c.result, tg_mtproto_parse_future_auth_token(test_answer(c.answer), token)) << c.answer;
        EXPECT_EQ(c.token, tg_text_of(token));
    }
    tg_future_auth_token token;
    const test_answer logged_out(R"(auth.loggedOut(future_auth_token: "later"))");
    EXPECT_EQ(status::ok, tg_mtproto_parse_logged_out_token(logged_out, token));
    EXPECT_EQ("later", tg_text_of(token));
}

TEST(account_password, is_read_as_far_as_its_algorithm_is_known)
{
    // The required fields at the end of account.password. The text starts with a comma because
    // other fields usually precede it.
    const std::string rest = R"(, new_algo: passwordKdfAlgoUnknown(), new_secure_algo: securePasswordKdfAlgoUnknown())";
    const std::string algorithm = "passwordKdfAlgoSHA256SHA256PBKDF2HMACSHA512iter100000SHA256ModPow";
    tg_password_params password;
    const test_answer whole("account.password(has_recovery: true, has_password: true, current_algo: " + algorithm +
                            R"((salt1: "one", salt2: "two", g: 3, p: "prime"), srp_B: "b", srp_id: 9)" + rest + ")");
    EXPECT_EQ(status::ok, tg_mtproto_parse_account_password_summary(whole, password));
    EXPECT_TRUE(password.has_password && password.has_recovery && !password.has_secure_values);
    EXPECT_EQ(9U, password.srp_id);
    const tg_mtproto_srp_parameters parameters = password.parameters();
    EXPECT_EQ(3U, parameters.g);
    // Four different texts in one comparison, so that two swapped salts or a challenge taken for
    // the prime would show.
    EXPECT_EQ("prime one two b",
              std::string(tg_text_of(parameters.p)) + " " + std::string(tg_text_of(parameters.salt1)) + " " +
                  std::string(tg_text_of(parameters.salt2)) + " " + std::string(tg_text_of(parameters.challenge)));

    // Nothing comes before the rest here, so substr(2) cuts off its leading comma and space. The
    // struct still holds the password read above, and both has_password and the algorithm must be
    // reset.
    const test_answer none("account.password(" + rest.substr(2) + ")");
    EXPECT_EQ(status::ok, tg_mtproto_parse_account_password_summary(none, password));
    EXPECT_FALSE(password.has_password);
    EXPECT_EQ(0U, password.algorithm);

    // An unknown algorithm is no failure of the parser: the caller still learns that there is a
    // password, though not how to check it.
    const test_answer unknown("account.password(has_password: true, current_algo: passwordKdfAlgoUnknown()" + rest +
                              ")");
    EXPECT_EQ(status::ok, tg_mtproto_parse_account_password_summary(unknown, password));
    EXPECT_TRUE(password.has_password);

    // A salt of 257 bytes doesn't fit. It has to fail, since a shortened salt would give a wrong
    // password proof.
    const test_answer too_long("account.password(has_password: true, current_algo: " + algorithm + "(salt1: \"" +
                               std::string(257, 's') + "\", g: 3), srp_B: \"b\", srp_id: 9" + rest + ")");
    EXPECT_EQ(status::buffer_too_small, tg_mtproto_parse_account_password_summary(too_long, password));
}

TEST(login_token, is_shown_imported_or_done)
{
    // The same token takes all the answers in turn; which of its fields counts depends on the
    // answer that came last.
    tg_login_token token;
    EXPECT_EQ(status::ok,
              tg_mtproto_parse_login_token(test_answer(R"(auth.loginToken(expires: 99, token: "tok"))"), token));
    EXPECT_EQ(99U, token.expires);
    EXPECT_EQ("tok", tg_text_of(token.token));
    EXPECT_EQ(status::ok,
              tg_mtproto_parse_login_token(test_answer(R"(auth.loginTokenMigrateTo(dc_id: 4, token: "tok"))"), token));
    EXPECT_EQ(4U, token.dc);
    // A finished login has no token to show. What is kept of it is the constructor of the
    // authorization inside.
    EXPECT_EQ(status::ok,
              tg_mtproto_parse_login_token(
                  test_answer("auth.loginTokenSuccess(authorization: auth.authorization(user: user(id: 7)))"), token));
    EXPECT_EQ(tg_id::auth_authorization, token.authorization);
    EXPECT_EQ(status::invalid_data, tg_mtproto_parse_login_token(test_answer("auth.loginToken(expires: 99)"), token));
    EXPECT_EQ(status::buffer_too_small,
              tg_mtproto_parse_login_token(
                  test_answer("auth.loginToken(expires: 99, token: \"" + std::string(145, 't') + "\")"), token));
}

TEST(login_token, becomes_a_link)
{
    // The link uses the URL alphabet of base64 without padding. The bits of \xFB\xFF fall into the
    // groups 62, 63 and 60, which are written as -, _ and 8.
    EXPECT_EQ("tg://login?token=-_8", tg_mtproto_login_token_url(tg_bytes_of("\xFB\xFF")));
    EXPECT_EQ("tg://login?token=YWJj", tg_mtproto_login_token_url(tg_bytes_of("abc")));
    EXPECT_EQ("tg://login?token=YQ", tg_mtproto_login_token_url(tg_bytes_of("a")));
    EXPECT_EQ(209U, tg_mtproto_login_token_url(std::array<std::uint8_t, 144>{}).size());
}
