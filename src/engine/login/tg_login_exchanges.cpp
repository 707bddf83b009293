#include "tg_login_exchanges.hpp"

#include <algorithm>
#include <array>

#include "tg_console_ui.hpp"
#include "tg_display.hpp"
#include "tg_file.hpp"
#include "tg_future_tokens.hpp"
#include "tg_guard.hpp"
#include "tg_login_messages.hpp"
#include "tg_login_outcome.hpp"
#include "tg_login_requests.hpp"
#include "tg_mtproto_gzip.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"
#include "tg_secret.hpp"

tg_sent_code tg_mtproto_last_sent_code;

namespace {

using result = tg_login_result;

// When the last code was sent, by our clock.
std::int64_t sent_at;

bool are_given(const tg_mtproto_report& report, std::initializer_list<std::string_view> arguments)
{
    // The step may end before it asks for anything.
    tg_mtproto_query_fail.clear();
    const bool all = std::ranges::none_of(arguments, &std::string_view::empty);
    if (!all)
        report.line("invalid-arguments");
    return all;
}

// --- the code ---

// What the service has to be told with the code. The file has it on one line, since the next step may be
// another program's: "HASH" or "HASH email".
struct code_reference {
    tg_secret_text<160> hash;
    bool by_email = false;
};
constexpr std::string_view email_mark = " email";

bool load_code_reference(const char* path, code_reference& code, const tg_mtproto_report& report)
{
    tg_secret_text<160> content;
    const tg_file_status loaded = tg_file_read_text(path, content);
    std::string_view line = tg_mtproto_trim_line(content);
    code.by_email = line.ends_with(email_mark);
    if (code.by_email)
        line.remove_suffix(email_mark.size());
    code.hash = line;
    if (loaded != tg_file_status::ok)
        report.line("code-hash-load-failed (%s)", tg_file_status_name(loaded));
    else if (code.hash.empty())
        report.line("code-hash-empty");
    return !code.hash.empty();
}

bool save_code_hash(const char* path, const tg_mtproto_report& report)
{
    const bool by_email = tg_mtproto_last_sent_code.type == tg_id::auth_sentCodeTypeEmailCode;
    tg_secret_text<160> line;
    tg_format(line, "%s%s\n", tg_mtproto_last_sent_code.phone_code_hash, by_email ? email_mark : "");
    const tg_file_status saved = tg_file_write_text(path, line, tg_file_access::owner);
    if (saved == tg_file_status::ok)
        return true;
    report.line("code-hash-save-failed (%s)", tg_file_status_name(saved));
    tg_mtproto_query_fail = tg_login_not_saved;
    return false;
}

bool read_sent_code(const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report)
{
    constexpr std::array expected{tg_id::auth_sentCode, tg_id::auth_sentCodePaymentRequired,
                                  tg_id::auth_sentCodeSuccess};
    if (std::ranges::find(expected, answer.result_constructor) == expected.end()) {
        tg_login_unexpected(answer, report);
        return false;
    }
    tg_sent_code code;
    if (tg_mtproto_parse_auth_sent_code(answer, code) != tg_mtproto_tl_status::ok || code.phone_code_hash.empty()) {
        report.line("sent-code-parse-failed");
        return false;
    }
    tg_mtproto_last_sent_code = code;
    sent_at = tg_platform_milliseconds();
    if (code.answer == tg_id::auth_sentCodePaymentRequired)
        tg_mtproto_query_fail = tg_login_needs_payment;
    else if (code.type == tg_id::auth_sentCodeTypeSetUpEmailRequired)
        tg_mtproto_query_fail = tg_login_needs_email;
    else
        return true;
    report.line("no-code-comes (%s)", tg_mtproto_query_fail);
    return false;
}

result tell_sent_code(std::FILE* out, const tg_wording& text)
{
    tg_console_ui_say(out, text);
    tg_mtproto_print_login_code_hint(out, tg_mtproto_last_sent_code);
    return result::done;
}

// The data centre of a number that belongs to another one. The second word is for a number that has no
// account yet.
std::optional<std::uint32_t> moved_to(std::string_view error)
{
    constexpr std::uint32_t largest = 215;  // more wouldn't fit into an exit status
    if ((!tg_take_piece(error, "PHONE_MIGRATE_") && !tg_take_piece(error, "NETWORK_MIGRATE_")) ||
        error.starts_with('0'))
        return std::nullopt;
    const std::optional<std::uint32_t> dc = tg_parse_decimal_ulong(error);
    return dc && *dc <= largest ? dc : std::nullopt;
}

// Whether a refusal to send the code again has words of its own.
bool tell_why_not_again(std::FILE* out, std::string_view error)
{
    constexpr std::string_view flood = "FLOOD_WAIT_";
    if (error == "SEND_CODE_UNAVAILABLE")
        tg_console_ui_say(out, {2063, "Resend failed: no other way to send it\n"});
    else if (error == "PHONE_CODE_EXPIRED")
        tg_console_ui_say(out, {2064, "Resend failed: the code expired, press ESC\n"});
    else if (error.starts_with(flood))
        tg_console_ui_say(out, {2065, "Resend failed: too many tries, wait %.10s s\n"}, error.substr(flood.size()));
    else
        return false;
    return true;
}

// The steps that answer to a code: on the saved key, which is saved again.
bool ask(const tg_mtproto_request_target& target, tg_bytes_in request, tg_mtproto_rpc_result& answer,
         const tg_mtproto_report& report, const tg_login_manner& manner)
{
    tg_login_connection connection(target, report, manner);
    return connection.ask(request, answer) && connection.save();
}

constexpr tg_login_manner with_dots{.dots = tg_login_dots::all};

}  // namespace

