/*
 * Checks how encrypted messages are sealed and opened, and the arithmetic of padding and message
 * ids around them. Fixed bytes, made with the same key and header, pin both directions to the
 * format. For damaged or impossible messages sealed_by_server builds its own with a correct
 * message key, so that the refusal comes from the lengths and not from the encryption. The
 * client's writer and the reader for the server's messages use different parts of the key and
 * can't be tested against each other.
 */
#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "test_hex.hpp"
#include "tg_mtproto_aes.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_mtproto_message.hpp"

using status = tg_mtproto_tl_status;
using bytes = std::vector<std::uint8_t>;

namespace {

// Byte i is 7 * i + 3, cut to 8 bits: 3, 10, 17 and so on, with byte 37 being 262 - 256 = 6. The
// fixed bytes below hold for this key alone.
const tg_mtproto_auth_key key = [] {
    tg_mtproto_auth_key row;
    for (std::size_t i = 0; i < row.size(); ++i)
        row[i] = static_cast<std::uint8_t>(7 * i + 3);
    return row;
}();
// Has to stand below the key, since such constants are initialized in the order of their
// definition.
const std::uint64_t key_id = tg_mtproto_auth_key_id(key);
constexpr tg_mtproto_message_header header{
    0x0102030405060708, {0x11, 0x12, 0x13, 0x14, 0x15, 0x16, 0x17, 0x18}, 0x6500000000000010, 5};

// What another implementation makes of the key, the header, the body 01020304 and the padding
// a0 to ab.
constexpr std::string_view from_client =
    "9ed6e6ef196cc9315dfecb1d1136849d01facd44f022302786fc082123794c9089fec82e2e59b74e"
    "b5447446de4c1915b05c6dd18a9d4c81ae109b1dfd84188f6b0b9ac650357093";
// Both messages begin with the same 8 bytes, the id of the key. What follows differs, as each
// direction takes its own parts of the key.
constexpr std::string_view from_server =
    "9ed6e6ef196cc93168fac14dbe0843b4f66b244412d42383e8398474c8ab3d2adbb9466dc8412027"
    "30ffc0e3e8ed00bbf8871233d6b44dd0c57b5fadfe55ad819d6e655ca2a027ba";

// A message as the server seals it, with any length declared for a body of zeros.
bytes sealed_by_server(std::size_t body, std::uint32_t declared, std::size_t padding)
{
    // The 32 bytes in front are salt, session id and message id with 8 each, then the sequence
    // number and the length with 4 each. So the length stands at 28.
    bytes plaintext(32 + body + padding);
    tg_store_little(plaintext.data() + 28, declared);
    // The message key is the middle of this digest, bytes 8 to 23. It covers the plaintext and the
    // padding, so it must be taken before the encryption below overwrites them in place.
    const tg_sha256_digest digest = tg_mtproto_sha256(tg_bytes_in(key).subspan(96, 32), plaintext);
    std::array<std::uint8_t, 16> msg_key;
    std::copy_n(digest.begin() + 8, msg_key.size(), msg_key.begin());
    const tg_mtproto_aes_key_and_iv aes = tg_mtproto_aes_key_iv(key, msg_key, tg_mtproto_sender::server);
    tg_mtproto_aes256_ige_encrypt(plaintext, aes.key, aes.iv);

    // In front of the encrypted part stand the key's id with 8 bytes and the message key with 16.
    bytes message(24 + plaintext.size());
    tg_mtproto_tl_writer out{message};
    EXPECT_EQ(status::ok, tg_mtproto_tl_write(out, key_id, msg_key, tg_tl_raw{plaintext}));
    return message;
}

class message : public testing::Test {
protected:
    status open(const bytes& received) { return tg_mtproto_decrypt_encrypted_message(received, key, key_id, *opened); }

    const std::unique_ptr<tg_mtproto_decrypted_message> opened = std::make_unique<tg_mtproto_decrypted_message>();
};

}  // namespace

TEST_F(message, is_sealed_as_other_implementations_do)
{
    const bytes body = bytes_of_hex("01020304");
    const bytes padding = bytes_of_hex("a0a1a2a3a4a5a6a7a8a9aaab");
    std::array<std::uint8_t, 100> buffer{};
    // The writer starts at 4, as if something had been written before. The message must go behind
    // that and leave it out of the encryption.
    tg_mtproto_tl_writer out{buffer, 4};
    ASSERT_EQ(status::ok, tg_mtproto_write_encrypted_message(out, key, key_id, header, body, padding));
    EXPECT_EQ(from_client, hex_of(out.written().subspan(4)));

    // The first message ends at 4 + 72 = 76 of 100 bytes, so a second has no room. A failed write
    // must not move the length.
    EXPECT_EQ(status::buffer_too_small, tg_mtproto_write_encrypted_message(out, key, key_id, header, body, padding));
    EXPECT_EQ(4 + from_client.size() / 2, out.length);
    // The writer is still too full, so these answers also show that body and padding are checked
    // before the room.
    EXPECT_EQ(status::invalid_data, tg_mtproto_write_encrypted_message(out, key, key_id, header, {}, padding));
    EXPECT_EQ(status::invalid_argument, tg_mtproto_write_encrypted_message(out, key, key_id, header, body, body));
}

