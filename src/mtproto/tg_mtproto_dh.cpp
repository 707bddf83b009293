#include "tg_mtproto_dh.hpp"

#include <algorithm>

#include "tg_mtproto_aes.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_mtproto_service.hpp"
#include "tg_mtproto_tl.hpp"

namespace {

constexpr auto ok = tg_mtproto_tl_status::ok;
constexpr std::size_t hash_length = std::tuple_size_v<tg_sha1_digest>;
constexpr std::size_t cipher_block = 16;

bool is_good_generator(std::uint32_t g)
{
    return g >= 2 && g <= 7;
}

bool equal(tg_bytes_in a, tg_bytes_in b)
{
    return std::equal(a.begin(), a.end(), b.begin(), b.end());
}

}  // namespace

tg_mtproto_aes_key_and_iv tg_mtproto_dh_tmp_aes(const tg_mtproto_nonces& nonces)
{
    tg_sha1_digest new_server = tg_mtproto_sha1({nonces.new_nonce, nonces.server_nonce});
    tg_sha1_digest server_new = tg_mtproto_sha1({nonces.server_nonce, nonces.new_nonce});
    tg_sha1_digest new_new = tg_mtproto_sha1({nonces.new_nonce, nonces.new_nonce});

    tg_mtproto_aes_key_and_iv made;
    std::copy_n(server_new.begin(), 12, std::copy(new_server.begin(), new_server.end(), made.key.begin()));
    const auto after_hashes = std::copy(new_new.begin(), new_new.end(),
                                        std::copy(server_new.begin() + 12, server_new.end(), made.iv.begin()));
    std::copy_n(nonces.new_nonce.begin(), 4, after_hashes);
    for (tg_sha1_digest* const hash : {&new_server, &server_new, &new_new})
        tg_wipe(hash->data(), hash->size());
    return made;
}

bool tg_mtproto_decrypt_server_dh_inner_data(tg_bytes_in encrypted, const tg_mtproto_nonces& nonces,
                                             tg_mtproto_server_dh_inner& inner)
{
    tg_secret_bytes<1024> buffer;
    if (encrypted.size() < hash_length + cipher_block || encrypted.size() > buffer.size() ||
        encrypted.size() % cipher_block != 0)
        return false;
    const tg_bytes_out plain = tg_bytes_out(buffer).first(encrypted.size());
    std::copy(encrypted.begin(), encrypted.end(), plain.begin());
    const tg_mtproto_aes_key_and_iv aes = tg_mtproto_dh_tmp_aes(nonces);
    tg_mtproto_aes256_ige_decrypt(plain, aes.key, aes.iv);

    tg_mtproto_tl_reader in{plain.subspan(hash_length)};
    tg_mtproto_nonce nonce;
    tg_mtproto_nonce server_nonce;
    tg_bytes_in dh_prime;
    tg_bytes_in g_a;
    if (tg_mtproto_tl_read(in, tg_tl_is{tg_id::server_DH_inner_data}, nonce, server_nonce, inner.g, dh_prime, g_a,
                           inner.server_time) != ok)
        return false;
    // Behind the object stands padding, which the hash leaves out.
    const tg_sha1_digest hash = tg_mtproto_sha1(in.data.first(in.position));
    const auto fits = [](tg_bytes_in number) { return !number.empty() && number.size() <= tg_bigint().size(); };
    if (!equal(hash, plain.first(hash_length)) || nonce != nonces.nonce || server_nonce != nonces.server_nonce ||
        !fits(dh_prime) || !fits(g_a) || !is_good_generator(inner.g))
        return false;
    inner.dh_prime = tg_mtproto_bigint_from_bytes(dh_prime);
    inner.dh_prime_length = static_cast<std::uint32_t>(dh_prime.size());
    inner.g_a = tg_mtproto_bigint_from_bytes(g_a);
    inner.g_a_length = static_cast<std::uint32_t>(g_a.size());
    return true;
}

bool tg_mtproto_check_dh_params(const tg_mtproto_server_dh_inner& inner)
{
    if (!is_good_generator(inner.g) || inner.dh_prime_length != tg_known_dh_prime.size() ||
        !equal(inner.dh_prime, tg_known_dh_prime))
        return false;
    // From 2^1984 to as much below the prime, which also leaves out 0, 1 and the prime less 1.
    tg_bigint lowest;
    lowest[lowest.size() - 1984 / 8 - 1] = 1;
    tg_bigint highest = inner.dh_prime;
    tg_mtproto_bigint_sub(highest, lowest);
    return tg_mtproto_bigint_cmp(inner.g_a, lowest) >= 0 && tg_mtproto_bigint_cmp(inner.g_a, highest) <= 0;
}

bool tg_mtproto_build_client_dh_request(const tg_mtproto_server_dh_inner& inner, const tg_mtproto_nonces& nonces,
                                        const tg_bigint& secret, const tg_secret_bytes<15>& padding,
                                        tg_mtproto_client_dh& request, tg_mtproto_auth_key& auth_key)
{
    if (!tg_mtproto_check_dh_params(inner) || tg_mtproto_bigint_is_zero(secret))
        return false;
    const tg_bigint g_b = tg_mtproto_bigint_mod_exp(tg_mtproto_bigint_from_u32(inner.g), secret, inner.dh_prime);
    auth_key = tg_mtproto_bigint_mod_exp(inner.g_a, secret, inner.dh_prime);

    constexpr std::uint64_t first_try = 0;  // retry_id
    const tg_bytes_out buffer = request.buffer;
    tg_mtproto_tl_writer out{buffer.subspan(hash_length)};
    if (tg_mtproto_tl_write(out, tg_id::client_DH_inner_data, nonces.nonce, nonces.server_nonce, first_try,
                            tg_mtproto_bigint_trim(g_b)) != ok)
        return false;
    const tg_sha1_digest hash = tg_mtproto_sha1(out.written());
    std::copy(hash.begin(), hash.end(), buffer.begin());
    const std::size_t missing = (cipher_block - (hash_length + out.length) % cipher_block) % cipher_block;
    if (tg_mtproto_tl_write_raw(out, tg_bytes_in(padding).first(missing)) != ok)
        return false;

    request.length = static_cast<std::uint32_t>(hash_length) + out.length;
    const tg_mtproto_aes_key_and_iv aes = tg_mtproto_dh_tmp_aes(nonces);
    tg_mtproto_aes256_ige_encrypt(buffer.first(request.length), aes.key, aes.iv);
    return true;
}

bool tg_mtproto_verify_dh_gen_ok(const tg_mtproto_dh_gen_answer& answer, const tg_mtproto_nonces& nonces,
                                 const tg_mtproto_auth_key& auth_key)
{
    if (answer.constructor != tg_id::dh_gen_ok || answer.nonce != nonces.nonce ||
        answer.server_nonce != nonces.server_nonce)
        return false;
    constexpr std::array<std::uint8_t, 1> first_hash{1};
    constexpr std::size_t aux_hash_length = 8;
    const tg_sha1_digest key_hash = tg_mtproto_sha1(auth_key);
    const tg_sha1_digest hash =
        tg_mtproto_sha1({nonces.new_nonce, first_hash, tg_bytes_in(key_hash).first(aux_hash_length)});
    return equal(tg_bytes_in(hash).last(answer.new_nonce_hash.size()), answer.new_nonce_hash);
}
