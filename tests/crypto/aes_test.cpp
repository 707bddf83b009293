/*
 * Checks AES-256 in IGE mode, which works in place on the caller's bytes, against a published
 * block, against fixed results and by decrypting what was encrypted. The fixture holds the key and
 * the IVs for the tests.
 */
#include <gtest/gtest.h>

#include <vector>

#include "test_hex.hpp"
#include "tg_mtproto_aes.hpp"
#include "tg_mtproto_crypto.hpp"

namespace {

using bytes = std::vector<std::uint8_t>;

class aes256 : public testing::Test {
protected:
    // The two numbers are the first byte and the step: the key is 00 01 02 up to 1f, as in the
    // standard's example, and the IV below is 02 05 08 and so on.
    const tg_secret_bytes<32> key = row_of_bytes(tg_secret_bytes<32>(), 0, 1);
    const tg_secret_bytes<32> iv = row_of_bytes(tg_secret_bytes<32>(), 2, 3);
    const tg_secret_bytes<32> no_iv;
};

}  // namespace

// Without an IV the first block is chained to nothing: FIPS 197, appendix C.3.
TEST_F(aes256, encrypts_the_published_block)
{
    const bytes plain = bytes_of_hex("00112233445566778899aabbccddeeff");
    bytes data = plain;
    tg_mtproto_aes256_ige_encrypt(data, key, no_iv);
    EXPECT_EQ("8ea2b7ca516745bfeafc49904b496089", hex_of(data));
    tg_mtproto_aes256_ige_decrypt(data, key, no_iv);
    EXPECT_EQ(hex_of(plain), hex_of(data));
}

TEST_F(aes256, chains_blocks_as_other_implementations_do)
{
    bytes data = row_of_bytes(bytes(64), 3, 7);
    tg_mtproto_aes256_ige_encrypt(data, key, iv);
    EXPECT_EQ(
        "38dba986fdf8719ae437c46b47db2e06aa72185acd3dc6b0b5755cba5f8add45"
        "797e7bf8e6dea735748aa61327699e5dd1691bcfe04a39f7c48413979a6c4e85",
        hex_of(data));

    // Long enough to meet every entry of the tables.
    const bytes plain = [] {
        bytes squares(65536);
        for (std::size_t i = 0; i < squares.size(); ++i)
            squares[i] = static_cast<std::uint8_t>(i * i + i / 256 * 5);
        return squares;
    }();
    data = plain;
    tg_mtproto_aes256_ige_encrypt(data, key, iv);
    EXPECT_EQ("78d2723b2b08f194c98328791bfa2c724d82c91d98094d7d0716e550fab03856", hex_of(tg_mtproto_sha256(data)));
    tg_mtproto_aes256_ige_decrypt(data, key, iv);
    EXPECT_EQ(plain, data);
}

TEST_F(aes256, leaves_what_fills_no_block)
{
    for (const std::size_t length : {0U, 15U, 20U}) {
        const bytes plain = row_of_bytes(bytes(length), 3, 7);
        const std::size_t whole = length / 16 * 16;
        bytes data = plain;
        tg_mtproto_aes256_ige_encrypt(data, key, iv);
        // 20 bytes are one block and 4 left over: the block changes, the 4 stay. 0 and 15 bytes
        // hold no whole block, so nothing changes.
        EXPECT_EQ(whole == 0, data == plain);
        EXPECT_EQ(hex_of(tg_bytes_in(plain).subspan(whole)), hex_of(tg_bytes_in(data).subspan(whole)));
        tg_mtproto_aes256_ige_decrypt(data, key, iv);
        EXPECT_EQ(plain, data);
    }
}
