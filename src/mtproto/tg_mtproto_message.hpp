// Encrypted messages, and the ids that they carry.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "tg_mtproto_session.hpp"
#include "tg_mtproto_tl.hpp"

// Hundreds of contacts, or a page of long posts.
inline constexpr std::uint32_t tg_mtproto_largest_plaintext = 1048576;
// In front of the plaintext stand the id of the key and the message key.
inline constexpr std::uint32_t tg_mtproto_message_head = 24;
inline constexpr std::uint32_t tg_mtproto_largest_message = tg_mtproto_message_head + tg_mtproto_largest_plaintext;

struct tg_mtproto_message_header {
    std::uint64_t server_salt = 0;
    tg_mtproto_session_id session_id{};
    std::uint64_t msg_id = 0;
    std::uint32_t seq_no = 0;
};

// The body stands in the middle of the plaintext, which is decrypted in place.
struct tg_mtproto_decrypted_message {
    static constexpr std::uint32_t body_begin = 32;

    tg_mtproto_message_header header;
    std::uint32_t body_length = 0;
    std::array<std::uint8_t, tg_mtproto_largest_plaintext> plaintext{};

    tg_bytes_in body() const { return tg_bytes_in(plaintext).subspan(body_begin, body_length); }
    // Another object in the body's place. False when it is too large.
    [[nodiscard]] bool replace_body(tg_bytes_in object);
};

// The least padding that a body of this length needs.
constexpr std::uint32_t tg_mtproto_padding_length(std::size_t body_length)
{
    return 12 + static_cast<std::uint32_t>((16 - (body_length + 12) % 16) % 16);
}
inline constexpr std::size_t tg_mtproto_longest_padding = 27;

constexpr std::uint32_t tg_mtproto_sealed_length(std::size_t body_length, std::size_t padding_length)
{
    return static_cast<std::uint32_t>(tg_mtproto_message_head + tg_mtproto_decrypted_message::body_begin + body_length +
                                      padding_length);
}

// `key_id` is the key's tg_mtproto_auth_key_id, which is too slow to be found out for each message.
// `padding` is 12 to 1,024 bytes that fill the plaintext up to a multiple of 16.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_write_encrypted_message(tg_mtproto_tl_writer& out,
                                                                      const tg_mtproto_auth_key& key,
                                                                      std::uint64_t key_id,
                                                                      const tg_mtproto_message_header& header,
                                                                      tg_bytes_in body, tg_bytes_in padding);
// The session id and the salt are the caller's to compare.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_decrypt_encrypted_message(tg_bytes_in received,
                                                                        const tg_mtproto_auth_key& key,
                                                                        std::uint64_t key_id,
                                                                        tg_mtproto_decrypted_message& message);

struct tg_mtproto_aes_key_and_iv {
    tg_secret_bytes<32> key;
    tg_secret_bytes<32> iv;
};
enum class tg_mtproto_sender { client = 0, server = 8 };
tg_mtproto_aes_key_and_iv tg_mtproto_aes_key_iv(const tg_mtproto_auth_key& key,
                                                const std::array<std::uint8_t, 16>& msg_key, tg_mtproto_sender sender);

std::uint64_t tg_mtproto_auth_key_id(const tg_mtproto_auth_key& key);
std::uint64_t tg_mtproto_initial_server_salt(const tg_secret_bytes<32>& new_nonce,
                                             const std::array<std::uint8_t, 16>& server_nonce);

// The next id of ours: the second in its high word, and always above the floor.
std::uint64_t tg_mtproto_client_message_id(std::uint32_t seconds, std::uint32_t low_word,
                                           std::optional<std::uint64_t> floor);
