/*
 * Compares SHA-1, SHA-256, SHA-512, HMAC-SHA-512 and PBKDF2 with known results, given as hex
 * digits. Tables of cases cover the published examples, while loops over lengths and piece sizes
 * look for mistakes at the borders of blocks. Beyond the results, the tests check that a finished
 * SHA-256 context is wiped, how often the progress hook is called, and that a refused derivation
 * leaves its output alone. The hook and its counter are shared by the whole program, so the test
 * that installs the hook also removes it.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "test_hex.hpp"
#include "tg_mtproto_crypto.hpp"

namespace {

std::string text(std::size_t count, char character)
{
    // Round brackets matter: in braces the two arguments would be taken for a list of characters.
    return std::string(count, character);
}

// Counts the calls of the progress hook. It is a global because the hook is a lambda without
// captures.
int ticks;

}  // namespace

// FIPS 180-4's examples.
TEST(hashes, give_the_published_digests)
{
    // The messages have 0, 3, 56 and 112 bytes. With 56, the padding byte and the 8-byte length
    // make 65, one more than a block of SHA-1 or SHA-256; with 112, the padding byte and the
    // 16-byte length make 129, one more than a block of SHA-512. Both force an extra block.
    struct {
        std::string_view message;
        std::string_view sha1;
        std::string_view sha256;
        std::string_view sha512;
    } const cases[] = {
        {"", "da39a3ee5e6b4b0d3255bfef95601890afd80709",
         "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855",
         "cf83e1357eefb8bdf1542850d66d8007d620e4050b5715dc83f4a921d36ce9ce"
         "47d0d13c5d85f2b0ff8318d2877eec2f63b931bd47417a81a538327af927da3e"},
        {"abc", "a9993e364706816aba3e25717850c26c9cd0d89d",
         "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad",
         "ddaf35a193617abacc417349ae20413112e6fa4e89a97ea20a9eeee64b55d39a"
         "2192992a274fc1a836ba3c23a3feebbd454d4423643ce80e2a9ac94fa54ca49f"},
        {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq", "84983e441c3bd26ebaae4aa1f95129e5e54670f1",
         "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1",
         "204a8fc6dda82f0a0ced7beb8e08a41657c16ef468b228a8279be331a703c335"
         "96fd15c13b1b07f9aa1d3bea57789ca031ad85c7a71dd70354ec631238ca3445"},
        {"abcdefghbcdefghicdefghijdefghijkefghijklfghijklmghijklmn"
         "hijklmnoijklmnopjklmnopqklmnopqrlmnopqrsmnopqrstnopqrstu",
         "a49b2446a02c645bf419f995b67091253a04a259", "cf5b16a778af8380036ce59e7b0492370b249b11e8f07a51afac45037afee9d1",
         "8e959b75dae313da8cf4f72814fc143f8f7779c6eb9f7fa17299aeadb6889018"
         "501d289e4900f7e4331b99dec4b5433ac7d329eeb6dd26545e96e55b874be909"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.sha1, hex_of(tg_mtproto_sha1(tg_bytes_of(c.message))));
        EXPECT_EQ(c.sha256, hex_of(tg_mtproto_sha256(tg_bytes_of(c.message))));
        EXPECT_EQ(c.sha512, hex_of(tg_mtproto_sha512(tg_bytes_of(c.message))));
    }
}

// Padding goes wrong at single lengths around the end of a block: one digest over the digests
// of all lengths up to 300, as another implementation gives it.
TEST(hashes, pad_every_length_right)
{
    // The digests of all messages are strung together, which makes 301 * 20 bytes for SHA-1, and
    // hashed once more at the end. A failure therefore tells which hash is wrong, but not at which
    // length.
    std::vector<std::uint8_t> sha1, sha256, sha512;
    const auto append = [](std::vector<std::uint8_t>& to, const auto& digest) {
        to.insert(to.end(), digest.begin(), digest.end());
    };
    // For blocks of 64 bytes the padding spills over from length 56, 120, 184 and 248 on; for
    // blocks of 128 bytes from 112 and 240 on. Going up to 300 passes each border more than once.
    for (std::size_t length = 0; length <= 300; ++length) {
        std::vector<std::uint8_t> message(length);
        // The length goes into the contents, so a shorter message isn't simply the beginning of a
        // longer one. The cast keeps the low byte: at length 300 the first byte is 300 - 256 = 44.
        for (std::size_t i = 0; i < length; ++i)
            message[i] = static_cast<std::uint8_t>(7 * i + length);
        append(sha1, tg_mtproto_sha1(message));
        append(sha256, tg_mtproto_sha256(message));
        append(sha512, tg_mtproto_sha512(message));
    }
    EXPECT_EQ("e570432b09ac39935ad256f819b381ba3900dbbd", hex_of(tg_mtproto_sha1(sha1)));
    EXPECT_EQ("60d63ff40b5558727a9b786ac0be9300f7ca58fd9ddd3b2f3681b369018a87dc", hex_of(tg_mtproto_sha256(sha256)));
    EXPECT_EQ(
        "e1f2f7d5d8fc48db06ec2a0eed639593f549caffa40245747258761214a3ec07"
        "134903fde52ace6cfae161a82097ba01f33a97d48dd6a80d4521d96d7401357e",
        hex_of(tg_mtproto_sha512(sha512)));
}

TEST(sha256, takes_a_message_in_pieces_and_forgets_it)
{
    const std::string message = text(1000, 'a');
    // Pieces below, at and above the block of 64 bytes, so that the context has to fill up a
    // partial block, take a whole one directly and carry a rest over. In pieces of 63 the message
    // ends with one of 55 bytes, which substr cuts to size.
    for (const std::size_t piece : {1U, 63U, 64U, 65U, 200U}) {
        tg_sha256_context context;
        tg_mtproto_sha256_init(context);
        for (std::size_t at = 0; at < message.size(); at += piece)
            tg_mtproto_sha256_update(context, tg_bytes_of(std::string_view(message).substr(at, piece)));
        EXPECT_EQ("41edece42d63e8d9bf515a9ba6932e1c20cbc9f5a5d134645adb5db1b9737ea3",
                  hex_of(tg_mtproto_sha256_final(context)))
            << piece;
        // The context is looked at after final has run, as plain bytes over its full size. So not
        // just the hash state but also buffered message bytes, counters and any padding in the
        // struct have to be zero.
        const auto* const bytes = reinterpret_cast<const std::uint8_t*>(&context);
        EXPECT_TRUE(std::all_of(bytes, bytes + sizeof context, [](std::uint8_t byte) { return byte == 0; }));
    }
}

// RFC 4231's cases 1, 2, 3, 6 and 7.
TEST(hmac_sha512, gives_the_published_codes)
{
    // Key and data are strings and not views, since text returns temporaries that a view would
    // outlive. The keys of 131 bytes are longer than the 128-byte block of SHA-512, so HMAC has to
    // hash them first.
    struct {
        std::string key;
        std::string data;
        std::string_view code;
    } const cases[] = {
        {text(20, '\x0b'), "Hi There",
         "87aa7cdea5ef619d4ff0b4241a1d6cb02379f4e2ce4ec2787ad0b30545e17cde"
         "daa833b7d6b8a702038b274eaea3f4e4be9d914eeb61f1702e696c203a126854"},
        {"Jefe", "what do ya want for nothing?",
         "164b7a7bfcf819e2e395fbe73b56e0a387bd64222e831fd610270cd7ea250554"
         "9758bf75c05a994a6d034f65f8f0e6fdcaeab1a34d4a6b4b636e070a38bce737"},
        {text(20, '\xaa'), text(50, '\xdd'),
         "fa73b0089d56a284efb0f0756c890be9b1b5dbdd8ee81a3655f83e33b2279d39"
         "bf3e848279a722c806b485a47e67c807b946a337bee8942674278859e13292fb"},
        {text(131, '\xaa'), "Test Using Larger Than Block-Size Key - Hash Key First",
         "80b24263c7c1a3ebb71493c1dd7be8b49b46d1f41b4aeec1121b013783f8f352"
         "6b56d037e05f2598bd0fd2215d6a1e5295e64f73f63f0aec8b915a985d786598"},
        {text(131, '\xaa'),
         "This is a test using a larger than block-size key and a larger than block-size data. "
         "The key needs to be hashed before being used by the HMAC algorithm.",
         "e37b6a775dc87dbaa4dfa9f96e5e3ffddebd71f8867289865df5a32d20cdc944"
         "b6022cac3c4982b10d5eeb55c3e4de15134676fb6de0446065c97440fa8c6a58"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.code, hex_of(tg_mtproto_hmac_sha512(tg_bytes_of(c.key), tg_bytes_of(c.data)))) << c.data;
}

TEST(pbkdf2, derives_what_other_implementations_do)
{
    // The number of hex digits in output also sets how much is derived: 128 digits are 64 bytes,
    // one block of SHA-512. The case with 2049 iterations asks for 100 bytes, so 36 come from the
    // second block. It ticks while 2048 iterations don't, which pins down where the first tick
    // falls. The last case has a password longer than the hash's block and a salt of 508 bytes,
    // the longest that is taken.
    struct {
        std::string password;
        std::string salt;
        std::uint32_t iterations;
        int ticks;
        std::string_view output;
    } const cases[] = {
        {"password", "salt", 1, 0,
         "867f70cf1ade02cff3752599a3a53dc4af34c7a669815ae5d513554e1c8cf252"
         "c02d470a285a0501bad999bfe943c08f050235d7d68b1da55e63f73b60a57fce"},
        {"password", "salt", 2048, 0,
         "91be23564f09fc855c82ce84a223ebe7d63d8b49d69372593a0d9ed39e143c83"
         "e1ab2f722a5ddb969feefc88403f7e2afe1afb8b2f0e6b20add0fb7b28368807"},
        // Two blocks, the second cut short; each ticks once.
        {"password", "salt", 2049, 2,
         "7cddf20886d1d71c00dfef5ecd0148f18e2d81433781d9d641ce7d783fb0acef"
         "cd52623be71e0396305179fe976cb46640f5a93d8d109055f96d9667658f419d"
         "9010297c683aebca4dd878234760484221b6e0514ad13e4a577ad73f1aac08c5facfa5a0"},
        {"", "", 1, 0,
         "6d2ecbbbfb2e6dcd7056faf9af6aa06eae594391db983279a6bf27e0eb228614"
         "3ab0c996f33ca4b667e945829ea693340f2831797324e5f31df18ed171d18c97"},
        {text(129, 'k'), text(508, 's'), 3, 0,
         "418422145cd7a8ac2610d890b92514b86ab0639a6960d17267bc30e4d4d89be9"
         "dd59665a157a3c5df0dcbaf4c6fe4b46894724a5d77f3ad082109e60c332bfab"},
    };
    // The hook stays installed for the whole loop. The checks inside are EXPECT and not ASSERT, so
    // a failed one doesn't leave the test before the hook is removed.
    tg_mtproto_set_progress_hook([] { ++ticks; });
    for (const auto& c : cases) {
        // Each case counts from zero; otherwise the two ticks of one case would be added to the
        // next.
        ticks = 0;
        std::vector<std::uint8_t> output(c.output.size() / 2);
        EXPECT_TRUE(tg_mtproto_pbkdf2_hmac_sha512(tg_bytes_of(c.password), tg_bytes_of(c.salt), c.iterations, output));
        EXPECT_EQ(c.output, hex_of(output));
        EXPECT_EQ(c.ticks, ticks);
    }
    tg_mtproto_set_progress_hook(nullptr);
}

TEST(pbkdf2, refuses_what_it_cannot_do)
{
    // Filled beforehand, to show that a refusal writes nothing, not even zeros.
    std::array<std::uint8_t, 4> output{1, 2, 3, 4};
    EXPECT_FALSE(tg_mtproto_pbkdf2_hmac_sha512({}, {}, 0, output));
    // One byte more than the longest salt in the test above. The temporary string lives until the
    // call has returned.
    EXPECT_FALSE(tg_mtproto_pbkdf2_hmac_sha512({}, tg_bytes_of(text(509, 's')), 1, output));
    EXPECT_EQ((std::array<std::uint8_t, 4>{1, 2, 3, 4}), output);
}
