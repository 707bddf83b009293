/*
 * Puts libcrypto's hashes, AES, big numbers and RSA behind strings and values that free
 * themselves. must() turns a failed call into an exception that names the step, and unique_ptr
 * with libcrypto's own free functions cleans up on the way out. Encryption and decryption share
 * ige(), and both readers of key files share read_private_key(). Powers, products and remainders
 * share one scratch context.
 */
#include "crypto.hpp"

#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/sha.h>

#include <array>
#include <cstdio>
#include <cstring>
#include <stdexcept>

#include "tl_codec.hpp"

namespace crypto {
namespace {

// Libcrypto doesn't report success in one way, so the caller turns the result into a bool:
// EVP_Cipher() by > 0, BN_bn2binpad() by >= 0, the others here by == 1.
void must(bool done, const char* what)
{
    if (!done)
        throw std::runtime_error(std::string("libcrypto: ") + what);
}

const unsigned char* in(std::string_view data)
{
    return reinterpret_cast<const unsigned char*>(data.data());
}

// The string must have its full size before: libcrypto writes through the pointer and can't make
// it longer.
unsigned char* out(std::string& data)
{
    return reinterpret_cast<unsigned char*>(data.data());
}

// One context serves the whole program, and a BN_CTX must not be used by two threads at once, so
// powers, products and remainders belong on one thread.
BN_CTX* scratch()
{
    static const std::unique_ptr<BN_CTX, void (*)(BN_CTX*)> context(BN_CTX_new(), BN_CTX_free);
    return context.get();
}

using block = std::array<std::uint64_t, 2>;

block block_at(std::string_view data, std::size_t place)
{
    block result;
    std::memcpy(result.data(), data.data() + place, sizeof result);
    return result;
}

block operator^(const block& a, const block& b)
{
    return {a[0] ^ b[0], a[1] ^ b[1]};
}

// What came out and went in for the block before.
struct ige_chain {
    block output;
    block input;
};

// Block by block, since libcrypto's own IGE doesn't know the processor's AES instructions: large
// files would wait for this data centre.
std::string ige(std::string_view data, const std::string& key, ige_chain before, bool encrypts)
{
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    // ECB without padding is the bare block cipher; the chaining is done below. The key must have
    // 32 bytes, because libcrypto reads that many without being told the length.
    must(EVP_CipherInit_ex(cipher.get(), EVP_aes_256_ecb(), nullptr, in(key), nullptr, encrypts ? 1 : 0) == 1 &&
             EVP_CIPHER_CTX_set_padding(cipher.get(), 0) == 1,
         "AES key");
    std::string result(data.size(), '\0');
    // Each output is the cipher of (input xor last output), xor last input, which serves both
    // directions. Only whole blocks are worked on: of 40 bytes, those at 0 and 16 are, and the
    // last 8 stay zero in the result.
    for (std::size_t place = 0; place + sizeof(block) <= data.size(); place += sizeof(block)) {
        const block input = block_at(data, place);
        block output = input ^ before.output;
        auto* const bytes = reinterpret_cast<unsigned char*>(output.data());
        must(EVP_Cipher(cipher.get(), bytes, bytes, sizeof output) > 0, "AES");
        output = output ^ before.input;
        std::memcpy(result.data() + place, output.data(), sizeof output);
        before = {output, input};
    }
    return result;
}

using private_key = std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)>;

private_key read_private_key(const char* pem_file)
{
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(pem_file, "r"), std::fclose);
    if (file == nullptr)
        throw std::runtime_error(std::string("can't read ") + pem_file);
    private_key key(PEM_read_PrivateKey(file.get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
    if (key == nullptr)
        throw std::runtime_error(std::string(pem_file) + " holds no private key");
    return key;
}

}  // namespace

std::string random_bytes(std::size_t count)
{
    std::string bytes(count, '\0');
    must(RAND_bytes(out(bytes), static_cast<int>(count)) == 1, "no random bytes");
    return bytes;
}

std::uint64_t random_long()
{
    return tl::decode_long(random_bytes(8));
}

std::string sha1(std::string_view data)
{
    std::string digest(SHA_DIGEST_LENGTH, '\0');
    SHA1(in(data), data.size(), out(digest));
    return digest;
}

std::string sha256(std::string_view data)
{
    std::string digest(SHA256_DIGEST_LENGTH, '\0');
    SHA256(in(data), data.size(), out(digest));
    return digest;
}

std::string pbkdf2_sha512(std::string_view password, std::string_view salt, int rounds)
{
    std::string key(64, '\0');
    must(PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), in(salt), static_cast<int>(salt.size()),
                           rounds, EVP_sha512(), static_cast<int>(key.size()), out(key)) == 1,
         "PBKDF2");
    return key;
}

