// The cloud password: proving it, and getting in without it.
#include <array>

#include "tg_account_requests.hpp"
#include "tg_console_ui.hpp"
#include "tg_display.hpp"
#include "tg_guard.hpp"
#include "tg_login_outcome.hpp"
#include "tg_login_requests.hpp"
#include "tg_mtproto_exchange.hpp"
#include "tg_platform.hpp"

namespace {

using result = tg_login_result;

// Counted as typed, before the conversion to UTF-8.
constexpr std::size_t longest_password = 511;
// Counted after the conversion: 200 letters that take two bytes each make 400, which is over this
// limit though within the other one.
constexpr std::size_t longest_provable = 256;  // in UTF-8

// Shows a dot now and then while the key is computed.
class progress_dots {
public:
    explicit progress_dots(std::FILE* out)
    {
        stream = out;
        // The lambda captures nothing and finds the stream in the static member. That is why there
        // may be one object of this class at a time, and why `stream` is set before the hook.
        tg_mtproto_set_progress_hook([] { tg_mtproto_login_phase(stream); });
    }
    progress_dots(const progress_dots&) = delete;
    progress_dots& operator=(const progress_dots&) = delete;
    ~progress_dots()
    {
        // The hook goes first: called after `stream` is cleared, it would print to a null stream.
        tg_mtproto_set_progress_hook(nullptr);
        tg_print(stream, "\n");
        stream = nullptr;
    }

private:
    static inline std::FILE* stream = nullptr;
};

// As Telegram knows it. A password that was typed on the console is display text, where a letter
// has one byte in place of up to three.
using utf8_password = tg_secret_text<3 * longest_password + 1>;
utf8_password in_utf8(std::string_view password)
{
    std::array<char, utf8_password::capacity() + 1> converted;
    // Runs on the way out, when the returned text has already been made from the buffer, so no
    // readable copy of the password stays on the stack.
    const tg_at_scope_end wipe([&] { tg_wipe(converted.data(), converted.size()); });
    return utf8_password(tg_mtproto_text_to_send(password, converted));
}

// Asks what the account's password is to be checked with.
bool fetch(tg_login_connection& connection, tg_password_params& account, const tg_mtproto_report& report)
{
    const tg_request<16> request(tg_mtproto_build_account_get_password);
    tg_mtproto_rpc_result answer;
    if (!connection.ask(request, answer))
        return false;
    // After an error the caller stops, so the connection is saved here. After a good answer saving
    // is left to the caller, who has more to do on the same connection.
    if (answer.is_error())
        (void)connection.save();
    if (!tg_mtproto_open_answer(answer, report))
        return false;
    if (tg_mtproto_parse_account_password_summary(answer, account) == tg_mtproto_tl_status::ok)
        return true;
    report.line("password-parse-failed constructor 0x%08lx", answer.result_constructor);
    return false;
}

// Seconds on a fast machine, half an hour on a slow one.
bool derive_key(const tg_password_params& account, std::string_view password, tg_mtproto_srp_state& key,
                const tg_mtproto_report& report)
{
    constexpr std::size_t secret_length = 32;
    tg_bigint secret;
    // The secret takes the last 32 bytes of the big number, its low end.
    const tg_bytes_out drawn = tg_bytes_out(secret).last(secret_length);
    if (!tg_platform_random_bytes(drawn)) {
        report.line("secure-rng-unavailable");
        return false;
    }
    // Sets the highest of the 256 bits, so that the secret has its full length whatever was drawn:
    // a first byte of 0x05 becomes 0x85.
    drawn.front() |= 0x80;
    tg_console_ui_say(report.log, {2067, "Verifying password"});
    // The lambda ends the life of `dots` as soon as the key is computed. So the hook is gone and
    // the line of dots is finished before a failure is reported.
    const bool derived = [&] {
        const progress_dots dots(report.log);
        return tg_mtproto_srp_prepare(account.parameters(), tg_bytes_of(in_utf8(password)), secret, key);
    }();
    if (!derived)
        report.line("srp-proof-build-failed");
    return derived;
}

}  // namespace

