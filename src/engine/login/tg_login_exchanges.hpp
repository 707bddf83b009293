// The steps of a login. Each has a connection of its own, saves the authorization file of its
// target and tells on a line what went wrong; `tg_mtproto_query_fail` keeps the reason, as
// `tg_mtproto_login_failure_text` words it. The target's context isn't used.
//
//   send the code -> perhaps send it again -> sign in, or sign up -> perhaps the password
//   show a QR code, again and again -> perhaps import its token elsewhere -> perhaps the password
#pragma once

#include <cstdio>
#include <optional>

#include "tg_login_answers.hpp"
#include "tg_login_connection.hpp"

// What the next step is. Single commands end with these numbers. Above 40 the phone number
// belongs to another data centre: 40 and its id.
enum class tg_login_result : int {
    done = 0,
    refused = 1,  // a password can't be recovered, for instance
    failed = 2,
    password_needed = 4,
    wrong_code = 5,
    wrong_password = 6,
    show_token = 7,
    import_token = 8,
    computer_known = 9,  // signed in, without a code
};
constexpr tg_login_result tg_login_moves(std::uint32_t dc)
{
    return static_cast<tg_login_result>(40 + dc);
}
constexpr std::optional<std::uint32_t> tg_login_moved_to(tg_login_result result)
{
    const int dc = static_cast<int>(result) - 40;
    return dc > 0 ? std::optional(static_cast<std::uint32_t>(dc)) : std::nullopt;
}

// Whom the last login has let in; nobody when the service didn't say.
extern tg_user_record tg_mtproto_logged_in_user;
// Its last step, where it was kept in a file of its own (`tg_login_key_file`): that takes the old login's place, and
// what another person has left in the drawer goes, unless no lists are named: then the login isn't the drawer's. False
// when it can't be written; then all stays as it was.
[[nodiscard]] bool tg_login_take_place(const char* auth_file, const char* peer_cache_file);

// How the last code was sent.
extern tg_sent_code tg_mtproto_last_sent_code;
// The seconds that are left before it may be asked for in the next way.
std::uint32_t tg_mtproto_sent_code_resend_wait();

// Makes a new authorization key. The phone number is digits alone.
[[nodiscard]] tg_login_result tg_mtproto_auth_send_code(const tg_mtproto_request_target& target,
                                                        std::string_view api_hash, std::string_view phone,
                                                        const char* code_hash_file, std::FILE* out);
[[nodiscard]] tg_login_result tg_mtproto_auth_resend_code(const tg_mtproto_request_target& target,
                                                          std::string_view phone, const char* code_hash_file,
                                                          std::FILE* out);
[[nodiscard]] tg_login_result tg_mtproto_auth_sign_in(const tg_mtproto_request_target& target, std::string_view phone,
                                                      const char* code_hash_file, std::string_view code,
                                                      std::FILE* out);
[[nodiscard]] tg_login_result tg_mtproto_auth_sign_up(const tg_mtproto_request_target& target, std::string_view phone,
                                                      const char* code_hash_file, std::string_view first_name,
                                                      std::string_view last_name, std::FILE* out);

// One look at a login with a QR code. With a token to import the hash isn't needed.
[[nodiscard]] tg_login_result tg_mtproto_auth_qr_step(const tg_mtproto_request_target& target,
                                                      std::string_view api_hash, tg_login_key key, tg_bytes_in import,
                                                      tg_login_token& token, std::FILE* out);

// The cloud password, up to 511 bytes. Takes from seconds to half an hour.
[[nodiscard]] tg_login_result tg_mtproto_auth_check_password_text(const tg_mtproto_request_target& target,
                                                                  std::string_view password, std::FILE* out);
// Has a code sent by mail, to an address that looks like the pattern.
[[nodiscard]] tg_login_result tg_mtproto_auth_recovery_request(const tg_mtproto_request_target& target,
                                                               tg_utf8_text<128>& email_pattern, std::FILE* out);
// A code that isn't accepted is `wrong_code`. `done` also means that the account has no cloud
// password any more.
[[nodiscard]] tg_login_result tg_mtproto_auth_recovery_finish(const tg_mtproto_request_target& target,
                                                              std::string_view code, std::FILE* out);
