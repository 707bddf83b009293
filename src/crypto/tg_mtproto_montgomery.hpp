// Arithmetic modulo a number of a fixed count of words, for the big integers and for the
// factoriser's 64-bit ones. The word is the largest whose products the processor has.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>

#include "tg_secret.hpp"

#ifdef __SIZEOF_INT128__
using tg_word = std::uint64_t;
__extension__ typedef unsigned __int128 tg_double_word;
#else
using tg_word = std::uint32_t;
using tg_double_word = std::uint64_t;
#endif
inline constexpr std::size_t tg_word_bits = std::numeric_limits<tg_word>::digits;

// The lowest word first.
template <std::size_t count>
using tg_words = std::array<tg_word, count>;

// Both give what goes over the top: 0 or 1.
template <std::size_t count>
tg_word tg_words_add(tg_words<count>& a, const tg_words<count>& b)
{
    tg_double_word carry = 0;
    for (std::size_t i = 0; i < count; ++i) {
        carry += tg_double_word{a[i]} + b[i];
        a[i] = static_cast<tg_word>(carry);
        carry >>= tg_word_bits;
    }
    return static_cast<tg_word>(carry);
}

template <std::size_t count>
tg_word tg_words_sub(tg_words<count>& a, const tg_words<count>& b)
{
    tg_word borrow = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const tg_double_word difference = tg_double_word{a[i]} - b[i] - borrow;
        a[i] = static_cast<tg_word>(difference);
        borrow = static_cast<tg_word>(difference >> tg_word_bits) & 1;
    }
    return borrow;
}

template <std::size_t count>
bool tg_words_less(const tg_words<count>& a, const tg_words<count>& b)
{
    std::size_t i = count - 1;
    while (i > 0 && a[i] == b[i])
        --i;
    return a[i] < b[i];
}

// For a and b below m. Their sum may have one bit more than m.
template <std::size_t count>
void tg_words_add_mod(tg_words<count>& a, const tg_words<count>& b, const tg_words<count>& m)
{
    const tg_word carry = tg_words_add(a, b);
    if (carry != 0 || !tg_words_less(a, m))
        tg_words_sub(a, m);
}

template <std::size_t count>
bool tg_words_bit(const tg_words<count>& a, std::size_t bit)
{
    return (a[bit / tg_word_bits] >> bit % tg_word_bits & 1) != 0;
}

// Any x, bit by bit, so that a small m takes no longer than a large one.
template <std::size_t count>
void tg_words_reduce(tg_words<count>& x, const tg_words<count>& m)
{
    if (tg_words_less(x, m))
        return;
    const tg_words<count> one{1};
    tg_words<count> rest{};
    for (std::size_t bit = count * tg_word_bits; bit-- > 0;) {
        tg_words_add_mod(rest, rest, m);
        if (tg_words_bit(x, bit))
            tg_words_add_mod(rest, one, m);
    }
    x = rest;
    tg_wipe(&rest, sizeof rest);
}

// A product of two numbers, with room for all of it.
template <std::size_t count>
using tg_wide_words = tg_words<2 * count>;

// Adds factor * x at a place of the sum, for x's words from the first one on, and gives what goes
// over its top.
template <std::size_t count, std::size_t room>
tg_word tg_words_add_multiple(tg_words<room>& sum, std::size_t place, const tg_words<count>& x, tg_word factor,
                              std::size_t first = 0)
{
    tg_double_word carry = 0;
#pragma GCC unroll 8
    for (std::size_t i = first; i < count; ++i) {
        carry += tg_double_word{factor} * x[i] + sum[place + i];
        sum[place + i] = static_cast<tg_word>(carry);
        carry >>= tg_word_bits;
    }
    return static_cast<tg_word>(carry);
}

// Inline, since with two words only the call would take as long as the product.
template <std::size_t count>
inline void tg_words_multiply(tg_wide_words<count>& product, const tg_words<count>& x, const tg_words<count>& y)
{
    std::fill_n(product.begin(), count, tg_word{0});
    for (std::size_t i = 0; i < count; ++i)
        product[i + count] = tg_words_add_multiple(product, i, y, x[i]);
}

// Two different words of x meet twice, so that a quarter of the whole multiplication is saved.
template <std::size_t count>
void tg_words_square(tg_wide_words<count>& square, const tg_words<count>& x)
{
    std::fill_n(square.begin(), count, tg_word{0});
    for (std::size_t i = 0; i < count; ++i)
        square[i + count] = tg_words_add_multiple(square, i, x, x[i], i + 1);
    tg_words_add(square, square);
    tg_word carry = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const tg_double_word own = tg_double_word{x[i]} * x[i];
        tg_double_word sum = tg_double_word{square[2 * i]} + static_cast<tg_word>(own) + carry;
        square[2 * i] = static_cast<tg_word>(sum);
        sum = (sum >> tg_word_bits) + square[2 * i + 1] + (own >> tg_word_bits);
        square[2 * i + 1] = static_cast<tg_word>(sum);
        carry = static_cast<tg_word>(sum >> tg_word_bits);
    }
}

// Montgomery's form of numbers modulo an odd m: x stands as x * R mod m, where R is the first
// power of two that needs one more word, and products take no division.
template <std::size_t count>
struct tg_montgomery {
    using words = tg_words<count>;
    using wide_words = tg_wide_words<count>;

    words m;
    words one{};        // R mod m
    words r_squared{};  // R * R mod m, which brings numbers into the form
    tg_word inverse;    // -1 / m modulo one word

    explicit tg_montgomery(const words& modulus) : m(modulus)
    {
        // m inverts itself in its lowest three bits; each step doubles their number.
        tg_word x = m[0];
        for (std::size_t bits = 3; bits < tg_word_bits; bits *= 2)
            x *= 2 - m[0] * x;
        inverse = 0 - x;

        tg_words_sub(one, m);  // R - m, since the borrow is dropped
        tg_words_reduce(one, m);
        // 2^bits * R by doubling; each squaring then doubles the exponent, up to R * R.
        r_squared = one;
        for (std::size_t bit = 0; bit < tg_word_bits; ++bit)
            tg_words_add_mod(r_squared, r_squared, m);
        for (std::size_t reached = 1; reached < count; reached *= 2) {
            wide_words square;
            tg_words_square(square, r_squared);
            reduce(r_squared, square);
        }
    }

    // product / R mod m, which brings the product of two numbers back into the form. Takes the
    // product apart.
    void reduce(words& result, wide_words& product) const
    {
        tg_word top = 0;
        for (std::size_t i = 0; i < count; ++i) {
            // The lowest word becomes 0.
            const tg_word above = tg_words_add_multiple(product, i, m, product[i] * inverse);
            const tg_double_word sum = tg_double_word{product[i + count]} + above + top;
            product[i + count] = static_cast<tg_word>(sum);
            top = static_cast<tg_word>(sum >> tg_word_bits);
        }
        std::copy_n(product.begin() + count, count, result.begin());
        if (top != 0 || !tg_words_less(result, m))
            tg_words_sub(result, m);
    }
};
