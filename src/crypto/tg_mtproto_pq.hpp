// Splits the product of two primes that a data centre sends at the start of a key exchange.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "tg_bytes.hpp"

struct tg_mtproto_pq_factors {
    std::uint32_t p;  // not above q
    std::uint32_t q;
};

// The product has 1 to 8 bytes, the most significant one first. Nothing when it is not the
// product of two factors of 32 bits or when none was found.
std::optional<tg_mtproto_pq_factors> tg_mtproto_pq_factor(tg_bytes_in pq);

// One walk with the constant c: a factor of n, or 0 when the walk met none.
std::uint64_t tg_mtproto_pq_rho(std::uint64_t n, std::uint64_t c);

// Products like those that data centres send, for timing and for tests.
struct tg_mtproto_pq_vector {
    std::uint64_t product;
    tg_mtproto_pq_factors factors;
};

inline constexpr std::array<tg_mtproto_pq_vector, 8> tg_pq_vectors{{
    {0x31130B99A928514F, {0x6E149BAD, 0x7220406B}},
    {0x239C887785007555, {0x4C8F28DF, 0x7714044B}},
    {0x355F081CE9FCE599, {0x73E798D1, 0x75E1B249}},
    {0x27707F7F90CDF32D, {0x600AAD53, 0x69204D7F}},
    {0x2402999DD3302C5B, {0x51975E23, 0x70FC3069}},
    {0x316D099C9898E297, {0x63F77B49, 0x7E928EDF}},
    {0xF52ED0E59A455A9D, {0xF566404D, 0xFFC62B91}},
    {0x17ED48941A08F981, {0x494C553B, 0x53911073}},
}};