TEST_F(message, is_opened_as_the_server_sealed_it)
{
    bytes received = bytes_of_hex(from_server);
    ASSERT_EQ(status::ok, open(received));
    EXPECT_EQ(header.server_salt, opened->header.server_salt);
    EXPECT_EQ(header.session_id, opened->header.session_id);
    EXPECT_EQ(header.msg_id, opened->header.msg_id);
    EXPECT_EQ(header.seq_no, opened->header.seq_no);
    EXPECT_EQ("01020304", hex_of(opened->body()));

    // One bit off, in the encrypted part, in the message key and in the id of the key.
    for (const std::size_t place : {70U, 9U, 0U}) {
        // Of the 72 bytes the first 8 are the key's id, the next 16 the message key and the rest
        // is encrypted, so 0, 9 and 70 hit one part each.
        bytes damaged = received;
        damaged[place] ^= 1;
        EXPECT_EQ(status::invalid_data, open(damaged)) << place;
    }
    // The key's id is right here, but the message was sealed for the other direction.
    EXPECT_EQ(status::invalid_data, open(bytes_of_hex(from_client)));
}

TEST_F(message, is_refused_with_impossible_lengths)
{
    // Padding may have 12 to 1024 bytes. Every plaintext here is a multiple of 16, so that only
    // the lengths can be at fault: 5 + 11 and 15 + 1025 fill their blocks. A declared 17 is one
    // more than the 16 bytes behind the header, and 0xFFFFFFFF would wrap to 31 if 32 were added
    // in 32 bits. The last two have exactly the largest plaintext and 16 bytes more.
    struct {
        std::size_t body;
        std::uint32_t declared;
        std::size_t padding;
        status result;
    } const cases[] = {
        {0, 0, 16, status::ok},
        {4, 4, 12, status::ok},
        {0, 0, 1024, status::ok},
        {5, 5, 11, status::invalid_data},
        {15, 15, 1025, status::invalid_data},
        {4, 17, 12, status::invalid_data},
        {4, 0xFFFFFFFF, 12, status::invalid_data},
        {tg_mtproto_largest_plaintext - 48, tg_mtproto_largest_plaintext - 48, 16, status::ok},
        {tg_mtproto_largest_plaintext - 32, tg_mtproto_largest_plaintext - 32, 16, status::invalid_argument},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.result, open(sealed_by_server(c.body, c.declared, c.padding))) << c.declared << " " << c.padding;
        // After a refusal the body must be empty, or the caller could read the message opened
        // before.
        EXPECT_EQ(c.result == status::ok ? c.body : 0, opened->body().size());
    }
    // The size is checked first: 39 is one byte short of 24 and a block of 16, and 40 encrypted
    // bytes aren't whole blocks. With 40 in all the size is right, and the wrong key id is found.
    EXPECT_EQ(status::invalid_argument, open(bytes(39)));
    EXPECT_EQ(status::invalid_data, open(bytes(40)));
    EXPECT_EQ(status::invalid_argument, open(bytes(24 + 40)));
}

TEST(padding, is_the_least_that_fits)
{
    // Header, body and padding must fill blocks of 16, with at least 12 bytes of padding. For 4
    // that is 32 + 4 + 12 = 48. For 5, 37 + 12 = 49 is one too many for 48, so it goes up to 64
    // and takes 27.
    EXPECT_EQ(12U, tg_mtproto_padding_length(4));
    EXPECT_EQ(27U, tg_mtproto_padding_length(5));
    EXPECT_EQ(24U, tg_mtproto_padding_length(8));
}

TEST(message_id, always_grows)
{
    constexpr std::uint64_t second = std::uint64_t{0x65000000} << 32;
    constexpr std::uint64_t next_second = second + (std::uint64_t{1} << 32);
    // An id has the seconds in its upper half, is a multiple of 4 and lies above the floor. A
    // lower half of 0 isn't used: above 0xFFFFFFFC the next multiple of 4 would be the bare next
    // second, so the result is that second with 4.
    struct {
        std::uint32_t low_word;
        std::optional<std::uint64_t> floor;
        std::uint64_t id;
    } const cases[] = {
        {16, std::nullopt, second | 16},
        {3, std::nullopt, second | 4},
        {16, second - 40, second | 16},
        {16, second | 16, second | 20},
        {16, second | 0xFFFFFFFC, next_second | 4},
        // The floor is an id of the server's.
        {16, second | 17, second | 20},
        {16, second | 0xFFFFFFFD, next_second | 4},
        {16, next_second | 1, next_second | 4},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.id, tg_mtproto_client_message_id(0x65000000, c.low_word, c.floor));
}
