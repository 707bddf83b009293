/*
 * Holds the arithmetic on 2048-bit numbers and byte strings, and the splitting of pq, to known
 * results. Where a small number or a short distance from the modulus shows the answer, it is
 * written out; elsewhere the result's hash, shortened by mark_of, is compared with a recorded one.
 * The fixture supplies the moduli, and split turns a factoring into text, so that a failure prints
 * both factors or "none". The tests share no changing state and can run in any order.
 */
#include <gtest/gtest.h>

#include <vector>

#include "test_hex.hpp"
#include "tg_mtproto_bigint.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_mtproto_pq.hpp"
#include "tg_mtproto_service.hpp"

using bytes = std::vector<std::uint8_t>;

namespace {

tg_bigint row(unsigned first, unsigned step)
{
    return row_of_bytes(tg_bigint(), first, step);
}

tg_bigint number(std::uint32_t value)
{
    return tg_mtproto_bigint_from_u32(value);
}

tg_bigint less(tg_bigint a, std::uint32_t b)
{
    // The parameter is a copy, so the fixture's constants can be passed. Nothing is reduced by a
    // modulus here: b must not be above a.
    tg_mtproto_bigint_sub(a, number(b));
    return a;
}

// 2048 bits are much to read: the beginning of their hash tells numbers apart as well.
std::string mark_of(tg_bytes_in value)
{
    return hex_of(tg_mtproto_sha256(value)).substr(0, 16);
}

class bigint : public testing::Test {
protected:
    // Members are initialised before this body runs, so the 1 at the low end is already there.
    // Setting the top byte makes the number 2^2047 + 1, an odd modulus that is nearly all zeros.
    bigint() { top_and_one[0] = 0x80; }

    const tg_bigint prime = tg_mtproto_bigint_from_bytes(tg_known_dh_prime);
    const tg_bigint all_bits = row(255, 0);
    tg_bigint top_and_one = number(1);
};

}  // namespace

TEST_F(bigint, orders_by_value)
{
    EXPECT_TRUE(tg_mtproto_bigint_cmp(row(0x80, 0), row(0x7F, 0)) > 0);
    // 0x00FF against 0x0100: the smaller number has the larger low byte, so a comparison has to
    // begin at the top.
    EXPECT_TRUE(tg_mtproto_bigint_cmp(number(255), number(256)) < 0);
    EXPECT_TRUE(tg_mtproto_bigint_cmp(prime, prime) == 0);
}

// Sums and doubles of numbers below m can have a bit more than 2048.
TEST_F(bigint, adds_and_subtracts_modulo_m)
{
    // With m = 2^2048 - 1, twice m - 1 is 2^2049 - 4, which needs 2049 bits; less m, that is m -
    // 2. The target is an operand too, so writing it must not spoil the reading.
    tg_bigint sum = less(all_bits, 1);
    tg_mtproto_bigint_add_mod(sum, sum, all_bits);
    EXPECT_EQ(less(all_bits, 2), sum);
    // 3 + (p - 3) is exactly the modulus and has to come out as 0, not as p.
    sum = number(3);
    tg_mtproto_bigint_add_mod(sum, less(prime, 3), prime);
    EXPECT_EQ(number(0), sum);

    EXPECT_EQ(number(2), tg_mtproto_bigint_sub_mod(number(5), number(3), prime));
    // 3 - 5 is -2, which wraps round to p - 2.
    EXPECT_EQ(less(prime, 2), tg_mtproto_bigint_sub_mod(number(3), number(5), prime));
    EXPECT_EQ(number(0), tg_mtproto_bigint_sub_mod(number(5), number(5), prime));
}

TEST_F(bigint, reduces_and_multiplies_as_other_implementations_do)
{
    EXPECT_EQ(number(59594), tg_bigint_mod_reduce(row(3, 7), number(65521)));
    EXPECT_EQ("f7854ecabf26309a", mark_of(tg_bigint_mod_reduce(all_bits, prime)));
    EXPECT_EQ("d9c76fa34978cb96", mark_of(tg_bigint_mod_reduce(row(3, 7), top_and_one)));
    EXPECT_EQ("f047230793b23310", mark_of(tg_mtproto_bigint_mod_mul(row(1, 9), row(3, 7), prime)));
    EXPECT_EQ("3cf9fc864e11da61", mark_of(tg_mtproto_bigint_mod_mul(row(1, 9), row(3, 7), all_bits)));
    // Modulo m the factors are -1 and -2, so the product is 2 although both have 2048 bits.
    EXPECT_EQ(number(2), tg_mtproto_bigint_mod_mul(less(all_bits, 1), less(all_bits, 2), all_bits));
}

