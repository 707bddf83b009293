// Requests around logging in and out.
#pragma once

#include <span>

#include "tg_mtproto_tl.hpp"

struct tg_api_credentials {
    std::uint32_t id = 0;
    std::string_view hash = {};
};

// Tokens of earlier logins spare the user the code.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_send_code(tg_mtproto_tl_writer& out, std::string_view phone,
                                                                   const tg_api_credentials& api,
                                                                   std::span<const tg_bytes_in> tokens = {});
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_resend_code(tg_mtproto_tl_writer& out, std::string_view phone,
                                                                     std::string_view code_hash);
// A code that came by email has a field of its own.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_sign_in(tg_mtproto_tl_writer& out, std::string_view phone,
                                                                 std::string_view code_hash, std::string_view code,
                                                                 bool by_email);
// The user's contacts aren't told. The last name may be empty.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_sign_up(tg_mtproto_tl_writer& out, std::string_view phone,
                                                                 std::string_view code_hash,
                                                                 std::string_view first_name,
                                                                 std::string_view last_name);

// What proves the cloud password.
struct tg_password_answer {
    std::uint64_t srp_id = 0;
    tg_bytes_in a;
    std::span<const std::uint8_t, 32> m1;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_check_password_srp(tg_mtproto_tl_writer& out,
                                                                            const tg_password_answer& answer);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_check_password_empty(tg_mtproto_tl_writer& out);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_request_password_recovery(tg_mtproto_tl_writer& out);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_recover_password(tg_mtproto_tl_writer& out,
                                                                          std::string_view code);

// With a QR code.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_export_login_token(tg_mtproto_tl_writer& out,
                                                                            const tg_api_credentials& api);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_import_login_token(tg_mtproto_tl_writer& out,
                                                                            tg_bytes_in token);

// At another data centre, with what the account's own one exported for it.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_export_authorization(tg_mtproto_tl_writer& out,
                                                                              std::uint32_t dc);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_import_authorization(tg_mtproto_tl_writer& out,
                                                                              std::uint64_t id, tg_bytes_in bytes);

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_log_out(tg_mtproto_tl_writer& out);
// On all other devices.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_auth_reset_authorizations(tg_mtproto_tl_writer& out);
