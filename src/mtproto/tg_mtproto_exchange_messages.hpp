// What the two sides of a key exchange say to each other, without encryption as yet.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "tg_bytes.hpp"
#include "tg_mtproto_ids.hpp"
#include "tg_secret.hpp"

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
