#include "tg_jpeg_transform.hpp"

#include <algorithm>
#include <bit>

namespace {

// Numbers with 13 bits behind the point. They wrap around: a damaged picture may ask for more
// than there is room for, and gets some colour.
using number = std::uint32_t;
constexpr int point = 13;

constexpr number fixed(double value)
{
    return (static_cast<number>(value * (2 << point)) + 1) / 2;
}

// What makes a number that loses some bits the nearest one.
constexpr number half_of(int bits)
{
    return number{1} << (bits - 1);
}

// Eight frequencies of a row or a column. Frequency 0 counts once, and frequency i counts
// sqrt(2) * cos((2 * x + 1) * i * pi / 16) times at sample x.
using line = std::array<number, 8>;

// Gives `put` all eight samples, or the means of 2, 4 or 8 neighbours, each with the offset. What
// the odd frequencies add to one half of the samples, they subtract from the other half. Of the
// frequencies only the first `used` ones aren't 0: the compiler leaves out what the others would add.
template <std::size_t count, std::size_t used, class function>
void transform(const line& frequencies, number offset, function put)
{
    line f{};
    std::copy_n(frequencies.begin(), used, f.begin());
    const auto put_pair = [&](std::size_t i, number even, number odd) {
        put(i, even + odd);
        put(count - 1 - i, even - odd);
    };
    const number first = (f[0] << point) + offset;
    if constexpr (count == 8) {
        const number outer = first + (f[4] << point);
        const number inner = first - (f[4] << point);
        const number common = (f[2] + f[6]) * fixed(0.541196100);
        const number fast = common + f[2] * fixed(0.765366865);
        const number slow = common - f[6] * fixed(1.847759065);
        // Nine multiplications in place of sixteen, as Loeffler, Ligtenberg and Moschytz found.
        const number all = (f[1] + f[3] + f[5] + f[7]) * fixed(1.175875602);
        const number all15 = all - (f[1] + f[5]) * fixed(0.390180644);
        const number all37 = all - (f[3] + f[7]) * fixed(1.961570560);
        const number all17 = (f[1] + f[7]) * fixed(0.899976223);
        const number all35 = (f[3] + f[5]) * fixed(2.562915447);
        put_pair(0, outer + fast, f[1] * fixed(1.501321110) + all15 - all17);
        put_pair(1, inner + slow, f[3] * fixed(3.072711026) + all37 - all35);
        put_pair(2, inner - slow, f[5] * fixed(2.053119869) + all15 - all35);
        put_pair(3, outer - fast, f[7] * fixed(0.298631336) + all37 - all17);
    } else if constexpr (count == 4) {
        const number second = f[2] * fixed(0.923879533) - f[6] * fixed(0.382683433);
        put_pair(0, first + second,
                 f[1] * fixed(1.281457724) + f[3] * fixed(0.449988111) - f[5] * fixed(0.300672443) -
                     f[7] * fixed(0.254897789));
        put_pair(1, first - second,
                 f[1] * fixed(0.530797179) - f[3] * fixed(1.086367402) + f[5] * fixed(0.725887490) -
                     f[7] * fixed(0.105582121));
    } else if constexpr (count == 2) {
        put_pair(0, first,
                 f[1] * fixed(0.906127446) - f[3] * fixed(0.318189645) + f[5] * fixed(0.212607524) -
                     f[7] * fixed(0.180239955));
    } else {
        put(0, first);
    }
}

// Between the two passes, two bits more are kept than a whole number needs.
constexpr int kept = 2;

template <std::size_t count, std::size_t used>
void transform_columns(const tg_jpeg_frequencies& frequencies, std::size_t column_count, std::array<line, 8>& rows)
{
    for (std::size_t x = 0; x < column_count; ++x) {
        line column;
        number others = 0;
        for (std::size_t y = 0; y < used; ++y) {
            column[y] = static_cast<number>(frequencies.values[8 * y + x]);
            others |= y > 0 ? column[y] : 0;
        }
        // Many columns have but one frequency.
        if (others == 0) {
            for (std::size_t y = 0; y < count; ++y)
                rows[y][x] = column[0] << kept;
            continue;
        }
        constexpr int lost = point - kept;
        transform<count, used>(column, half_of(lost), [&](std::size_t y, number sample) {
            rows[y][x] = static_cast<number>(static_cast<std::int32_t>(sample) >> lost);
        });
    }
}

template <std::size_t count, std::size_t used>
void transform_rows(const std::array<line, 8>& rows, std::size_t row_count, std::uint8_t* out, std::size_t stride)
{
    for (std::size_t y = 0; y < row_count; ++y, out += stride) {
        // A frequency counts 8 times as much as a sample.
        constexpr int lost = point + kept + 3;
        constexpr number middle = 128 + tg_jpeg_first_limit;
        transform<count, used>(rows[y], half_of(lost) + (middle << lost), [&](std::size_t x, number sample) {
            out[x] = tg_jpeg_limits[(sample >> lost) % tg_jpeg_limits.size()];
        });
    }
}

// By how many frequencies are used: 1, 2, 4 or 8.
template <std::size_t count>
constexpr std::array columns_to{transform_columns<count, 1>, transform_columns<count, 2>, transform_columns<count, 4>,
                                transform_columns<count, 8>};
template <std::size_t count>
constexpr std::array rows_to{transform_rows<count, 1>, transform_rows<count, 2>, transform_rows<count, 4>,
                             transform_rows<count, 8>};

}  // namespace

void tg_jpeg_transform(const tg_jpeg_frequencies& frequencies, tg_jpeg_reduction reduction, std::uint8_t* out,
                       std::size_t stride)
{
    static constexpr std::array columns{columns_to<8>, columns_to<4>, columns_to<2>, columns_to<1>};
    static constexpr std::array rows{rows_to<8>, rows_to<4>, rows_to<2>, rows_to<1>};
    const auto used_columns = static_cast<std::size_t>(std::bit_width(frequencies.places % 8));
    const auto used_rows = static_cast<std::size_t>(std::bit_width(frequencies.places / 8));
    std::array<line, 8> between;
    columns[static_cast<std::size_t>(reduction.down)][used_rows](frequencies, std::size_t{1} << used_columns, between);
    rows[static_cast<std::size_t>(reduction.across)][used_columns](between, 8U >> reduction.down, out, stride);
}
