// Measures the program's cryptography against OpenSSL's libcrypto, which runs here without
// its processor extensions, and says whether each piece keeps to its limit. Ends with 1 when
// one doesn't.
#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/aes.h>
#include <openssl/bn.h>
#include <openssl/evp.h>
#include <openssl/sha.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <tuple>
#include <vector>

#include "comparison.hpp"
#include "tg_format.hpp"
#include "tg_mtproto_aes.hpp"
#include "tg_mtproto_bigint.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_mtproto_pq.hpp"

namespace {

// A wrong result is no result.
bool agree(const char* name, tg_bytes_in ours, tg_bytes_in theirs)
{
    const bool same = std::equal(ours.begin(), ours.end(), theirs.begin(), theirs.end());
    if (!same)
        std::printf("%-28s DIFFERS from libcrypto's\n", name);
    return same;
}

bool hashes()
{
    const std::vector<std::uint8_t> data(1 << 20, 0x5A);
    // Each digest's first byte goes into a volatile, so the compiler can't leave out the hashing
    // as work whose result nobody uses.
    volatile std::uint8_t used = 0;
    const auto sha256 = [&] { used = tg_mtproto_sha256(data)[0]; };
    const auto sha512 = [&] { used = tg_mtproto_sha512(data)[0]; };
    const bool good256 =
        compare("SHA-256, 1 MB", 2, 20, sha256, [&] { used = *SHA256(data.data(), data.size(), nullptr); });
    // This runs even when SHA-256 was too slow, because each result gets its own variable before
    // they are joined; so both lines are printed.
    const bool good512 =
        compare("SHA-512, 1 MB", 2, 20, sha512, [&] { used = *SHA512(data.data(), data.size(), nullptr); });
    return good256 && good512;
}

bool pbkdf2()
{
    constexpr int rounds = 100000;
    const std::array<std::uint8_t, 32> password{1, 2, 3};
    const std::array<std::uint8_t, 16> salt{4, 5, 6};
    // 64 bytes are exactly one SHA-512 digest, so a key takes one chain of 100,000 HMACs; a 65th
    // byte would need a second chain and double the time.
    std::array<std::uint8_t, 64> our_key{};
    std::array<std::uint8_t, 64> their_key{};
    const auto ours = [&] { std::ignore = tg_mtproto_pbkdf2_hmac_sha512(password, salt, rounds, our_key); };
    const auto theirs = [&] {
        PKCS5_PBKDF2_HMAC(reinterpret_cast<const char*>(password.data()), password.size(), salt.data(), salt.size(),
                          rounds, EVP_sha512(), their_key.size(), their_key.data());
    };
    const bool good = compare("PBKDF2, 100,000 rounds", 2, 5, ours, theirs);
    return agree("PBKDF2", our_key, their_key) && good;
}

bool aes_ige()
{
    constexpr std::size_t length = 1 << 20;
    // Both sides work in place, so each turn takes up the output of the turn before. compare()
    // gives both the same number of turns, which keeps the two buffers in step until agree() looks
    // at them.
    std::vector<std::uint8_t> our_data(length, 0x5A);
    std::vector<std::uint8_t> their_data = our_data;
    const tg_secret_bytes<32> key;
    const tg_secret_bytes<32> iv;
    const auto libcrypto = [&](int direction) {
        AES_KEY round_keys;
        (direction == AES_ENCRYPT ? AES_set_encrypt_key : AES_set_decrypt_key)(key.data(), 256, &round_keys);
        // AES_ige_encrypt writes the chaining value back into its argument. The copy lets every
        // call start from the same iv; without it the second turn would already differ from ours.
        tg_secret_bytes<32> chain = iv;
        AES_ige_encrypt(their_data.data(), their_data.data(), length, &round_keys, chain.data(), direction);
    };
    const bool good_encrypt = compare(
        "AES-256-IGE encrypt, 1 MB", 2, 20, [&] { tg_mtproto_aes256_ige_encrypt(our_data, key, iv); },
        [&] { libcrypto(AES_ENCRYPT); });
    const bool good_decrypt = compare(
        "AES-256-IGE decrypt, 1 MB", 2, 20, [&] { tg_mtproto_aes256_ige_decrypt(our_data, key, iv); },
        [&] { libcrypto(AES_DECRYPT); });
    return agree("AES-256-IGE", our_data, their_data) && good_encrypt && good_decrypt;
}

bool exponentiation(const char* name, std::size_t exponent_length)
{
    // Odd, with its highest bit set, as the moduli of the service are.
    tg_bigint modulus;
    tg_bigint base;
    for (std::size_t i = 0; i < modulus.size(); ++i) {
        // 255 - 2 * i is odd for every i, also after the cast, so the last byte makes the modulus
        // odd, as Montgomery multiplication needs. The first byte is 255 and the base's first is
        // 1, so the base is below the modulus.
        modulus[i] = static_cast<std::uint8_t>(255 - 2 * i);
        base[i] = static_cast<std::uint8_t>(3 * i + 1);
    }
    const std::vector<std::uint8_t> exponent(exponent_length, 0xA7);
    tg_bigint our_power;
    tg_bigint their_power;

    BN_CTX* const numbers = BN_CTX_new();
    BIGNUM* const m = BN_bin2bn(modulus.data(), modulus.size(), nullptr);
    BIGNUM* const b = BN_bin2bn(base.data(), base.size(), nullptr);
    BIGNUM* const e = BN_bin2bn(exponent.data(), static_cast<int>(exponent.size()), nullptr);
    BIGNUM* const power = BN_new();
    const auto ours = [&] { our_power = tg_mtproto_bigint_mod_exp(base, exponent, modulus); };
    // Without a ready Montgomery context, the null pointer here, libcrypto sets one up in each
    // call, so that work is part of its time.
    const auto theirs = [&] { BN_mod_exp_mont(power, b, e, m, numbers, nullptr); };
    const bool good = compare(name, 3, 50, ours, theirs);
    // Padded with zeros in front to the full length; a power with a leading zero byte would
    // otherwise come out shorter than ours.
    BN_bn2binpad(power, their_power.data(), their_power.size());
    for (BIGNUM* const number : {m, b, e, power})
        BN_free(number);
    BN_CTX_free(numbers);
    return agree(name, our_power, their_power) && good;
}

// libcrypto has nothing like it; the limit is a time.
bool pq_split()
{
    constexpr microseconds limit = 10000;
    std::size_t found = 0;
    const microseconds all = time_of([&found] {
        for (const tg_mtproto_pq_vector& pq : tg_pq_vectors)
            if (tg_mtproto_pq_rho(pq.product, 1) != 0)
                ++found;
    });
    const microseconds average = all / tg_pq_vectors.size();
    const bool good = found == tg_pq_vectors.size() && average <= limit;
    std::printf("%-28s %10.0f us (up to %.0f) %s\n", "pq split", average, limit, good ? "ok" : "TOO SLOW");
    return good;
}

// libcrypto looks at this variable when it is loaded, so the program starts once more.
void without_extensions(char** argv)
{
    // The restarted program finds the variable set and goes on from here; without this check it
    // would start itself again and again.
    if (getenv("OPENSSL_ia32cap") != nullptr)
        return;
    setenv("OPENSSL_ia32cap", "0", 1);
    execv("/proc/self/exe", argv);
}

}  // namespace

int main(int, char** argv)
{
    // Comes before any output, since a successful execv starts main again from its beginning.
    without_extensions(argv);
    std::printf("%-28s %13s %13s\n", "", "ours", "libcrypto");
    bool good = hashes();
    // The call stands before &&, so a piece is measured even when an earlier one failed.
    good = pbkdf2() && good;
    good = aes_ige() && good;
    good = exponentiation("2048-bit power, 256 bits", 32) && good;
    good = exponentiation("2048-bit power, 2048 bits", 256) && good;
    good = pq_split() && good;
    return good ? 0 : 1;
}
