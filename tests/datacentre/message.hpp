// What travels once a key exists: encrypted messages, and several of them in one container.
// Both directions are here, for the data centre and for the client that tests it.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// Something that the protocol doesn't allow. The message says what.
struct violation : std::runtime_error {
    using std::runtime_error::runtime_error;
};

enum class sender { client = 0, server = 8 };

struct message {
    std::uint64_t salt = 0;
    std::uint64_t session_id = 0;
    std::uint64_t id = 0;
    std::uint32_t seqno = 0;
    std::string body;
};

std::uint64_t key_id_of(const std::string& auth_key);

std::string seal(const std::string& auth_key, sender from, const message& content);
// Throws a violation for anything but a message that was sealed with this key.
message unseal(const std::string& auth_key, sender from, std::string_view packet);

inline constexpr std::uint32_t container_id = 0x73f1f8dc;
inline constexpr std::uint32_t gzip_id = 0x3072cfa1;
inline constexpr std::uint32_t rpc_result_id = 0xf35c6d01;

std::uint32_t constructor_of(std::string_view body);

// Of a message in a container, salt and session are the container's.
std::string pack_container(const std::vector<message>& messages);
std::vector<message> unpack_container(std::string_view body);

// A gzip_packed object around another one, and back.
std::string pack_gzip(std::string_view object);
std::string unpack_gzip(std::string_view body);
