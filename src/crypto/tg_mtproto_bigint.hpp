// Unsigned integers of 2048 bits, as 256 bytes with the most significant one first. Shorter
// values stand at the right of zeros.
#pragma once

#include <compare>
#include <cstdint>

#include "tg_bytes.hpp"
#include "tg_secret.hpp"

using tg_bigint = tg_secret_bytes<256>;

bool tg_mtproto_bigint_is_zero(tg_bytes_in value);
std::strong_ordering tg_mtproto_bigint_cmp(const tg_bigint& a, const tg_bigint& b);
// A borrow out of the top byte is dropped.
void tg_mtproto_bigint_sub(tg_bigint& a, const tg_bigint& b);

// Modulo m, of values below m.
void tg_mtproto_bigint_add_mod(tg_bigint& a, const tg_bigint& b, const tg_bigint& m);
tg_bigint tg_mtproto_bigint_sub_mod(const tg_bigint& a, const tg_bigint& b, const tg_bigint& m);
// Modulo m, of any values.
tg_bigint tg_bigint_mod_reduce(const tg_bigint& x, const tg_bigint& m);
tg_bigint tg_mtproto_bigint_mod_mul(const tg_bigint& a, const tg_bigint& b, const tg_bigint& m);
// The exponent has up to 512 bytes.
tg_bigint tg_mtproto_bigint_mod_exp(const tg_bigint& base, tg_bytes_in exponent, const tg_bigint& m);

tg_bigint tg_mtproto_bigint_from_u32(std::uint32_t value);
// Up to 256 bytes, moved to the right.
tg_bigint tg_mtproto_bigint_from_bytes(tg_bytes_in value);

// Over byte strings of any length: the product's lowest bytes, and a sum without its carry.
void tg_mtproto_bigint_mul_bytes(tg_bytes_in a, tg_bytes_in b, tg_bytes_out product);
void tg_mtproto_bigint_add_bytes(tg_bytes_out sum, tg_bytes_in addend);
// The value without its leading zeros; at least one byte stays.
tg_bytes_in tg_mtproto_bigint_trim(tg_bytes_in value);
