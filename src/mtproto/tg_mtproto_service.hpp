// What the service publishes for its clients: its data centres, its keys and its prime. The
// values stand in one source file of their own, which the rehearsal program replaces.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

struct tg_mtproto_dc_option {
    std::uint32_t id;
    const char* name;
    const char* address;
};

struct tg_mtproto_rsa_public_key {
    std::uint64_t fingerprint;
    std::array<std::uint8_t, 256> modulus;
    std::array<std::uint8_t, 4> exponent;
};

// Data centres 1 to 5, in order.
extern const std::array<tg_mtproto_dc_option, 5> tg_mtproto_dc_options;
// The port of all of them.
const char* tg_mtproto_dc_port();

std::span<const tg_mtproto_rsa_public_key> tg_mtproto_builtin_public_keys();

// What whoever built this program got for it from the service; both are empty without.
struct tg_mtproto_api_registration {
    std::string_view id;  // a decimal number
    std::string_view hash;
};
extern const tg_mtproto_api_registration tg_mtproto_builtin_api;
extern const std::array<std::uint8_t, 256> tg_known_dh_prime;
