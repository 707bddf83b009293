// How the two sides of a key exchange come to the same key: each sends g to the power of a
// secret number and raises what it gets to its own.
#pragma once

#include <cstdint>

#include "tg_mtproto_bigint.hpp"
#include "tg_mtproto_exchange_messages.hpp"
#include "tg_mtproto_message.hpp"

// The server's half.
struct tg_mtproto_server_dh_inner {
    std::uint32_t g = 0;
    tg_bigint dh_prime;
    std::uint32_t dh_prime_length = 0;  // as it was sent
    tg_bigint g_a;
    std::uint32_t g_a_length = 0;
    std::uint32_t server_time = 0;
};

// Both halves travel encrypted with a key that the nonces make.
tg_mtproto_aes_key_and_iv tg_mtproto_dh_tmp_aes(const tg_mtproto_nonces& nonces);
[[nodiscard]] bool tg_mtproto_decrypt_server_dh_inner_data(tg_bytes_in encrypted, const tg_mtproto_nonces& nonces,
                                                           tg_mtproto_server_dh_inner& inner);
// Whether the numbers are safe: the published prime, and a g_a that isn't near its ends.
[[nodiscard]] bool tg_mtproto_check_dh_params(const tg_mtproto_server_dh_inner& inner);

// Our half, encrypted.
struct tg_mtproto_client_dh {
    std::array<std::uint8_t, 352> buffer{};
    std::uint32_t length = 0;

    tg_bytes_in bytes() const { return tg_bytes_in(buffer).first(length); }
};
// The secret number is the caller's, as are 15 bytes of padding. False for numbers that aren't
// safe.
[[nodiscard]] bool tg_mtproto_build_client_dh_request(const tg_mtproto_server_dh_inner& inner,
                                                      const tg_mtproto_nonces& nonces, const tg_bigint& secret,
                                                      const tg_secret_bytes<15>& padding, tg_mtproto_client_dh& request,
                                                      tg_mtproto_auth_key& auth_key);
// Whether the server has come to the same key.
[[nodiscard]] bool tg_mtproto_verify_dh_gen_ok(const tg_mtproto_dh_gen_answer& answer, const tg_mtproto_nonces& nonces,
                                               const tg_mtproto_auth_key& auth_key);