TEST_F(bigint, raises_to_powers_as_other_implementations_do)
{
    // The order matters: powers[i] in each case below belongs to moduli[i].
    const tg_bigint* const moduli[] = {&prime, &all_bits, &top_and_one};
    struct {
        bytes exponent;
        std::string_view powers[3];
        // Small enough to check by hand: the base is 59594, or -5927, modulo 65521. Its square is
        // 10073 and its cube -13040, which is 52481, as the case with exponent 3 says.
        std::uint32_t modulo_65521;
    } const cases[] = {
        {{}, {"408a9e14b19f44ef", "408a9e14b19f44ef", "408a9e14b19f44ef"}, 1},
        {{0, 0}, {"408a9e14b19f44ef", "408a9e14b19f44ef", "408a9e14b19f44ef"}, 1},
        {{3}, {"e16c5449aea47813", "93fd82ed3d88dcdf", "735e47ee2218c027"}, 52481},
        {{1, 0, 1}, {"7a2c7564acb5ee5f", "2f17810cf0391f48", "1c4a7a9a8fa869a2"}, 56118},
        {row_of_bytes(bytes(9), 1, 1), {"fd251dd53ea7eb1c", "b30188ecdb0efa3c", "c4d6747d129a6456"}, 53512},
        {row_of_bytes(bytes(32), 200, 5), {"c32e4b856542d81d", "9b3bd5836c58c0a5", "88198acbaa1fb5b1"}, 55194},
        {row_of_bytes(bytes(256), 9, 3), {"2e31e2989dcd4779", "fde2fed65e4d454a", "b574d098736d3c14"}, 42007},
        {row_of_bytes(bytes(512), 9, 3), {"db28aff9a1e935b4", "5f87c5a5d838e916", "fcebb523f547ade9"}, 38429},
        // Only the first 512 bytes count.
        {row_of_bytes(bytes(600), 9, 3), {"db28aff9a1e935b4", "5f87c5a5d838e916", "fcebb523f547ade9"}, 38429},
    };
    for (const auto& c : cases) {
        for (std::size_t i = 0; i < std::size(moduli); ++i)
            EXPECT_EQ(c.powers[i], mark_of(tg_mtproto_bigint_mod_exp(row(3, 7), c.exponent, *moduli[i])))
                << c.exponent.size() << " bytes, modulus " << i;
        EXPECT_EQ(number(c.modulo_65521), tg_mtproto_bigint_mod_exp(row(3, 7), c.exponent, number(65521)));
    }
    // A base equal to the modulus has to be reduced even when the exponent is 1.
    EXPECT_EQ(number(0), tg_mtproto_bigint_mod_exp(prime, bytes{1}, prime));

    // Montgomery multiplication needs an odd modulus, so an even one has to be covered separately.
    const tg_bigint even = row(254, 2);
    EXPECT_EQ(number(1), tg_mtproto_bigint_mod_exp(row(3, 7), bytes{0}, even));
    EXPECT_EQ("6100535ed7b6d885", mark_of(tg_mtproto_bigint_mod_exp(row(3, 7), bytes{3}, even)));
    EXPECT_EQ("98bcaedb31e8e0af", mark_of(tg_mtproto_bigint_mod_exp(row(3, 7), bytes{1, 0, 1}, even)));
}

TEST_F(bigint, calculates_with_byte_strings_of_any_length)
{
    const bytes a = row_of_bytes(bytes(256), 3, 7);
    const bytes b = row_of_bytes(bytes(32), 200, 5);
    // Longer than the 256 + 32 bytes that the product can fill. The 0xEE shows up in the hash if
    // the leading bytes are not overwritten.
    bytes product(512, 0xEE);
    tg_mtproto_bigint_mul_bytes(a, b, product);
    EXPECT_EQ("68a02d832cee5cf6", mark_of(product));
    product.resize(40);
    tg_mtproto_bigint_mul_bytes(a, b, product);
    EXPECT_EQ("da5984575179c069", mark_of(product));
    // An empty factor counts as 0, and the bytes left from the last product have to be cleared.
    tg_mtproto_bigint_mul_bytes(a, {}, product);
    EXPECT_EQ(bytes(40), product);

    bytes sum{0, 0xFF, 0xFF};
    tg_mtproto_bigint_add_bytes(sum, bytes{1});
    EXPECT_EQ((bytes{1, 0, 0}), sum);
    // The target's length is kept and what doesn't fit is dropped: 0xFFFF + 0x090002 is 0x0A0001,
    // of which the low two bytes remain.
    sum = {0xFF, 0xFF};
    tg_mtproto_bigint_add_bytes(sum, bytes{9, 0, 2});
    EXPECT_EQ((bytes{0, 1}), sum);

    EXPECT_EQ("05", hex_of(tg_mtproto_bigint_trim(bytes{0, 0, 0, 5})));
    // Zero keeps one byte, while an empty string stays empty.
    EXPECT_EQ("00", hex_of(tg_mtproto_bigint_trim(bytes{0, 0})));
    EXPECT_EQ(0U, tg_mtproto_bigint_trim({}).size());
}

namespace {

std::string split(std::uint64_t pq, std::size_t length = 8)
{
    // The number is laid out in 8 bytes and the last `length` of them are passed on, so 15 with
    // length 1 is the single byte 0x0F and length 0 is an empty string. The length must not exceed
    // 8.
    bytes text(8);
    tg_store_big(text.data(), pq);
    const auto factors = tg_mtproto_pq_factor(tg_bytes_in(text).last(length));
    return factors ? std::to_string(factors->p) + " " + std::to_string(factors->q) : "none";
}

}  // namespace

TEST(pq, splits_into_two_primes)
{
    for (const auto& [product, factors] : tg_pq_vectors)
        EXPECT_EQ(std::to_string(factors.p) + " " + std::to_string(factors.q), split(product));
    EXPECT_EQ("3 5", split(15, 1));
    EXPECT_EQ("2 2", split(4));
    EXPECT_EQ("7 7", split(49));
    // The second factor is itself 3 * 5 * 17 * 257 * 65537: here it is enough that it fits into 32
    // bits.
    EXPECT_EQ("2 4294967295", split(0x1FFFFFFFE));
    // The square of the largest prime of 32 bits.
    EXPECT_EQ("4294967291 4294967291", split(0xfffffff600000019));
}

TEST(pq, fails_when_there_are_no_two_factors_of_32_bits)
{
    EXPECT_EQ("none", split(3));
    EXPECT_EQ("none", split(0, 0));
    // Nine bytes are more than a number of 64 bits has.
    EXPECT_FALSE(tg_mtproto_pq_factor(bytes(9, 1)));
    EXPECT_EQ("none", split(0x200000000));
    EXPECT_EQ("none", split(0x600000033));         // 3 and a prime of 34 bits
    EXPECT_EQ("none", split(0xffffffffffffffc5));  // a prime
}
