#include "tg_login_outcome.hpp"

#include <algorithm>

#include "tg_future_tokens.hpp"

tg_login_result tg_login_conclude(const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report,
                                  std::string_view unregistered)
{
    switch (answer.result_constructor) {
        case tg_id::auth_authorization:
            tg_mtproto_future_token_note(answer);
            return tg_login_result::done;
        case tg_id::auth_authorizationSignUpRequired:
            tg_mtproto_query_fail = "SIGN_UP_REQUIRED";
            report.line(unregistered);
            return tg_login_result::failed;
        default:
            return tg_login_unexpected(answer, report);
    }
}

tg_login_result tg_login_unexpected(const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report)
{
    tg_format(tg_mtproto_query_fail, "unexpected answer %08lx", answer.result_constructor);
    report.line("unexpected-result 0x%08lx", answer.result_constructor);
    return tg_login_result::failed;
}

tg_mtproto_rpc_result tg_login_inner_answer(const tg_mtproto_rpc_result& answer)
{
    constexpr std::size_t constructor = 4;
    if (answer.body.size() < constructor)
        return {answer.req_msg_id, 0, {}};
    return {answer.req_msg_id, tg_load_little<std::uint32_t>(answer.body.data()), answer.body.subspan(constructor)};
}

bool tg_login_refused_with(std::initializer_list<std::string_view> errors)
{
    return std::ranges::find(errors, tg_mtproto_query_fail.view()) != errors.end();
}

bool tg_login_needs_password()
{
    return tg_login_refused_with({"SESSION_PASSWORD_NEEDED", "PHONE_PASSWORD_PROTECTED"});
}
