#include "tg_mtproto_aes.hpp"

#include <algorithm>
#include <bit>

#include "tg_guard.hpp"

namespace {

constexpr std::size_t block_size = 16;
constexpr std::size_t last_round = 14;

using block = std::array<std::uint32_t, 4>;  // one word for each column
using round_keys = std::array<block, last_round + 1>;

// --- tables, made by the compiler ---

using byte_table = std::array<std::uint8_t, 256>;
// For one byte of a column at each of its four places: what the byte adds to the next column.
using round_table = std::array<std::array<std::uint32_t, 256>, 4>;

// In the field of 256 elements that the cipher calculates in.
constexpr std::uint8_t product(std::uint8_t a, std::uint8_t b)
{
    unsigned sum = 0;
    for (unsigned shifted = a; b != 0; b >>= 1) {
        if ((b & 1) != 0)
            sum ^= shifted;
        shifted <<= 1;
        if (shifted > 0xFF)
            shifted ^= 0x11B;
    }
    return static_cast<std::uint8_t>(sum);
}

constexpr byte_table make_sbox()
{
    byte_table sbox{};
    // 3 generates the field without 0, and 0xF6 is its inverse: the two walk past all pairs.
    std::uint8_t value = 1;
    std::uint8_t inverse = 1;
    do {
        sbox[value] = static_cast<std::uint8_t>(inverse ^ std::rotl(inverse, 1) ^ std::rotl(inverse, 2) ^
                                                std::rotl(inverse, 3) ^ std::rotl(inverse, 4) ^ 0x63);
        value = product(value, 3);
        inverse = product(inverse, 0xF6);
    } while (value != 1);
    sbox[0] = 0x63;
    return sbox;
}

constexpr byte_table inverse_of(const byte_table& table)
{
    byte_table inverse{};
    for (unsigned i = 0; i < table.size(); ++i)
        inverse[table[i]] = static_cast<std::uint8_t>(i);
    return inverse;
}

// `column` is what the cipher multiplies a column's first byte with.
constexpr round_table make_round_table(const byte_table& substitute, const std::array<std::uint8_t, 4>& column)
{
    round_table table{};
    for (std::size_t i = 0; i < substitute.size(); ++i) {
        std::uint32_t word = 0;
        for (const std::uint8_t factor : column)
            word = word << 8 | product(substitute[i], factor);
        for (std::size_t place = 0; place < table.size(); ++place)
            table[place][i] = std::rotr(word, static_cast<int>(8 * place));
    }
    return table;
}

constexpr byte_table tg_aes_sbox = make_sbox();
constexpr byte_table tg_aes_inv_sbox = inverse_of(tg_aes_sbox);
constexpr round_table tg_aes_te = make_round_table(tg_aes_sbox, {2, 1, 1, 3});
constexpr round_table tg_aes_td = make_round_table(tg_aes_inv_sbox, {14, 9, 13, 11});

// --- one block ---

template <int place>
constexpr std::uint8_t byte_at(std::uint32_t word)
{
    return static_cast<std::uint8_t>(word >> (24 - 8 * place));
}

// Both are objects, since a function that is handed on would be called for every column.
constexpr auto look_up = [](const round_table& table, std::uint32_t a, std::uint32_t b, std::uint32_t c,
                            std::uint32_t d) {
    return table[0][byte_at<0>(a)] ^ table[1][byte_at<1>(b)] ^ table[2][byte_at<2>(c)] ^ table[3][byte_at<3>(d)];
};

constexpr auto substitute = [](const byte_table& table, std::uint32_t a, std::uint32_t b, std::uint32_t c,
                               std::uint32_t d) {
    return std::uint32_t{table[byte_at<0>(a)]} << 24 | std::uint32_t{table[byte_at<1>(b)]} << 16 |
           std::uint32_t{table[byte_at<2>(c)]} << 8 | table[byte_at<3>(d)];
};

constexpr block operator^(const block& a, const block& b)
{
    return {a[0] ^ b[0], a[1] ^ b[1], a[2] ^ b[2], a[3] ^ b[3]};
}

// Both directions are the same rounds over other tables. They differ in where a column finds
// its second and fourth byte: one column further on or one back.
template <std::size_t next>
block through_rounds(block columns, const round_keys& keys, const round_table& table, const byte_table& last)
{
    const auto all_columns = [&columns](auto mix, const auto& with) {
        const auto column = [&](std::size_t i) {
            return mix(with, columns[i], columns[(i + next) % 4], columns[(i + 2) % 4], columns[(i + 4 - next) % 4]);
        };
        return block{column(0), column(1), column(2), column(3)};
    };
    columns = columns ^ keys[0];
    for (std::size_t round = 1; round < last_round; ++round)
        columns = all_columns(look_up, table) ^ keys[round];
    return all_columns(substitute, last) ^ keys[last_round];
}

block encrypt(const block& plain, const round_keys& keys)
{
    return through_rounds<1>(plain, keys, tg_aes_te, tg_aes_sbox);
}

block decrypt(const block& cipher, const round_keys& keys)
{
    return through_rounds<3>(cipher, keys, tg_aes_td, tg_aes_inv_sbox);
}

// --- keys ---

block load(const std::uint8_t* from)
{
    block words;
    for (std::size_t i = 0; i < words.size(); ++i)
        words[i] = tg_load_big<std::uint32_t>(from + 4 * i);
    return words;
}

void store(std::uint8_t* to, const block& words)
{
    for (std::size_t i = 0; i < words.size(); ++i)
        tg_store_big(to + 4 * i, words[i]);
}

round_keys tg_aes_encrypt_key(const tg_secret_bytes<32>& key)
{
    round_keys keys;
    for (std::size_t i = 0; i < key.size() / 4; ++i)
        keys[i / 4][i % 4] = tg_load_big<std::uint32_t>(key.data() + 4 * i);
    std::uint8_t round_constant = 1;
    for (std::size_t round = 2; round < keys.size(); ++round) {
        std::uint32_t word = keys[round - 1][3];
        if (round % 2 == 0) {
            word = std::rotl(word, 8);
            word = substitute(tg_aes_sbox, word, word, word, word) ^ std::uint32_t{round_constant} << 24;
            round_constant = product(round_constant, 2);
        } else {
            word = substitute(tg_aes_sbox, word, word, word, word);
        }
        for (std::size_t i = 0; i < 4; ++i) {
            word ^= keys[round - 2][i];
            keys[round][i] = word;
        }
    }
    return keys;
}

// Backwards, and all but the first and the last in the form that the decrypting rounds take.
round_keys tg_aes_decrypt_key(const tg_secret_bytes<32>& key)
{
    round_keys keys = tg_aes_encrypt_key(key);
    std::reverse(keys.begin(), keys.end());
    for (std::size_t round = 1; round < last_round; ++round) {
        for (std::uint32_t& word : keys[round]) {
            const std::uint32_t substituted = substitute(tg_aes_sbox, word, word, word, word);
            word = look_up(tg_aes_td, substituted, substituted, substituted, substituted);
        }
    }
    return keys;
}

}  // namespace

