#include "tg_mtproto_rsa.hpp"

#include <algorithm>
#include <functional>

#include "tg_mtproto_aes.hpp"
#include "tg_mtproto_crypto.hpp"

const tg_mtproto_rsa_public_key* tg_mtproto_select_public_key(std::span<const std::uint64_t> fingerprints)
{
    const std::span<const tg_mtproto_rsa_public_key> keys = tg_mtproto_builtin_public_keys();
    for (const std::uint64_t fingerprint : fingerprints)
        for (const tg_mtproto_rsa_public_key& key : keys)
            if (key.fingerprint == fingerprint)
                return &key;
    return nullptr;
}

tg_mtproto_tl_status tg_mtproto_rsa_pad(tg_bytes_in data, tg_bytes_in padding, const tg_secret_bytes<32>& temp_key,
                                        const tg_mtproto_rsa_public_key& key, tg_bigint& encrypted)
{
    constexpr std::size_t padded_length = 192;
    if (data.size() > tg_mtproto_rsa_pad_longest_data || padding.size() < padded_length - data.size())
        return tg_mtproto_tl_status::invalid_argument;
    tg_secret_bytes<padded_length> padded;
    std::copy_n(padding.begin(), padded_length - data.size(), std::copy(data.begin(), data.end(), padded.begin()));

    // 32 bytes for the key, which is hidden behind a hash of the rest. The rest is the data
    // backwards, and the hash of the data as it was.
    tg_bigint block;
    const tg_bytes_out hidden_key = tg_bytes_out(block).first(temp_key.size());
    const tg_bytes_out rest = tg_bytes_out(block).subspan(temp_key.size());
    const tg_sha256_digest hash = tg_mtproto_sha256(temp_key, padded);
    std::copy(hash.begin(), hash.end(), std::reverse_copy(padded.begin(), padded.end(), rest.begin()));
    tg_mtproto_aes256_ige_encrypt(rest, temp_key, tg_secret_bytes<32>());
    const tg_sha256_digest mask = tg_mtproto_sha256(rest);
    std::transform(temp_key.begin(), temp_key.end(), mask.begin(), hidden_key.begin(), std::bit_xor<>());

    const tg_bigint modulus = tg_mtproto_bigint_from_bytes(key.modulus);
    if (tg_mtproto_bigint_cmp(block, modulus) >= 0)
        return tg_mtproto_tl_status::invalid_data;
    encrypted = tg_mtproto_bigint_mod_exp(block, key.exponent, modulus);
    return tg_mtproto_tl_status::ok;
}
