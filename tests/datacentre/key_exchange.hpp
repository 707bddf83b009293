// The server's side of a key exchange, over one connection.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "crypto.hpp"
#include "tl_value.hpp"

// The service's published prime, big-endian, and its generator.
const crypto::number& dh_prime();
inline constexpr int dh_generator = 3;

class key_exchange {
public:
    struct made_key {
        std::string auth_key;
        std::uint64_t salt;
    };

    key_exchange(const crypto::rsa_key& server_key, int dc_id) : server_key_(server_key), dc_id_(dc_id) {}

    // The answer to the next request; a violation when the request is wrong. Fields of `other`
    // replace those of the answer. So do those of a server_DH_inner_data, which travels
    // encrypted, and a dh_gen_retry or dh_gen_fail takes the place of dh_gen_ok.
    tl::value answer(const tl::value& request, std::uint32_t now, const tl::value& other);

    // Once, when the exchange has come to its end.
    std::optional<made_key> take_key();

private:
    tl::value begin(const tl::value& request);
    tl::value offer(const tl::value& request, std::uint32_t now, const tl::value& other);
    tl::value finish(const tl::value& request, const tl::value& other);
    void check_inner_data(const tl::value& inner) const;

    const crypto::rsa_key& server_key_;
    int dc_id_;
    std::string nonce_;
    std::string server_nonce_;
    std::string new_nonce_;
    std::string p_;
    std::string q_;
    crypto::number secret_{0};
    std::optional<made_key> made_;
};

// Formulas that both sides share.
struct exchange_cipher {
    std::string key;
    std::string iv;
};
exchange_cipher exchange_cipher_of(const std::string& new_nonce, const std::string& server_nonce);
// An object with its hash in front and padding behind it.
std::string seal_hashed(const exchange_cipher& cipher, const std::string& object);
tl::value open_hashed(const exchange_cipher& cipher, const std::string& sealed);
std::string new_nonce_hash(const std::string& new_nonce, char number, const std::string& auth_key);
std::uint64_t first_salt(const std::string& new_nonce, const std::string& server_nonce);