void tg_mtproto_aes256_ige_encrypt(tg_bytes_out data, const tg_secret_bytes<32>& key, const tg_secret_bytes<32>& iv)
{
    round_keys keys = tg_aes_encrypt_key(key);
    const tg_at_scope_end forget([&keys] { tg_wipe(&keys, sizeof keys); });
    block last_cipher = load(iv.data());
    block last_plain = load(iv.data() + block_size);
    for (; data.size() >= block_size; data = data.subspan(block_size)) {
        const block plain = load(data.data());
        last_cipher = encrypt(plain ^ last_cipher, keys) ^ last_plain;
        last_plain = plain;
        store(data.data(), last_cipher);
    }
}

void tg_mtproto_aes256_ige_decrypt(tg_bytes_out data, const tg_secret_bytes<32>& key, const tg_secret_bytes<32>& iv)
{
    round_keys keys = tg_aes_decrypt_key(key);
    const tg_at_scope_end forget([&keys] { tg_wipe(&keys, sizeof keys); });
    block last_cipher = load(iv.data());
    block last_plain = load(iv.data() + block_size);
    for (; data.size() >= block_size; data = data.subspan(block_size)) {
        const block cipher = load(data.data());
        last_plain = decrypt(cipher ^ last_plain, keys) ^ last_cipher;
        last_cipher = cipher;
        store(data.data(), last_plain);
    }
}
