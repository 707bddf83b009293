#include "tg_login_messages.hpp"

#include "test_answer.hpp"
#include "test_drawer.hpp"
#include "tg_mtproto_query.hpp"

namespace {

tg_sent_code sent(std::string_view type, const std::string& rest = "")
{
    const test_answer answer("auth.sentCode(type: " + std::string(type) + R"(, phone_code_hash: "hash")" + rest + ")");
    tg_sent_code code;
    EXPECT_EQ(tg_mtproto_tl_status::ok, tg_mtproto_parse_auth_sent_code(answer, code)) << type;
    return code;
}

}  // namespace

TEST(sent_code, tells_the_other_way_for_it_to_come)
{
    for (const auto& [next_type, route] : {
             std::pair{", next_type: auth.codeTypeSms()", "by SMS"},
             std::pair{", next_type: auth.codeTypeCall()", "by phone call"},
             std::pair{", next_type: auth.codeTypeFlashCall()", "by a flash call"},
             std::pair{", next_type: auth.codeTypeMissedCall()", "by a missed call"},
             std::pair{", next_type: auth.codeTypeFragmentSms()", "via fragment.com"},
             std::pair{"", ""},
         })
        EXPECT_STREQ(route, tg_mtproto_sent_code_next_route(sent("auth.sentCodeTypeApp(length: 5)", next_type)));
}

TEST(sent_code, tells_where_it_went)
{
    captured_stream out;
    for (const auto& [type, label, sentence] : {
             std::array{"auth.sentCodeTypeApp(length: 5)", "Code sent in Telegram on your phone",
                        "Check your other Telegram apps (mobile/desktop/web) for the code.\n"},
             std::array{"auth.sentCodeTypeFragmentSms(length: 5)", "Code sent by SMS",
                        "Telegram is sending the code by SMS to your phone.\n"},
             std::array{"auth.sentCodeTypeMissedCall(length: 5)", "Read the code from the incoming call",
                        "Telegram is calling: the last digits of the caller ID are the code.\n"},
         }) {
        const tg_sent_code code = sent(type);
        EXPECT_STREQ(label, tg_mtproto_sent_code_hint(code));
        tg_mtproto_print_login_code_hint(out, code);
        EXPECT_EQ(sentence, out.take());
    }
}

TEST(login_failure, has_words_for_each_error)
{
    for (const auto& [error, text, hint] : {
             std::array{"PHONE_NUMBER_INVALID", "That number is not valid",
                        "Type it with the country code, e.g. +39 3331234567"},
             std::array{"PHONE_NUMBER_APP_SIGNUP_FORBIDDEN", "No Telegram account for this number",
                        "Create one in the Telegram app on a phone first"},
             std::array{"SIGN_UP_REQUIRED", "No Telegram account for this number",
                        "Create one in the Telegram app on a phone first"},
             std::array{"FLOOD_WAIT_119", "Too many attempts", "Telegram asks to wait 119 seconds"},
             std::array{"FLOOD_WAIT_120", "Too many attempts", "Telegram asks to wait 2 minutes"},
             std::array{"FLOOD_WAIT_7199", "Too many attempts", "Telegram asks to wait 120 minutes"},
             std::array{"FLOOD_WAIT_7200", "Too many attempts", "Telegram asks to wait 2 hours"},
             std::array{"FLOOD_WAIT_86401", "Too many attempts", "Telegram asks to wait 25 hours"},
             std::array{"PHONE_CODE_HASH_EMPTY_OR_SO", "Telegram refused the login",
                        "Try again later (PHONE_CODE_HASH_EMPTY_OR)"},
             std::array{"login not saved", "The login could not be saved",
                        "Check that the disk isn't full or write-protected, then try again"},
             std::array{"transport closed", "Could not reach Telegram", "Check the network connection and try again"},
             std::array{"", "Could not reach Telegram", "Check the network connection and try again"},
         }) {
        tg_mtproto_query_fail = error;
        const tg_login_failure told = tg_mtproto_login_failure_text();
        EXPECT_STREQ(text, told.text) << error;
        EXPECT_EQ(hint, told.hint) << error;
    }
    captured_stream out;
    tg_mtproto_print_login_failure(out);
    EXPECT_EQ("Could not reach Telegram. Check the network connection and try again.\n", out.take());
}
