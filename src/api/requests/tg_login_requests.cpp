#include "tg_login_requests.hpp"

#include "tg_api_ids.hpp"

namespace {

constexpr std::uint32_t no_flags = 0;

}  // namespace

tg_mtproto_tl_status tg_mtproto_build_auth_send_code(tg_mtproto_tl_writer& out, std::string_view phone,
                                                     const tg_api_credentials& api, std::span<const tg_bytes_in> tokens)
{
    std::optional<tg_tl_list<tg_bytes_in>> logout_tokens;
    if (!tokens.empty())
        logout_tokens = {tokens};
    return tg_mtproto_tl_write(out, tg_id::auth_sendCode, tg_tl_needed(phone), api.id, tg_tl_needed(api.hash),
                               tg_id::codeSettings, tg_tl_flag(6, logout_tokens), logout_tokens);
}

tg_mtproto_tl_status tg_mtproto_build_auth_resend_code(tg_mtproto_tl_writer& out, std::string_view phone,
                                                       std::string_view code_hash)
{
    return tg_mtproto_tl_write(out, tg_id::auth_resendCode, no_flags, tg_tl_needed(phone), tg_tl_needed(code_hash));
}

tg_mtproto_tl_status tg_mtproto_build_auth_sign_in(tg_mtproto_tl_writer& out, std::string_view phone,
                                                   std::string_view code_hash, std::string_view code, bool by_email)
{
    return tg_mtproto_tl_write(out, tg_id::auth_signIn, tg_tl_flag(0, !by_email) | tg_tl_flag(1, by_email),
                               tg_tl_needed(phone), tg_tl_needed(code_hash),
                               tg_tl_when(by_email, tg_id::emailVerificationCode), tg_tl_needed(code));
}

tg_mtproto_tl_status tg_mtproto_build_auth_sign_up(tg_mtproto_tl_writer& out, std::string_view phone,
                                                   std::string_view code_hash, std::string_view first_name,
                                                   std::string_view last_name)
{
    constexpr std::uint32_t no_joined_notifications = tg_tl_flag(0, true);
    return tg_mtproto_tl_write(out, tg_id::auth_signUp, no_joined_notifications, tg_tl_needed(phone),
                               tg_tl_needed(code_hash), tg_tl_needed(first_name), last_name);
}

tg_mtproto_tl_status tg_mtproto_build_auth_check_password_srp(tg_mtproto_tl_writer& out,
                                                              const tg_password_answer& answer)
{
    if (answer.a.empty())
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::auth_checkPassword, tg_id::inputCheckPasswordSRP, answer.srp_id, answer.a,
                               tg_bytes_in(answer.m1));
}

tg_mtproto_tl_status tg_mtproto_build_auth_check_password_empty(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::auth_checkPassword, tg_id::inputCheckPasswordEmpty);
}

tg_mtproto_tl_status tg_mtproto_build_auth_request_password_recovery(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::auth_requestPasswordRecovery);
}

tg_mtproto_tl_status tg_mtproto_build_auth_recover_password(tg_mtproto_tl_writer& out, std::string_view code)
{
    return tg_mtproto_tl_write(out, tg_id::auth_recoverPassword, no_flags, tg_tl_needed(code));
}

tg_mtproto_tl_status tg_mtproto_build_auth_export_login_token(tg_mtproto_tl_writer& out, const tg_api_credentials& api)
{
    const tg_tl_list<std::uint64_t> no_other_accounts;
    return tg_mtproto_tl_write(out, tg_id::auth_exportLoginToken, api.id, tg_tl_needed(api.hash), no_other_accounts);
}

tg_mtproto_tl_status tg_mtproto_build_auth_import_login_token(tg_mtproto_tl_writer& out, tg_bytes_in token)
{
    if (token.empty())
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::auth_importLoginToken, token);
}

tg_mtproto_tl_status tg_mtproto_build_auth_export_authorization(tg_mtproto_tl_writer& out, std::uint32_t dc)
{
    return tg_mtproto_tl_write(out, tg_id::auth_exportAuthorization, dc);
}

tg_mtproto_tl_status tg_mtproto_build_auth_import_authorization(tg_mtproto_tl_writer& out, std::uint64_t id,
                                                                tg_bytes_in bytes)
{
    return tg_mtproto_tl_write(out, tg_id::auth_importAuthorization, id, bytes);
}

tg_mtproto_tl_status tg_mtproto_build_auth_log_out(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::auth_logOut);
}

tg_mtproto_tl_status tg_mtproto_build_auth_reset_authorizations(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::auth_resetAuthorizations);
}