// The account's parameters are fetched twice. The first set serves to derive the key, which is the
// slow part. The second, fetched when the key is ready, brings the challenge and the `srp_id` that
// the proof is made for. The proof itself is quick, so the service gets it while that challenge is
// fresh.
result tg_mtproto_auth_check_password_text(const tg_mtproto_request_target& target, std::string_view password,
                                           std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.checkPassword"};
    // 511 bytes pass and 512 don't. Neither an empty password nor one that is too long causes a
    // connection.
    if (password.empty() || password.size() > longest_password) {
        report.line("password-invalid");
        return result::failed;
    }
    tg_login_connection connection(target, report);
    tg_password_params account;
    if (!fetch(connection, account, report))
        return result::failed;
    if (!account.has_password || account.algorithm == 0) {
        if (!connection.save())
            return result::failed;
        // The service doesn't name him here.
        tg_mtproto_logged_in_user = {};
        report.line("no password required");
        report.line("auth state updated");
        return result::done;
    }

    // No connection would live as long as this takes on a slow machine, nor would the challenge.
    tg_mtproto_srp_state key;
    if (!connection.save())
        return result::failed;
    // Whoever pasted something else by mistake may try again.
    if (!derive_key(account, password, key, report))
        return in_utf8(password).size() > longest_provable ? result::wrong_password : result::failed;
    tg_console_ui_say(out, {2068, "Key ready. Asking Telegram to check it.\n"});
    if (!fetch(connection, account, report))
        return result::failed;
    // The key fits the parameters of the first fetch. If the password was changed during the
    // computation, the second set is another, and a proof from the old key could not match.
    if (!tg_mtproto_srp_same_password(key, account.parameters())) {
        tg_console_ui_say(out, {2069,
                                "The account's password changed while this one was being checked. Sign in again with "
                                "the new one.\n"});
        // No request has failed here, so the reason is set by hand. With it `tg_login_is_over` is
        // true, and the wizard starts again with the number instead of asking for the password
        // once more.
        tg_mtproto_query_fail = "AUTH_RESTART";
        return result::failed;
    }
    tg_mtproto_srp_proof proof;
    if (!tg_mtproto_srp_finish(key, account.parameters(), proof)) {
        report.line("srp-proof-build-failed");
        return result::failed;
    }

    const tg_secret_request<512> request(tg_mtproto_build_auth_check_password_srp,
                                         tg_password_answer{account.srp_id, proof.public_value, proof.m1});
    tg_mtproto_rpc_result answer;
    // A login that can't be saved counts as failed even when the service has accepted the proof.
    if (!connection.ask(request, answer) || !connection.save())
        return result::failed;
    if (tg_mtproto_open_answer(answer, report))
        return tg_login_conclude(answer, report);
    // Just this error invites another try with a different password. Any other one leaves its
    // reason in `tg_mtproto_query_fail`.
    return tg_login_refused_with({"PASSWORD_HASH_INVALID"}) ? result::wrong_password : result::failed;
}

result tg_mtproto_auth_recovery_request(const tg_mtproto_request_target& target, tg_utf8_text<128>& email_pattern,
                                        std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.requestPasswordRecovery"};
    // Emptied first, so that no earlier pattern is left when the request fails.
    email_pattern.clear();
    const tg_request<16> request(tg_mtproto_build_auth_request_password_recovery);
    tg_login_connection connection(target, report);
    tg_mtproto_rpc_result answer;
    if (!connection.ask(request, answer) || !connection.save())
        return result::failed;
    // `refused` stands for an error that the service itself has sent, `failed` for an answer that
    // could not be opened.
    if (!tg_mtproto_open_answer(answer, report))
        return answer.is_error() ? result::refused : result::failed;
    return tg_mtproto_parse_password_recovery(answer, email_pattern) == tg_mtproto_tl_status::ok ? result::done
                                                                                                 : result::failed;
}

result tg_mtproto_auth_recovery_finish(const tg_mtproto_request_target& target, std::string_view code, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.recoverPassword"};
    const tg_secret_request<528> request(tg_mtproto_build_auth_recover_password, code);
    tg_login_connection connection(target, report);
    tg_mtproto_rpc_result answer;
    if (!connection.ask(request, answer) || !connection.save())
        return result::failed;
    if (tg_mtproto_open_answer(answer, report))
        return tg_login_conclude(answer, report);
    // These errors can also come when the code was taken by an earlier try whose answer got lost,
    // as a code counts once. So the service is asked who is logged in before the code is called
    // wrong.
    if (tg_login_refused_with({"CODE_INVALID", "CODE_EMPTY", "PASSWORD_RECOVERY_EXPIRED"}))
        return tg_login_had_concluded(target, out) ? result::done : result::wrong_code;
    return answer.is_error() ? result::refused : result::failed;
}
