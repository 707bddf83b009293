#include <array>
#include <chrono>
#include <ctime>
#include <tuple>

#include "tg_format.hpp"
#include "tg_mtproto_aes.hpp"
#include "tg_mtproto_bigint.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_mtproto_pq.hpp"
#include "tg_mtproto_probe.hpp"

namespace {

constexpr int done = 0;

// Bytes first, first + step, first + 2 * step ...
void fill(tg_bytes_out bytes, unsigned first, unsigned step)
{
    for (std::uint8_t& byte : bytes) {
        byte = static_cast<std::uint8_t>(first);
        first += step;
    }
}

// --- two-step verification ---

// A line at once, so that the user sees which step is running.
template <class... values>
void tell(std::FILE* out, std::string_view format, const values&... arguments)
{
    tg_print(out, format, arguments...);
    std::fflush(out);
}

template <class function>
std::int64_t seconds_of(function work)
{
    const std::time_t start = std::time(nullptr);
    work();
    return std::time(nullptr) - start;
}

void time_powers(std::FILE* out, unsigned bits, const tg_bigint& exponent)
{
    constexpr int powers = 2;
    tg_bigint base;
    fill(base, 1, 7);
    base[0] = 0;
    tg_bigint modulus;
    fill(modulus, 3, 5);
    modulus.front() |= 0x80;
    modulus.back() |= 0x01;
    tell(out, "2fa bench: modexp %u-bit exponent (%d ops)...\n", bits, powers);
    const std::int64_t seconds = seconds_of([&] {
        for (int i = 0; i < powers; ++i)
            tg_mtproto_bigint_mod_exp(base, exponent, modulus);
    });
    tell(out, "2fa bench: modexp %u-bit exp = %lus / %d ops\n", bits, seconds, powers);
}

// --- encryption and pq ---

template <class function>
std::uint64_t microseconds_of(function work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    const auto taken = std::chrono::steady_clock::now() - start;
    return static_cast<std::uint64_t>(std::chrono::duration_cast<std::chrono::microseconds>(taken).count());
}

constexpr unsigned part_count = 32;
std::array<std::uint8_t, 0x8000> part;

template <class function>
void time_parts(std::FILE* out, std::string_view name, function work)
{
    const std::uint64_t taken = microseconds_of([&work] {
        for (unsigned i = 0; i < part_count; ++i)
            work();
    });
    const std::uint64_t each = taken / part_count;
    tg_print(out, "crypto bench: %s %lu.%lu ms per 32 KB part\n", name, each / 1000, each % 1000 / 100);
}

}  // namespace

int tg_mtproto_2fa_bench(std::FILE* out)
{
    constexpr std::uint32_t iterations = 100000;
    std::array<std::uint8_t, 16> password;
    std::array<std::uint8_t, 8> salt;
    std::array<std::uint8_t, 64> key;
    fill(password, 1, 1);
    fill(salt, 0x10, 1);
    tell(out, "2fa bench: PBKDF2-HMAC-SHA512 %u iters...\n", iterations);
    const std::int64_t seconds =
        seconds_of([&] { std::ignore = tg_mtproto_pbkdf2_hmac_sha512(password, salt, iterations, key); });
    tell(out, "2fa bench: PBKDF2 %u = %lus\n", iterations, seconds);

    tg_bigint exponent;
    fill(exponent, 9, 3);
    time_powers(out, 2048, exponent);
    exponent.fill(0);
    const tg_bytes_out last = tg_bytes_out(exponent).last(32);
    fill(last, 9, 3);
    last[0] |= 0x80;
    time_powers(out, 256, exponent);
    tell(out, "2fa bench: done\n");
    return done;
}

int tg_mtproto_crypto_bench(std::FILE* out)
{
    tg_secret_bytes<32> key;
    tg_secret_bytes<32> iv;
    fill(part, 3, 7);
    fill(key, 1, 5);
    fill(iv, 2, 3);
    tg_print(out, "crypto bench: %u parts of 32 KB\n", part_count);
    time_parts(out, "encrypt", [&] { tg_mtproto_aes256_ige_encrypt(part, key, iv); });
    time_parts(out, "decrypt", [&] { tg_mtproto_aes256_ige_decrypt(part, key, iv); });
    time_parts(out, "sha256", [] { tg_mtproto_sha256(part); });
    const std::uint64_t taken = microseconds_of([] {
        for (const tg_mtproto_pq_vector& pq : tg_pq_vectors)
            tg_mtproto_pq_rho(pq.product, 1);
    });
    tg_print(out, "crypto bench: pq split %lu ms on average\n", taken / (1000 * tg_pq_vectors.size()));
    return done;
}
