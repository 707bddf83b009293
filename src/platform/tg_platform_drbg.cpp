/*
 * Makes random bytes from a 32-byte state by hashing. Each step derives a key from the state, the
 * call count and the input; the output comes from that key, and then the next state does. Seeding
 * replaces the state instead of mixing into it.
 */
#include "tg_platform_drbg.hpp"

#include <algorithm>
#include <array>

#include "tg_guard.hpp"
#include "tg_mtproto_crypto.hpp"

namespace {

std::array<std::uint8_t, 4> big_endian(std::uint32_t number)
{
    std::array<std::uint8_t, 4> bytes;
    tg_store_big(bytes.data(), number);
    return bytes;
}

// The digest stays nowhere else.
void replace_state(tg_platform_drbg& generator, tg_sha256_digest&& digest)
{
    std::copy(digest.begin(), digest.end(), generator.state.begin());
    tg_wipe(digest.data(), digest.size());
}

}  // namespace

void tg_platform_drbg_seed(tg_platform_drbg& generator, tg_bytes_in material)
{
    replace_state(generator, tg_mtproto_sha256(material));
}

void tg_platform_drbg_step(tg_platform_drbg& generator, tg_bytes_in input, tg_bytes_out output)
{
    ++generator.calls;
    tg_sha256_digest key = tg_mtproto_sha256(generator.state, big_endian(generator.calls), input);
    tg_sha256_digest block;
    const tg_at_scope_end forget([&] {
        tg_wipe(key.data(), key.size());
        tg_wipe(block.data(), block.size());
    });
    // Each block hashes the key with its own number: 80 bytes take blocks 0 and 1 and half of
    // block 2.
    for (std::uint32_t i = 0; !output.empty(); ++i) {
        block = tg_mtproto_sha256(key, big_endian(i));
        const std::size_t count = std::min(block.size(), output.size());
        std::copy_n(block.begin(), count, output.begin());
        output = output.subspan(count);
    }
    // One byte behind the key, where output blocks have four, so the next state isn't the hash of
    // any output block's input.
    static constexpr std::array<std::uint8_t, 1> next{1};
    replace_state(generator, tg_mtproto_sha256(key, next));
}
