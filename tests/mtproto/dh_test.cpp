// The calculations of a key exchange, against another implementation's results.
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "test_hex.hpp"
#include "test_tl.hpp"
#include "tg_mtproto_aes.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_mtproto_dh.hpp"
#include "tg_mtproto_rsa.hpp"
#include "tg_mtproto_tl.hpp"

using bytes = std::vector<std::uint8_t>;
using status = tg_mtproto_tl_status;

namespace {

// Fixed patterns in place of random bytes, so that the results can be compared with known ones.
bytes row(std::size_t count, unsigned first, unsigned step)
{
    return row_of_bytes(bytes(count), first, step);
}

// The first 8 bytes of the SHA-256, as 16 hex digits. That is enough to notice any change in a
// long result, but it doesn't tell where the change is.
std::string mark_of(tg_bytes_in value)
{
    return hex_of(tg_mtproto_sha256(value)).substr(0, 16);
}

// The number is stored with its highest byte first. For 1984 that means bit 0 of the byte 248
// places before the last, which is index 7 of 256.
tg_bigint power_of_two(unsigned exponent)
{
    tg_bigint power;
    power[power.size() - 1 - exponent / 8] = static_cast<std::uint8_t>(1 << exponent % 8);
    return power;
}

// Takes the first number by value, so the subtraction changes a copy and the caller's number stays
// as it was.
tg_bigint less(tg_bigint a, const tg_bigint& b)
{
    tg_mtproto_bigint_sub(a, b);
    return a;
}

// Holds both sides' numbers for one exchange. The three nonces start at different values, so
// mixing them up changes the result. The prime is declared before g_a because g_a is calculated
// with it.
class dh : public testing::Test {
protected:
    const tg_mtproto_nonces nonces{row_of_bytes(tg_mtproto_nonce(), 0x01, 1), row_of_bytes(tg_mtproto_nonce(), 0x21, 1),
                                   row_of_bytes(tg_secret_bytes<32>(), 0x41, 1)};
    const tg_bigint prime = tg_mtproto_bigint_from_bytes(tg_known_dh_prime);
    const tg_bigint g_a = tg_mtproto_bigint_mod_exp(tg_mtproto_bigint_from_u32(3), row(32, 0x90, 7), prime);

    // What a server with these numbers sends.
    tg_mtproto_server_dh_inner server(std::uint32_t g, const tg_bigint& a) const
    {
        return {g, prime, 256, a, 256, 0x5F000000};
    }

    // Encrypts an answer as a server does: a SHA-1 of the data, the data, then padding. The key
    // always comes from the fixture's nonces, while `named` is what stands inside. An answer with
    // foreign nonces can thus be decrypted and has a correct hash, and only the comparison of the
    // nonces can refuse it.
    bytes encrypted(const tg_mtproto_nonces& named, std::uint32_t g, tg_bytes_in dh_prime, tg_bytes_in a) const
    {
        bytes plain(1024 + 16);
        // Leaves the first 20 bytes free for the hash, which can only be calculated once the data
        // is written.
        tg_mtproto_tl_writer out{tg_bytes_out(plain).subspan(20)};
        EXPECT_EQ(status::ok, tg_mtproto_tl_write(out, tg_id::server_DH_inner_data, named.nonce, named.server_nonce, g,
                                                  dh_prime, a, 0x5F000000));
        const tg_sha1_digest hash = tg_mtproto_sha1(out.written());
        std::copy(hash.begin(), hash.end(), plain.begin());
        plain.resize(20 + out.length);
        // AES works on blocks of 16 bytes. With a prime and a g_a of 256 bytes each there are 584
        // bytes, which leave 8 in the last block, so 8 more are added. The outer remainder makes
        // that 0 where the last block is already full. The hash doesn't cover these bytes.
        plain.resize(plain.size() + (16 - plain.size() % 16) % 16, 0xEE);
        const tg_mtproto_aes_key_and_iv aes = tg_mtproto_dh_tmp_aes(nonces);
        tg_mtproto_aes256_ige_encrypt(plain, aes.key, aes.iv);
        return plain;
    }
};

}  // namespace

