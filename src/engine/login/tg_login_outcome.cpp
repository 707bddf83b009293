/*
 * Decides from the service's answers whether somebody is logged in, and puts a finished login in
 * its place. The outcome is returned, while the reason of a failure goes to the global
 * `tg_mtproto_query_fail` and the person to `tg_mtproto_logged_in_user`. Where an earlier try may
 * have succeeded unnoticed, a further request to the same target finds out, and it leaves the old
 * error standing when it brings no answer.
 */
#include "tg_login_outcome.hpp"

#include <algorithm>

#include "tg_account_files.hpp"
#include "tg_account_requests.hpp"
#include "tg_future_tokens.hpp"
#include "tg_login_turn.hpp"
#include "tg_mtproto_quiet_stream.hpp"

namespace {

// What the login's key is good for by now. Where nobody says it, the last error stays what it was.
template <class builder, class reader, class record>
bool learn(const tg_mtproto_request_target& target, std::FILE* out, const builder& build, const reader& read,
           record& told)
{
    // Copied, because the request below may overwrite the error that the caller still has to
    // judge. The steps are joined by `&&` and stop at the first failure, so `told` can be relied
    // on just when the result is true.
    const tg_plain_text<64> last_error = tg_mtproto_query_fail;
    const tg_mtproto_quiet_stream quiet(out);
    const tg_mtproto_report report{quiet, "mtproto login"};
    tg_login_connection connection(target, report);
    tg_mtproto_rpc_result answer;
    const bool is_told = connection.ask(tg_request<64>(build), answer) && connection.save() &&
                         tg_mtproto_open_answer(answer, report) && read(answer, told) == tg_mtproto_tl_status::ok;
    if (!is_told)
        tg_mtproto_query_fail = last_error;
    return is_told;
}

}  // namespace

tg_user_record tg_mtproto_logged_in_user;

bool tg_login_take_place(const char* auth_file, const char* peer_cache_file)
{
    // Tried before anything is changed, since the lists are taken over ahead of the move.
    // `auth_file` must not be null: the view counts its characters.
    if (std::string_view(auth_file).empty() || !tg_login_can_be_saved(auth_file))
        return false;
    const auto take_over_lists = [&] {
        return peer_cache_file != nullptr && tg_take_over_account_files(tg_mtproto_logged_in_user, auth_file,
                                                                        peer_cache_file, tg_login_age::made_new);
    };
    const bool were_anothers = take_over_lists();
    if (!tg_file_move(tg_login_key_file, auth_file))
        return false;
    // As long as his login was there, a window of his went on saving.
    if (were_anothers)
        (void)take_over_lists();
    return true;
}

tg_login_result tg_login_conclude(const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report,
                                  std::string_view unregistered)
{
    (void)tg_mtproto_parse_logged_in_user(answer, tg_mtproto_logged_in_user);
    // The constructor alone decides. A user record that can't be read doesn't turn an
    // authorization into a failure.
    switch (answer.result_constructor) {
        case tg_id::auth_authorization:
            tg_mtproto_future_token_note(answer);
            return tg_login_result::done;
        case tg_id::auth_authorizationSignUpRequired:
            // The service sends this as a regular answer and not as an error. It is given the
            // error's name here, so that the failure text finds its entry.
            tg_mtproto_query_fail = "SIGN_UP_REQUIRED";
            report.line(unregistered);
            return tg_login_result::failed;
        default:
            return tg_login_unexpected(answer, report);
    }
}

bool tg_login_had_concluded(const tg_mtproto_request_target& target, std::FILE* out)
{
    // Read into a local record, so that an unanswered question leaves the global user as it was.
    tg_user_record user;
    const bool is_in = learn(target, out, tg_mtproto_build_users_get_self, tg_mtproto_parse_user_vector_first, user);
    if (is_in)
        tg_mtproto_logged_in_user = user;
    return is_in;
}

bool tg_login_had_taken_code(const tg_mtproto_request_target& target, std::FILE* out)
{
    tg_password_params account;
    return learn(target, out, tg_mtproto_build_account_get_password, tg_mtproto_parse_account_password_summary,
                 account) &&
           account.has_password;
}

tg_login_result tg_login_unexpected(const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report)
{
    tg_format(tg_mtproto_query_fail, "unexpected answer %08lx", answer.result_constructor);
    report.line("unexpected-result 0x%08lx", answer.result_constructor);
    return tg_login_result::failed;
}

tg_mtproto_rpc_result tg_login_inner_answer(const tg_mtproto_rpc_result& answer)
{
    // The body begins with the inner constructor, lowest byte first: 01 02 00 00 is 0x00000201,
    // and what follows becomes the new body. With fewer than 4 bytes the constructor is 0, which
    // `tg_login_conclude` reports as unexpected.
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
