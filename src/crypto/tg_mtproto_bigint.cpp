#include "tg_mtproto_bigint.hpp"

#include <algorithm>

#include "tg_guard.hpp"
#include "tg_mtproto_montgomery.hpp"

namespace {

constexpr std::size_t word_count = 2048 / tg_word_bits;
using big_words = tg_words<word_count>;

// A big integer to calculate with, forgotten when it goes.
struct big_number : big_words {
    explicit big_number(const big_words& words) : big_words(words) {}
    explicit big_number(const tg_bigint& from)
    {
        for (std::size_t i = 0; i < word_count; ++i)
            (*this)[i] = tg_load_big<tg_word>(from.data() + from.size() - (i + 1) * sizeof(tg_word));
    }
    big_number(const big_number&) = default;
    big_number& operator=(const big_number&) = default;
    ~big_number() { tg_wipe(data(), sizeof(big_words)); }

    tg_bigint bytes() const
    {
        tg_bigint value;
        for (std::size_t i = 0; i < word_count; ++i)
            tg_store_big(value.data() + value.size() - (i + 1) * sizeof(tg_word), (*this)[i]);
        return value;
    }
};

// a * b modulo m, whatever a and b are.
big_number product_mod(big_number a, const big_number& b, const big_number& m)
{
    tg_words_reduce(a, m);
    big_number product(big_words{});
    for (std::size_t bit = 0; bit < word_count * tg_word_bits; ++bit) {
        if (tg_words_bit(b, bit))
            tg_words_add_mod(product, a, m);
        tg_words_add_mod(a, a, m);
    }
    return product;
}

// The bits of an exponent, the lowest one first.
class exponent_bits {
public:
    explicit exponent_bits(tg_bytes_in exponent) : bytes_(exponent)
    {
        while (!bytes_.empty() && bytes_[0] == 0)
            bytes_ = bytes_.subspan(1);
    }

    std::size_t count() const { return 8 * bytes_.size(); }
    // `width` bits from `lowest` on, which lie in one byte.
    unsigned digit(std::size_t lowest, unsigned width) const
    {
        const unsigned byte = bytes_[bytes_.size() - 1 - lowest / 8];
        return byte >> lowest % 8 & ((1U << width) - 1);
    }

private:
    tg_bytes_in bytes_;
};

constexpr unsigned widest_digit = 4;

// The numbers of an exponentiation at work: too many for a small stack, and all zero between
// two of them.
struct {
    std::array<big_words, 1 << widest_digit> powers;
    big_words result;
    tg_wide_words<word_count> product;

    void multiply(const tg_montgomery<word_count>& form, big_words& x, const big_words& factor)
    {
        tg_words_multiply(product, x, factor);
        form.reduce(x, product);
    }
    void square_result(const tg_montgomery<word_count>& form)
    {
        tg_words_square(product, result);
        form.reduce(result, product);
    }
} mont_pow;

big_number power_mod_odd(const big_number& base, const exponent_bits& exponent, const big_number& m)
{
    const tg_montgomery<word_count> form(m);
    const tg_at_scope_end forget([] { tg_wipe(&mont_pow, sizeof mont_pow); });

    // A table of powers pays for long exponents only.
    const unsigned digit_width = exponent.count() > 64 ? widest_digit : 1;
    auto& powers = mont_pow.powers;
    powers[1] = base;
    mont_pow.multiply(form, powers[1], form.r_squared);
    for (std::size_t i = 2; i < std::size_t{1} << digit_width; ++i) {
        powers[i] = powers[i - 1];
        mont_pow.multiply(form, powers[i], powers[1]);
    }

    mont_pow.result = form.one;
    for (std::size_t bit = exponent.count(); bit > 0;) {
        bit -= digit_width;
        for (unsigned i = 0; i < digit_width; ++i)
            mont_pow.square_result(form);
        const unsigned digit = exponent.digit(bit, digit_width);
        if (digit != 0)
            mont_pow.multiply(form, mont_pow.result, powers[digit]);
    }
    mont_pow.multiply(form, mont_pow.result, big_words{1});
    return big_number(mont_pow.result);
}

// Nothing of the service's has an even modulus, so this one may take its time.
big_number power_mod_even(const big_number& base, const exponent_bits& exponent, const big_number& m)
{
    big_number result(big_words{1});
    for (std::size_t bit = exponent.count(); bit-- > 0;) {
        result = product_mod(result, result, m);
        if (exponent.digit(bit, 1) != 0)
            result = product_mod(base, result, m);
    }
    return result;
}

}  // namespace