std::uint32_t tg_mtproto_sent_code_resend_wait()
{
    const std::int64_t passed = (tg_platform_milliseconds() - sent_at) / 1000;
    const std::int64_t wait = tg_mtproto_last_sent_code.timeout.value_or(0);
    return passed < wait ? static_cast<std::uint32_t>(wait - passed) : 0;
}

result tg_mtproto_auth_send_code(const tg_mtproto_request_target& target, std::string_view api_hash,
                                 std::string_view phone, const char* code_hash_file, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.sendCode"};
    const tg_api_credentials api{tg_parse_decimal_ulong(target.api_id).value_or(0), api_hash};
    tg_future_tokens tokens;
    const std::span<const tg_bytes_in> offered = tokens.offer();
    const tg_secret_request<2560> request(tg_mtproto_build_auth_send_code, phone, api, offered);

    tg_login_connection connection(target, report, {.key = tg_login_key::made_new, .dots = tg_login_dots::all});
    tg_mtproto_rpc_result answer;
    if (!connection.ask(request, answer) || !tg_mtproto_unpack_gzip_result(answer, report))
        return result::failed;
    if (const std::optional<tg_mtproto_rpc_error> error = tg_mtproto_parse_rpc_error(answer)) {
        tg_mtproto_query_fail = error->text;
        if (const std::optional<std::uint32_t> dc = moved_to(error->text))
            return tg_login_moves(*dc);
    }
    if (!tg_mtproto_open_answer(answer, report)) {
        if (offered.empty() || tg_mtproto_query_fail != "SESSION_PASSWORD_NEEDED" || !connection.save())
            return result::failed;
        tg_console_ui_say(out, {2060, "Telegram knows this computer: no code needed.\n"});
        return result::password_needed;
    }
    if (answer.result_constructor == tg_id::auth_sentCodeSuccess) {
        if (tg_login_conclude(tg_login_inner_answer(answer), report) != result::done || !connection.save())
            return result::failed;
        tg_console_ui_say(out, {2061, "Telegram knows this computer: signed in without a code.\n"});
        return result::computer_known;
    }
    if (!read_sent_code(answer, report) || !connection.save() || !save_code_hash(code_hash_file, report))
        return result::failed;
    return tell_sent_code(out, {2062, "Login code sent.\n"});
}

