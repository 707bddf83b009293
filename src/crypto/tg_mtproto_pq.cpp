#include "tg_mtproto_pq.hpp"

#include <algorithm>
#include <numeric>

#include "tg_mtproto_montgomery.hpp"

namespace {

constexpr std::size_t word_count = 64 / tg_word_bits;
using number = tg_words<word_count>;

number words_of(std::uint64_t value)
{
    number words{};
    for (std::size_t i = 0; i < word_count; ++i)
        words[i] = static_cast<tg_word>(value >> i * tg_word_bits);
    return words;
}

std::uint64_t value_of(const number& words)
{
    std::uint64_t value = 0;
    for (std::size_t i = 0; i < word_count; ++i)
        value |= std::uint64_t{words[i]} << i * tg_word_bits;
    return value;
}

number distance(const number& a, const number& b)
{
    number larger = a;
    if (tg_words_sub(larger, b) == 0)
        return larger;
    larger = b;
    tg_words_sub(larger, a);
    return larger;
}

// Pollard's walk y -> y * y + c modulo n. Two places of it that are the same modulo a factor
// of n share that factor in their distance. All numbers stand in Montgomery's form, which
// changes no common factor.
class walk {
public:
    walk(std::uint64_t n, std::uint64_t c) : n_(n), form_(words_of(n)), c_(in_form(c % n)), y_(in_form(2)) {}

    // Brent's way to look for the two places.
    std::uint64_t factor()
    {
        // Where there are two factors of 32 bits, they are met within some 100,000 steps.
        constexpr std::uint32_t longest_round = 400000;
        std::uint64_t found = 1;
        for (std::uint32_t round = 1; found == 1 && round <= longest_round; round *= 2) {
            x_ = y_;
            for (std::uint32_t i = 0; i < round; ++i)
                step();
            for (std::uint32_t done = 0; done < round && found == 1; done += steps_at_once)
                found = walk_on(std::min(steps_at_once, round - done));
        }
        if (found == 1 || found == n_)
            found = walk_again();
        return found > 1 && found < n_ ? found : 0;
    }

private:
    // A common factor is looked for in the product of so many distances.
    static constexpr std::uint32_t steps_at_once = 128;

    number product(const number& a, const number& b) const
    {
        tg_wide_words<word_count> whole;
        tg_words_multiply(whole, a, b);
        number result;
        form_.reduce(result, whole);
        return result;
    }
    number in_form(std::uint64_t value) const { return product(words_of(value), form_.r_squared); }

    void step()
    {
        y_ = product(y_, y_);
        tg_words_add_mod(y_, c_, form_.m);
    }

    std::uint64_t walk_on(std::uint32_t steps)
    {
        start_ = y_;
        for (std::uint32_t i = 0; i < steps; ++i) {
            step();
            const number apart = distance(x_, y_);
            if (apart != number{})
                distances_ = product(distances_, apart);
        }
        return std::gcd(value_of(distances_), n_);
    }

    // When the last steps met all factors at once: the same steps one by one.
    std::uint64_t walk_again()
    {
        y_ = start_;
        std::uint64_t found = 1;
        for (std::uint32_t i = 0; found == 1 && i <= steps_at_once; ++i) {
            step();
            found = std::gcd(value_of(distance(x_, y_)), n_);
        }
        return found;
    }

    std::uint64_t n_;
    tg_montgomery<word_count> form_;
    number c_;
    number y_;
    number x_ = y_;
    number start_ = y_;
    number distances_ = form_.one;
};

}  // namespace

std::uint64_t tg_mtproto_pq_rho(std::uint64_t n, std::uint64_t c)
{
    if (n <= 3)
        return 0;
    return n % 2 == 0 ? 2 : walk(n, c).factor();
}

std::optional<tg_mtproto_pq_factors> tg_mtproto_pq_factor(tg_bytes_in pq)
{
    constexpr std::uint64_t largest_factor = 0xFFFFFFFF;
    // A prime has none, and shouldn't keep a slow processor busy for minutes.
    constexpr std::uint64_t last_constant = 8;
    if (pq.empty() || pq.size() > sizeof(std::uint64_t))
        return {};
    std::uint64_t n = 0;
    for (const std::uint8_t byte : pq)
        n = n << 8 | byte;
    for (std::uint64_t c = 1; c <= last_constant; ++c) {
        const std::uint64_t factor = tg_mtproto_pq_rho(n, c);
        if (factor == 0)
            continue;
        const std::uint64_t other = n / factor;
        if (factor <= largest_factor && other <= largest_factor)
            return tg_mtproto_pq_factors{static_cast<std::uint32_t>(std::min(factor, other)),
                                         static_cast<std::uint32_t>(std::max(factor, other))};
    }
    return {};
}