TEST(rsa_pad, hides_the_data_as_published)
{
    // The exponent's bytes 0, 1, 0, 1 are 65537. The modulus begins with a byte that isn't 0 and
    // so has its full length.
    tg_mtproto_rsa_public_key key{1, row_of_bytes(std::array<std::uint8_t, 256>(), 0xF1, 2), {0, 1, 0, 1}};
    const tg_secret_bytes<32> temp_key = row_of_bytes(tg_secret_bytes<32>(), 0, 11);
    const bytes padding = row(100, 0x40, 3);
    tg_bigint encrypted;
    EXPECT_EQ(status::ok, tg_mtproto_rsa_pad(row(144, 1, 1), padding, temp_key, key, encrypted));
    EXPECT_EQ("a3086d6a45ddb86f", mark_of(encrypted));
    EXPECT_EQ(status::ok, tg_mtproto_rsa_pad(row(93, 1, 1), padding, temp_key, key, encrypted));
    EXPECT_EQ("031302df7f5eaae2", mark_of(encrypted));

    // The data is filled up to 192 bytes, and 144 is the most it may have. The padding here has
    // 100 bytes: 93 bytes of data need 99 of them, but 91 would need 101.
    EXPECT_EQ(status::invalid_argument, tg_mtproto_rsa_pad(row(145, 1, 1), padding, temp_key, key, encrypted));
    EXPECT_EQ(status::invalid_argument, tg_mtproto_rsa_pad(row(91, 1, 1), padding, temp_key, key, encrypted));
    // With a first byte of 0 the modulus is shorter than 2048 bits and is refused as bad data, not
    // as a bad argument.
    key.modulus[0] = 0;
    EXPECT_EQ(status::invalid_data, tg_mtproto_rsa_pad(row(93, 1, 1), padding, temp_key, key, encrypted));
}

TEST_F(dh, makes_the_key_that_the_numbers_travel_under)
{
    const tg_mtproto_aes_key_and_iv aes = tg_mtproto_dh_tmp_aes(nonces);
    EXPECT_EQ("f0e78fcaf11c817f67367f295125ede204d856f8440e1d2528c7dd6ccacd45d4", hex_of(aes.key));
    // The last four bytes, 41 to 44, are the beginning of the new nonce.
    EXPECT_EQ("1c5a7c1d3ca3ee04574fc5672097524c430dfc55066999dbbe79c06241424344", hex_of(aes.iv));
}

TEST_F(dh, reads_the_numbers_of_its_own_exchange_only)
{
    tg_mtproto_server_dh_inner inner;
    const bytes good = encrypted(nonces, 3, prime, g_a);
    ASSERT_TRUE(tg_mtproto_decrypt_server_dh_inner_data(good, nonces, inner));
    EXPECT_EQ(3U, inner.g);
    EXPECT_EQ(prime, inner.dh_prime);
    EXPECT_EQ(g_a, inner.g_a);
    EXPECT_EQ(0x5F000000U, inner.server_time);
    EXPECT_TRUE(tg_mtproto_check_dh_params(inner));

    tg_mtproto_nonces other = nonces;
    other.nonce[0] ^= 1;
    bytes damaged = good;
    damaged[300] ^= 1;
    // The first ones are damaged, cut or not encrypted at all. The last four are encrypted
    // correctly and have a matching hash, so they must fail by what they say: a foreign nonce, a g
    // of 8, no prime, and a g_a one byte too long.
    const bytes bad[] = {
        damaged,
        bytes(good.begin(), good.end() - 16),
        bytes(good.begin(), good.end() - 1),
        bytes(good.begin(), good.begin() + 32),
        bytes(1040, 1),
        {},
        encrypted(other, 3, prime, g_a),
        encrypted(nonces, 8, prime, g_a),
        encrypted(nonces, 3, {}, g_a),
        encrypted(nonces, 3, prime, bytes(257, 1)),
    };
    for (const bytes& answer : bad)
        EXPECT_FALSE(tg_mtproto_decrypt_server_dh_inner_data(answer, nonces, inner)) << &answer - bad;
}

