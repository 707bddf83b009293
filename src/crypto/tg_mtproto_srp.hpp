// Proves to the service that the user knows the account's cloud password, without telling it.
//
// The slow half depends on the password alone and needs no connection; the quick one answers
// the challenge of an answer that has just come.
#pragma once

#include <cstdint>

#include "tg_mtproto_bigint.hpp"
#include "tg_mtproto_crypto.hpp"

// The only way of keeping passwords that the service uses: SHA-256 around 100,000 rounds of
// PBKDF2 with HMAC-SHA512.
inline constexpr std::uint32_t tg_mtproto_srp_algorithm = 0x3a912d4a;

// What the service tells of the account's password. The bytes belong to the caller.
struct tg_mtproto_srp_parameters {
    std::uint32_t algorithm = 0;  // its constructor; 0 when there is none
    std::uint32_t g = 0;
    tg_bytes_in p;
    tg_bytes_in salt1;
    tg_bytes_in salt2;
    tg_bytes_in challenge;  // srp_B
};

// What a password and a secret number make of the parameters.
struct tg_mtproto_srp_state {
    tg_bigint p;
    tg_bigint g;
    tg_bigint k;
    tg_bigint v;
    tg_bigint secret;        // a
    tg_bigint public_value;  // A
    tg_secret_bytes<32> x;
    tg_sha256_digest salt1_hash{};
    tg_sha256_digest salt2_hash{};
};

struct tg_mtproto_srp_proof {
    tg_bigint public_value;  // A
    tg_secret_bytes<32> m1;
};

// Takes many seconds on AmigaOS, with a progress tick now and then. False, with the state as it
// was, for parameters that can't be right, a password of more than 256 bytes or a secret of 0.
[[nodiscard]] bool tg_mtproto_srp_prepare(const tg_mtproto_srp_parameters& parameters, tg_bytes_in password,
                                          const tg_bigint& secret, tg_mtproto_srp_state& state);
// Whether the state still fits: the password may have been changed on another device.
[[nodiscard]] bool tg_mtproto_srp_same_password(const tg_mtproto_srp_state& state,
                                                const tg_mtproto_srp_parameters& parameters);
[[nodiscard]] bool tg_mtproto_srp_finish(const tg_mtproto_srp_state& state, const tg_mtproto_srp_parameters& parameters,
                                         tg_mtproto_srp_proof& proof);
// Both halves at once.
[[nodiscard]] bool tg_mtproto_srp_make_proof(const tg_mtproto_srp_parameters& parameters, tg_bytes_in password,
                                             const tg_bigint& secret, tg_mtproto_srp_proof& proof);
