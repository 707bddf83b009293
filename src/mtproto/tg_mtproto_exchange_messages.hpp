// What the two sides of a key exchange say to each other, without encryption as yet.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "tg_bytes.hpp"
#include "tg_secret.hpp"

inline constexpr std::uint32_t tg_req_pq_multi = 0xbe7e8ef1;
inline constexpr std::uint32_t tg_res_pq = 0x05162463;
inline constexpr std::uint32_t tg_p_q_inner_data_dc = 0xa9f55f95;
inline constexpr std::uint32_t tg_req_dh_params = 0xd712e4be;
inline constexpr std::uint32_t tg_server_dh_params_ok = 0xd0e8075c;
inline constexpr std::uint32_t tg_server_dh_inner_data = 0xb5890dba;
inline constexpr std::uint32_t tg_client_dh_inner_data = 0x6643b654;
inline constexpr std::uint32_t tg_set_client_dh_params = 0xf5045f1f;
inline constexpr std::uint32_t tg_dh_gen_ok = 0x3bcbf734;
inline constexpr std::uint32_t tg_dh_gen_retry = 0x46dc1fb9;
inline constexpr std::uint32_t tg_dh_gen_fail = 0xa69dae02;

using tg_mtproto_nonce = std::array<std::uint8_t, 16>;

// The random numbers that tell one exchange from all others. Only the last one is secret.
struct tg_mtproto_nonces {
    tg_mtproto_nonce nonce{};
    tg_mtproto_nonce server_nonce{};
    tg_secret_bytes<32> new_nonce;
};

// Each reader takes a whole message and gives nothing when it isn't exactly what it should be.
// Bytes in the results point into the message.

struct tg_mtproto_res_pq {
    tg_mtproto_nonce nonce{};
    tg_mtproto_nonce server_nonce{};
    tg_bytes_in pq;
    std::array<std::uint64_t, 8> fingerprint_list{};
    std::uint32_t fingerprint_count = 0;

    std::span<const std::uint64_t> fingerprints() const { return std::span(fingerprint_list).first(fingerprint_count); }
};
std::optional<tg_mtproto_res_pq> tg_mtproto_parse_res_pq(tg_bytes_in message);

struct tg_mtproto_server_dh_params {
    tg_mtproto_nonce nonce{};
    tg_mtproto_nonce server_nonce{};
    tg_bytes_in encrypted_answer;
};
std::optional<tg_mtproto_server_dh_params> tg_mtproto_parse_server_dh_params_ok(tg_bytes_in message);

struct tg_mtproto_dh_gen_answer {
    std::uint32_t constructor = 0;
    tg_mtproto_nonce nonce{};
    tg_mtproto_nonce server_nonce{};
    tg_mtproto_nonce new_nonce_hash{};
};
std::optional<tg_mtproto_dh_gen_answer> tg_mtproto_parse_set_client_dh_answer(tg_bytes_in message);