TEST_F(dh, accepts_safe_numbers_only)
{
    // g_a has to keep a distance of 2^1984 from 0 and from the prime. Both edges are still
    // accepted; one step beyond either of them is refused below.
    const tg_bigint edge = power_of_two(1984);
    const tg_bigint one = power_of_two(0);
    EXPECT_TRUE(tg_mtproto_check_dh_params(server(2, edge)));
    EXPECT_TRUE(tg_mtproto_check_dh_params(server(7, less(prime, edge))));

    tg_mtproto_server_dh_inner short_prime = server(3, g_a);
    short_prime.dh_prime_length = 255;
    tg_mtproto_server_dh_inner other_prime = server(3, g_a);
    other_prime.dh_prime[100] ^= 1;
    const tg_mtproto_server_dh_inner unsafe[] = {
        server(1, g_a),
        server(8, g_a),
        server(3, tg_bigint()),
        server(3, one),
        server(3, less(edge, one)),
        server(3, less(prime, less(edge, one))),
        server(3, less(prime, one)),
        server(3, prime),
        short_prime,
        other_prime,
    };
    tg_mtproto_client_dh request;
    tg_mtproto_auth_key key;
    for (const auto& numbers : unsafe) {
        EXPECT_FALSE(tg_mtproto_check_dh_params(numbers)) << &numbers - unsafe;
        // Building the request has to check the numbers itself, so that no key comes from bad ones
        // even if the caller didn't ask first.
        EXPECT_FALSE(tg_mtproto_build_client_dh_request(numbers, nonces, edge, {}, request, key));
    }
    // The server's numbers are good here, but the client's secret is zero.
    EXPECT_FALSE(tg_mtproto_build_client_dh_request(server(3, g_a), nonces, {}, {}, request, key));
}

TEST_F(dh, comes_to_the_same_key_as_the_server)
{
    tg_mtproto_client_dh request;
    tg_mtproto_auth_key key;
    const tg_bigint secret = tg_mtproto_bigint_from_bytes(row(32, 0x80, 3));
    const tg_secret_bytes<15> padding = row_of_bytes(tg_secret_bytes<15>(), 9, 1);
    ASSERT_TRUE(tg_mtproto_build_client_dh_request(server(3, g_a), nonces, secret, padding, request, key));
    // The secret and the padding are fixed, so the encrypted request is the same each time and can
    // be compared as well as the key.
    EXPECT_EQ("6816e29d1cd45480", mark_of(request.bytes()));
    EXPECT_EQ("eedf78d6efe99339", mark_of(key));

    tg_mtproto_dh_gen_answer answer{tg_id::dh_gen_ok, nonces.nonce, nonces.server_nonce, {}};
    // The hash that the server sends to show that it has the same key; it depends on the new nonce
    // and on the key.
    const bytes hash = bytes_of_hex("b336bb765ef6a6021d2f9da23ea45bc9");
    std::copy(hash.begin(), hash.end(), answer.new_nonce_hash.begin());
    EXPECT_TRUE(tg_mtproto_verify_dh_gen_ok(answer, nonces, key));
    // Each change is taken back before the next one, so that only one thing is wrong at a time:
    // the constructor, the server's nonce, then the key.
    answer.constructor = tg_id::dh_gen_retry;
    EXPECT_FALSE(tg_mtproto_verify_dh_gen_ok(answer, nonces, key));
    answer.constructor = tg_id::dh_gen_ok;
    answer.server_nonce[15] ^= 1;
    EXPECT_FALSE(tg_mtproto_verify_dh_gen_ok(answer, nonces, key));
    answer.server_nonce[15] ^= 1;
    key[0] ^= 1;
    EXPECT_FALSE(tg_mtproto_verify_dh_gen_ok(answer, nonces, key));
}

