// The hash functions of the protocol: SHA-1, SHA-256 and SHA-512 (FIPS 180-4), HMAC-SHA512
// (RFC 2104) and PBKDF2 (RFC 8018). Nothing is allocated.
#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>

#include "tg_bytes.hpp"

using tg_sha1_digest = std::array<std::uint8_t, 20>;
using tg_sha256_digest = std::array<std::uint8_t, 32>;
using tg_sha512_digest = std::array<std::uint8_t, 64>;

tg_sha1_digest tg_mtproto_sha1(tg_bytes_in data);
// Over pieces, one behind the other.
tg_sha1_digest tg_mtproto_sha1(std::initializer_list<tg_bytes_in> pieces);

struct tg_sha256_context {
    std::array<std::uint32_t, 8> state;
    std::array<std::uint8_t, 64> block;
    std::uint32_t buffered;
    std::uint64_t bits;
};

void tg_mtproto_sha256_init(tg_sha256_context& context);
void tg_mtproto_sha256_update(tg_sha256_context& context, tg_bytes_in data);
// Leaves the context all zero.
tg_sha256_digest tg_mtproto_sha256_final(tg_sha256_context& context);

// Over any number of pieces, one behind the other.
template <class... pieces>
tg_sha256_digest tg_mtproto_sha256(const pieces&... data)
{
    tg_sha256_context context;
    tg_mtproto_sha256_init(context);
    (tg_mtproto_sha256_update(context, tg_bytes_in(data)), ...);
    return tg_mtproto_sha256_final(context);
}

tg_sha512_digest tg_mtproto_sha512(tg_bytes_in data);
tg_sha512_digest tg_mtproto_hmac_sha512(tg_bytes_in key, tg_bytes_in data);

// False for 0 iterations or a salt of more than 508 bytes; nothing is written then.
[[nodiscard]] bool tg_mtproto_pbkdf2_hmac_sha512(tg_bytes_in password, tg_bytes_in salt, std::uint32_t iterations,
                                                 tg_bytes_out output);

// Called now and then during long computations, so that the user sees them move.
using tg_progress_hook = void (*)();
void tg_mtproto_set_progress_hook(tg_progress_hook hook);
void tg_mtproto_progress_tick();
