// Encrypts the first secret of a key exchange for the data centre alone.
#pragma once

#include <cstdint>
#include <span>

#include "tg_mtproto_bigint.hpp"
#include "tg_mtproto_service.hpp"
#include "tg_mtproto_tl.hpp"

// The first key of the data centre's that we know, in its order; null when we know none.
const tg_mtproto_rsa_public_key* tg_mtproto_select_public_key(std::span<const std::uint64_t> fingerprints);

inline constexpr std::size_t tg_mtproto_rsa_pad_longest_data = 144;

// `padding` fills the data up to 192 bytes. A result that is not below the key's modulus is
// `invalid_data`: another temp_key gives another one.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_rsa_pad(tg_bytes_in data, tg_bytes_in padding,
                                                      const tg_secret_bytes<32>& temp_key,
                                                      const tg_mtproto_rsa_public_key& key, tg_bigint& encrypted);