namespace {

// `more` than there is announced.
bytes plain_message(const bytes& object, std::uint32_t more = 0, std::uint64_t key_id = 0)
{
    // An unencrypted message has the key id 0, then its own id, the length and the object. Any
    // other key id marks it as encrypted.
    return tl_bytes(key_id, std::uint64_t{1}, static_cast<std::uint32_t>(object.size()) + more, tg_tl_raw{object});
}

constexpr std::uint32_t server_dh_params_fail = 0x79cb045d;

}  // namespace

TEST(exchange_messages, are_taken_only_when_they_are_whole)
{
    const tg_mtproto_nonce a = row_of_bytes(tg_mtproto_nonce(), 1, 1);
    const tg_mtproto_nonce b = row_of_bytes(tg_mtproto_nonce(), 2, 1);
    // The announced number of keys and the real one are given apart, so that they can disagree.
    // Each key's fingerprint takes 8 bytes.
    const auto res_pq = [&](std::size_t pq_length, std::uint32_t announced_keys, std::size_t keys) {
        return tl_bytes(tg_id::resPQ, a, b, tg_bytes_in(bytes(pq_length, 9)), tg_tl_vector, announced_keys,
                        tg_tl_raw{bytes(8 * keys, 3)});
    };
    // The largest answer that is taken: 16 bytes of pq and 8 keys. One more of either is refused
    // below.
    const auto answer = tg_mtproto_parse_res_pq(plain_message(res_pq(16, 8, 8)));
    ASSERT_TRUE(answer);
    EXPECT_EQ(a, answer->nonce);
    EXPECT_EQ(b, answer->server_nonce);
    EXPECT_EQ(8U, answer->fingerprints().size());
    const bytes bad[] = {
        plain_message(res_pq(8, 2, 2), 4),     // shorter than it says
        plain_message(res_pq(8, 2, 2), 0, 1),  // encrypted
        plain_message(res_pq(8, 1, 2)),       plain_message(res_pq(8, 3, 2)), plain_message(res_pq(8, 9, 9)),
        plain_message(res_pq(17, 1, 1)),      plain_message(res_pq(0, 1, 1)), {},
    };
    for (const bytes& message : bad)
        EXPECT_FALSE(tg_mtproto_parse_res_pq(message)) << &message - bad;

    const auto dh_params = [&](std::uint32_t constructor, std::size_t length) {
        return plain_message(tl_bytes(constructor, a, b, tg_bytes_in(bytes(length, 1))));
    };
    EXPECT_TRUE(tg_mtproto_parse_server_dh_params_ok(dh_params(tg_id::server_DH_params_ok, 1024)));
    // 1040 is a multiple of 16 like 1024 and is refused for its size. 1000 below is small enough,
    // but doesn't consist of whole blocks.
    EXPECT_FALSE(tg_mtproto_parse_server_dh_params_ok(dh_params(tg_id::server_DH_params_ok, 1040)));
    EXPECT_FALSE(tg_mtproto_parse_server_dh_params_ok(dh_params(tg_id::server_DH_params_ok, 1000)));
    EXPECT_FALSE(tg_mtproto_parse_server_dh_params_ok(dh_params(server_dh_params_fail, 1024)));

    // A failure is read like any other answer to the client's numbers. Whether the exchange
    // succeeded is for tg_mtproto_verify_dh_gen_ok to tell.
    EXPECT_TRUE(tg_mtproto_parse_set_client_dh_answer(plain_message(tl_bytes(tg_id::dh_gen_fail, a, b, a))));
    EXPECT_FALSE(tg_mtproto_parse_set_client_dh_answer(plain_message(tl_bytes(tg_id::resPQ, a, b, a))));
    // The constructor is right, but four bytes are left over behind the hash.
    EXPECT_FALSE(tg_mtproto_parse_set_client_dh_answer(plain_message(tl_bytes(tg_id::dh_gen_ok, a, b, a, 0))));
}