result tg_mtproto_auth_resend_code(const tg_mtproto_request_target& target, std::string_view phone,
                                   const char* code_hash_file, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.resendCode"};
    code_reference sent;
    if (!are_given(report, {phone}) || !load_code_reference(code_hash_file, sent, report))
        return result::failed;
    const tg_secret_request<512> request(tg_mtproto_build_auth_resend_code, phone, sent.hash);
    tg_mtproto_rpc_result answer;
    if (!ask(target, request, answer, report, with_dots) || !tg_mtproto_unpack_gzip_result(answer, report))
        return result::failed;
    if (const std::optional<tg_mtproto_rpc_error> error = tg_mtproto_parse_rpc_error(answer)) {
        tg_mtproto_query_fail = error->text;
        if (tell_why_not_again(out, error->text))
            return result::failed;
    }
    if (!tg_mtproto_open_answer(answer, report) || !read_sent_code(answer, report) ||
        !save_code_hash(code_hash_file, report))
        return result::failed;
    return tell_sent_code(out, {2066, "Login code sent again.\n"});
}

result tg_mtproto_auth_sign_in(const tg_mtproto_request_target& target, std::string_view phone,
                               const char* code_hash_file, std::string_view code, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.signIn"};
    code_reference sent;
    if (!are_given(report, {phone, code}) || !load_code_reference(code_hash_file, sent, report))
        return result::failed;
    // It may be words, in the letters of this system.
    std::array<char, 256> typed;
    const tg_at_scope_end forget_code([&typed] { tg_wipe(typed.data(), typed.size()); });
    const tg_secret_request<512> request(tg_mtproto_build_auth_sign_in, phone, sent.hash,
                                         tg_mtproto_text_to_send(code, typed), sent.by_email);
    tg_mtproto_rpc_result answer;
    if (!ask(target, request, answer, report, with_dots))
        return result::failed;
    if (tg_mtproto_open_answer(answer, report))
        return tg_login_conclude(answer, report, "signup-required; run --mtproto-auth-sign-up");
    if (tg_login_needs_password())
        return result::password_needed;
    if (tg_login_refused_with({"PHONE_CODE_EXPIRED"})) {
        if (tg_login_had_concluded(target, out))
            return result::done;
        if (tg_login_had_taken_code(target, out))
            return result::password_needed;
    }
    return tg_login_refused_with({"PHONE_CODE_INVALID", "PHONE_CODE_EMPTY", "PHONE_CODE_EXPIRED"}) ? result::wrong_code
                                                                                                   : result::failed;
}

result tg_mtproto_auth_sign_up(const tg_mtproto_request_target& target, std::string_view phone,
                               const char* code_hash_file, std::string_view first_name, std::string_view last_name,
                               std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.signUp"};
    code_reference sent;
    if (!are_given(report, {phone, first_name}) || !load_code_reference(code_hash_file, sent, report))
        return result::failed;
    std::array<char, 256> first;
    std::array<char, 256> last;
    const tg_secret_request<512> request(tg_mtproto_build_auth_sign_up, phone, sent.hash,
                                         tg_mtproto_text_to_send(first_name, first),
                                         tg_mtproto_text_to_send(last_name, last));
    tg_mtproto_rpc_result answer;
    if (!ask(target, request, answer, report, {.packet_limit = 32, .idle_limit = 20}))
        return result::failed;
    const bool is_in = tg_mtproto_open_answer(answer, report)
                           ? tg_login_conclude(answer, report, "signup-still-required") == result::done
                           : tg_login_refused_with({"PHONE_CODE_EXPIRED", "PHONE_NUMBER_OCCUPIED"}) &&
                                 tg_login_had_concluded(target, out);
    if (!is_in)
        return result::failed;
    report.line("signed up");
    report.line("auth state updated");
    return result::done;
}