std::string ige_encrypt(std::string_view data, const std::string& key, const std::string& iv)
{
    // The first half of the iv stands for the encrypted block before the first, the second half
    // for the plain one. The output is the encrypted side here; decryption swaps the halves
    // because its output is the plain side.
    return ige(data, key, {block_at(iv, 0), block_at(iv, 16)}, true);
}

std::string ige_decrypt(std::string_view data, const std::string& key, const std::string& iv)
{
    return ige(data, key, {block_at(iv, 16), block_at(iv, 0)}, false);
}

std::string exclusive_or(std::string_view a, std::string_view b)
{
    // The result is as long as a; b must be at least that long, and what it has beyond is ignored.
    std::string result(a);
    for (std::size_t i = 0; i < result.size(); ++i)
        result[i] = static_cast<char>(a[i] ^ b[i]);
    return result;
}

number::number(std::string_view big_endian)
    : value_(BN_bin2bn(in(big_endian), static_cast<int>(big_endian.size()), nullptr))
{
}

number number::random_prime(int bits)
{
    number result(0);
    must(BN_generate_prime_ex(result.value_.get(), bits, 0, nullptr, nullptr, nullptr) == 1, "a prime");
    return result;
}

std::string number::bytes(int length) const
{
    // 258 gives 01 02 without a length and 00 00 01 02 with length 4; with length 1 it throws.
    // Zero without a length gives an empty string.
    std::string result(static_cast<std::size_t>(length == 0 ? BN_num_bytes(value_.get()) : length), '\0');
    must(BN_bn2binpad(value_.get(), out(result), static_cast<int>(result.size())) >= 0, "a number too large");
    return result;
}

number number::power(const number& exponent, const number& modulus) const
{
    number result(0);
    must(BN_mod_exp(result.value_.get(), value_.get(), exponent.value_.get(), modulus.value_.get(), scratch()) == 1,
         "a power");
    return result;
}

number operator+(const number& a, const number& b)
{
    number result(0);
    must(BN_add(result.value_.get(), a.value_.get(), b.value_.get()) == 1, "a sum");
    return result;
}

number operator-(const number& a, const number& b)
{
    number result(0);
    must(BN_sub(result.value_.get(), a.value_.get(), b.value_.get()) == 1, "a difference");
    return result;
}

number operator*(const number& a, const number& b)
{
    number result(0);
    must(BN_mul(result.value_.get(), a.value_.get(), b.value_.get(), scratch()) == 1, "a product");
    return result;
}

number operator%(const number& a, const number& b)
{
    number result(0);
    // Not negative, unlike what % may give for C++ integers: (3 - 5) % 7 is 5. So a difference may
    // go below zero on the way to a remainder.
    must(BN_nnmod(result.value_.get(), a.value_.get(), b.value_.get(), scratch()) == 1, "a remainder");
    return result;
}

std::strong_ordering operator<=>(const number& a, const number& b)
{
    return BN_cmp(a.value_.get(), b.value_.get()) <=> 0;
}

std::uint64_t rsa_key::fingerprint() const
{
    const tl::type byte_string{tl::type::kind::bytes, {}, {}};
    // Both numbers go in without leading zeros, as another length would change the hash. Of the 20
    // bytes of SHA-1, the last 8, from 12 on, are the fingerprint.
    const std::string both = tl::encode(modulus.bytes(), byte_string) + tl::encode(exponent.bytes(), byte_string);
    return tl::decode_long(sha1(both).substr(12));
}

rsa_key read_rsa_key(const char* pem_file)
{
    const private_key key = read_private_key(pem_file);
    const auto part = [&](const char* name) {
        // Null asks libcrypto to allocate the number. The constructor of number copies it, so the
        // original is freed here.
        BIGNUM* value = nullptr;
        must(EVP_PKEY_get_bn_param(key.get(), name, &value) == 1, name);
        const std::unique_ptr<BIGNUM, void (*)(BIGNUM*)> owner(value, BN_clear_free);
        return number(value);
    };
    return {part(OSSL_PKEY_PARAM_RSA_N), part(OSSL_PKEY_PARAM_RSA_E), part(OSSL_PKEY_PARAM_RSA_D)};
}

std::string rsa_signature(std::string_view data, const char* pem_file)
{
    const private_key key = read_private_key(pem_file);
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // Goes in as the room in the buffer and comes out as the length of the signature. For an RSA
    // key both are the size of the modulus, such as 256 bytes for 2048 bits.
    std::size_t length = static_cast<std::size_t>(EVP_PKEY_get_size(key.get()));
    std::string signature(length, '\0');
    must(EVP_DigestSignInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
             EVP_DigestSign(context.get(), out(signature), &length, in(data), data.size()) == 1,
         "a signature");
    return signature;
}

}  // namespace crypto
