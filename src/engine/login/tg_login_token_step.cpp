// Logging in with a QR code.
#include "tg_login_outcome.hpp"
#include "tg_login_requests.hpp"
#include "tg_scan.hpp"

// With an empty `import` it asks for a token to show, otherwise it hands that token in. The kind
// of the answer then decides between showing a token, taking one to another data centre, and being
// logged in.
tg_login_result tg_mtproto_auth_qr_step(const tg_mtproto_request_target& target, std::string_view api_hash,
                                        tg_login_key key, tg_bytes_in import, tg_login_token& token, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.loginToken"};
    if (import.empty() && api_hash.empty()) {
        report.line("invalid-arguments");
        return tg_login_result::failed;
    }
    // An id that isn't a decimal number becomes 0.
    const tg_api_credentials api{tg_parse_decimal_ulong(target.api_id).value_or(0), api_hash};
    using request_bytes = tg_secret_request<320>;
    // Has to be complete before `token` is emptied below: after a scan the wizard passes the same
    // token as `import` and as the place for the answer.
    const request_bytes request = import.empty() ? request_bytes(tg_mtproto_build_auth_export_login_token, api)
                                                 : request_bytes(tg_mtproto_build_auth_import_login_token, import);

    // The token to import may be the caller's last one.
    token = {};
    tg_login_connection connection(target, report, {.key = key, .dots = tg_login_dots::asking});
    tg_mtproto_rpc_result answer;
    if (!connection.ask(request, answer)) {
        // A scan counts once, and only the answer to it may be lost.
        const bool may_be_in = !import.empty() && connection.save();
        return may_be_in && tg_login_had_concluded(target, out) ? tg_login_result::done : tg_login_result::failed;
    }
    if (!connection.save())
        return tg_login_result::failed;
    // An account with a cloud password answers the scan with an error. That one isn't a failure
    // but leads to the password step.
    if (!tg_mtproto_open_answer(answer, report))
        return tg_login_needs_password() ? tg_login_result::password_needed : tg_login_result::failed;
    if (tg_mtproto_parse_login_token(answer, token) != tg_mtproto_tl_status::ok)
        return tg_login_unexpected(answer, report);
    switch (token.answer) {
        case tg_id::auth_loginToken:
            return tg_login_result::show_token;
        case tg_id::auth_loginTokenMigrateTo:
            return tg_login_result::import_token;
        default:
            // What remains carries the authorization inside, behind a constructor of its own, so
            // that is unwrapped first.
            return tg_login_conclude(tg_login_inner_answer(answer), report);
    }
}
