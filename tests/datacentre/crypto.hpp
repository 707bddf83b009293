// libcrypto, in the words of the protocol's formulas. Bytes are std::string throughout, so
// that they can be joined and cut as the formulas do.
#pragma once

#include <openssl/bn.h>

#include <compare>
#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace crypto {

std::string random_bytes(std::size_t count);
std::uint64_t random_long();

std::string sha1(std::string_view data);
std::string sha256(std::string_view data);
std::string pbkdf2_sha512(std::string_view password, std::string_view salt, int rounds);

// AES-256 in IGE mode. The data is a multiple of 16 bytes long.
std::string ige_encrypt(std::string_view data, const std::string& key, const std::string& iv);
std::string ige_decrypt(std::string_view data, const std::string& key, const std::string& iv);

std::string exclusive_or(std::string_view a, std::string_view b);

// A natural number of any size.
class number {
public:
    number(std::integral auto value) : value_(BN_new()) { BN_set_word(value_.get(), static_cast<BN_ULONG>(value)); }
    explicit number(std::string_view big_endian);
    explicit number(const BIGNUM* value) : value_(BN_dup(value)) {}
    number(const number& other) : number(other.value_.get()) {}
    number(number&&) = default;
    number& operator=(number&&) = default;

    static number random_prime(int bits);

    // With zeros in front; without any when the length is 0.
    std::string bytes(int length = 0) const;
    number power(const number& exponent, const number& modulus) const;

    friend number operator+(const number& a, const number& b);
    friend number operator-(const number& a, const number& b);
    friend number operator*(const number& a, const number& b);
    friend number operator%(const number& a, const number& b);
    friend std::strong_ordering operator<=>(const number& a, const number& b);
    friend bool operator==(const number& a, const number& b) { return (a <=> b) == 0; }

private:
    struct release {
        void operator()(BIGNUM* value) const { BN_clear_free(value); }
    };
    std::unique_ptr<BIGNUM, release> value_;
};

struct rsa_key {
    number modulus;
    number exponent;
    number secret;

    std::uint64_t fingerprint() const;
};
rsa_key read_rsa_key(const char* pem_file);
// RSASSA-PKCS1-v1_5 with SHA-256.
std::string rsa_signature(std::string_view data, const char* pem_file);

}  // namespace crypto