bool tg_mtproto_bigint_is_zero(tg_bytes_in value)
{
    return std::all_of(value.begin(), value.end(), [](std::uint8_t byte) { return byte == 0; });
}

std::strong_ordering tg_mtproto_bigint_cmp(const tg_bigint& a, const tg_bigint& b)
{
    return std::lexicographical_compare_three_way(a.begin(), a.end(), b.begin(), b.end());
}

void tg_mtproto_bigint_sub(tg_bigint& a, const tg_bigint& b)
{
    big_number difference(a);
    tg_words_sub(difference, big_number(b));
    a = difference.bytes();
}

void tg_mtproto_bigint_add_mod(tg_bigint& a, const tg_bigint& b, const tg_bigint& m)
{
    big_number sum(a);
    tg_words_add_mod(sum, big_number(b), big_number(m));
    a = sum.bytes();
}

tg_bigint tg_mtproto_bigint_sub_mod(const tg_bigint& a, const tg_bigint& b, const tg_bigint& m)
{
    big_number difference(a);
    if (tg_words_sub(difference, big_number(b)) != 0)
        tg_words_add(difference, big_number(m));
    return difference.bytes();
}

tg_bigint tg_bigint_mod_reduce(const tg_bigint& x, const tg_bigint& m)
{
    big_number rest(x);
    tg_words_reduce(rest, big_number(m));
    return rest.bytes();
}

tg_bigint tg_mtproto_bigint_mod_mul(const tg_bigint& a, const tg_bigint& b, const tg_bigint& m)
{
    return product_mod(big_number(a), big_number(b), big_number(m)).bytes();
}

tg_bigint tg_mtproto_bigint_mod_exp(const tg_bigint& base, tg_bytes_in exponent, const tg_bigint& m)
{
    constexpr std::size_t longest_exponent = 512;
    const exponent_bits bits(exponent.first(std::min(exponent.size(), longest_exponent)));
    const big_number modulus(m);
    big_number rest(base);
    tg_words_reduce(rest, modulus);
    const bool is_odd = modulus[0] % 2 != 0;
    return (is_odd ? power_mod_odd : power_mod_even)(rest, bits, modulus).bytes();
}

tg_bigint tg_mtproto_bigint_from_u32(std::uint32_t value)
{
    tg_bigint number;
    tg_store_big(number.data() + number.size() - sizeof value, value);
    return number;
}

tg_bigint tg_mtproto_bigint_from_bytes(tg_bytes_in value)
{
    tg_bigint number;
    const tg_bytes_in lowest = value.last(std::min(value.size(), number.size()));
    std::copy(lowest.begin(), lowest.end(), number.end() - static_cast<std::ptrdiff_t>(lowest.size()));
    return number;
}

void tg_mtproto_bigint_mul_bytes(tg_bytes_in a, tg_bytes_in b, tg_bytes_out product)
{
    std::fill(product.begin(), product.end(), std::uint8_t{0});
    // Counted from the lowest byte, which stands last.
    for (std::size_t i = 0; i < a.size() && i < product.size(); ++i) {
        std::uint32_t sum = 0;
        for (std::size_t j = 0; i + j < product.size() && (j < b.size() || sum != 0); ++j) {
            std::uint8_t& place = product[product.size() - 1 - i - j];
            const std::uint32_t factor = j < b.size() ? b[b.size() - 1 - j] : 0;
            sum += place + a[a.size() - 1 - i] * factor;
            place = static_cast<std::uint8_t>(sum);
            sum >>= 8;
        }
    }
}

void tg_mtproto_bigint_add_bytes(tg_bytes_out sum, tg_bytes_in addend)
{
    std::uint32_t carry = 0;
    for (std::size_t i = 0; i < sum.size() && (i < addend.size() || carry != 0); ++i) {
        std::uint8_t& place = sum[sum.size() - 1 - i];
        carry += place + (i < addend.size() ? addend[addend.size() - 1 - i] : 0U);
        place = static_cast<std::uint8_t>(carry);
        carry >>= 8;
    }
}

tg_bytes_in tg_mtproto_bigint_trim(tg_bytes_in value)
{
    while (value.size() > 1 && value[0] == 0)
        value = value.subspan(1);
    return value;
}
