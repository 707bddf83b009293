// What the service answers while somebody logs in or out.
#pragma once

#include <optional>

#include "tg_api_objects.hpp"
#include "tg_mtproto_srp.hpp"
#include "tg_user.hpp"

// How a code was sent, and what can be asked for when it doesn't come.
struct tg_sent_code {
    std::uint32_t answer = 0;  // the answer's constructor
    std::uint32_t type = 0;    // the way that the code takes, as its constructor
    std::optional<std::uint32_t> length;
    std::optional<std::uint32_t> timeout;  // in seconds, before the next way may be asked for
    std::optional<std::uint32_t> next_type;
    tg_utf8_text<128> phone_code_hash;

    // All others are digits.
    bool is_word() const
    {
        return type == tg_id::auth_sentCodeTypeSmsWord || type == tg_id::auth_sentCodeTypeSmsPhrase;
    }
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_auth_sent_code(const tg_mtproto_rpc_result& answer,
                                                                   tg_sent_code& code);

// Whether somebody is logged in by this answer, or has to sign up first.
constexpr bool tg_mtproto_is_auth_authorization_constructor(std::uint32_t constructor)
{
    return constructor == tg_id::auth_authorization || constructor == tg_id::auth_authorizationSignUpRequired;
}

// Whom an authorization lets in.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_logged_in_user(const tg_mtproto_rpc_result& authorization,
                                                                   tg_user_record& user);

// With it the next login needs no code. Empty when the answer has none.
using tg_future_auth_token = tg_bounded_bytes<255>;
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_future_auth_token(const tg_mtproto_rpc_result& authorization,
                                                                      tg_future_auth_token& token);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_logged_out_token(const tg_mtproto_rpc_result& answer,
                                                                     tg_future_auth_token& token);

// A login on its way to another data centre. Whoever has it can log in there.
struct tg_exported_authorization {
    std::uint64_t id = 0;
    tg_bounded_bytes<512> bytes;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_exported_authorization(const tg_mtproto_rpc_result& answer,
                                                                           tg_exported_authorization& login);

// --- the cloud password ---

struct tg_password_params {
    bool has_recovery = false;
    bool has_secure_values = false;
    bool has_password = false;
    std::uint32_t algorithm = 0;  // as its constructor; what follows is that of the known one
    std::uint32_t g = 0;
    std::uint64_t srp_id = 0;
    tg_bounded_bytes<256> salt1;
    tg_bounded_bytes<256> salt2;
    tg_bounded_bytes<256> p;
    tg_bounded_bytes<256> srp_b;

    // For the proof. The bytes are those of this record.
    tg_mtproto_srp_parameters parameters() const { return {algorithm, g, p, salt1, salt2, srp_b}; }
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_account_password_summary(const tg_mtproto_rpc_result& answer,
                                                                             tg_password_params& password);
// Where the mail with the recovery code went, as far as the service tells.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_password_recovery(const tg_mtproto_rpc_result& answer,
                                                                      tg_utf8_text<128>& email_pattern);

// --- with a QR code ---

struct tg_login_token {
    std::uint32_t answer = 0;         // the answer's constructor
    std::uint32_t expires = 0;        // of a token to show
    std::uint32_t dc = 0;             // where a token has to be imported
    std::uint32_t authorization = 0;  // the constructor of what a login ended with
    tg_bounded_bytes<144> token;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_login_token(const tg_mtproto_rpc_result& answer,
                                                                tg_login_token& token);
// What the code shows. Whoever has it can log in.
tg_secret_text<256> tg_mtproto_login_token_url(tg_bytes_in token);
