#include "tg_login_messages.hpp"

#include "test_answer.hpp"

TEST(sent_code, tells_the_other_way_for_it_to_come)
{
    const struct {
        std::string_view next_type;
        std::string_view expected;
    } cases[] = {
        {", next_type: auth.codeTypeSms()", "by SMS"},
        {", next_type: auth.codeTypeCall()", "by phone call"},
        {", next_type: auth.codeTypeFlashCall()", "by a flash call"},
        {", next_type: auth.codeTypeMissedCall()", "by a missed call"},
        {", next_type: auth.codeTypeFragmentSms()", "via fragment.com"},
        {"", ""},
    };
    for (const auto& c : cases) {
        const test_answer answer(R"(auth.sentCode(type: auth.sentCodeTypeApp(length: 5), phone_code_hash: "hash")" +
                                 std::string(c.next_type) + ")");
        tg_sent_code code;
        ASSERT_EQ(tg_mtproto_tl_status::ok, tg_mtproto_parse_auth_sent_code(answer, code)) << c.next_type;
        EXPECT_EQ(c.expected, tg_mtproto_sent_code_next_route(code)) << c.next_type;
    }
}
