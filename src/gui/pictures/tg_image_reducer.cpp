/*
 * Shrinks a picture by summing and dividing. The constructor settles once which sum each column
 * belongs to, add_row adds a row to the sums, and write_row turns them into a row of the target
 * and clears them for the next. For a picture that is in memory as a whole, tg_image_scale_rgb
 * feeds the rows itself, and leaves to the bilinear scaler what grows in either direction.
 */
#include "tg_image_reducer.hpp"

#include <algorithm>

namespace {

// The target's row or column that a picture's falls into.
int place_of(int index, int length, int target_length)
{
    return static_cast<int>(std::int64_t{index} * target_length / length);
}

}  // namespace

tg_image_reducer::tg_image_reducer(tg_image_size from, tg_image_out to)
    : from_(from), to_(to), sums_(3 * static_cast<std::size_t>(to.size.width))
{
    // Each target column gets this many columns or one more. From 5 to 2, columns 0 to 2 fall into
    // the first and 3 and 4 into the second: the counts are 3 and 2, the least is 2, and has_more_
    // is 1 and 0.
    const int least = from.width / to.size.width;
    std::vector<int> counts(static_cast<std::size_t>(to.size.width));
    sum_of_.reserve(static_cast<std::size_t>(from.width));
    for (int x = 0; x < from.width; ++x) {
        const auto column = static_cast<std::uint32_t>(place_of(x, from.width, to.size.width));
        sum_of_.push_back(3 * column);
        ++counts[column];
    }
    for (const int count : counts)
        has_more_.push_back(count > least ? 1 : 0);
}

void tg_image_reducer::add_row(const std::uint8_t* rgb)
{
    // Rows beyond the picture's last are ignored, as there is no row of the target left for them.
    if (row_ == to_.size.height)
        return;
    for (const std::uint32_t sum : sum_of_) {
        std::uint32_t* const to = &sums_[sum];
        to[0] += rgb[0];
        to[1] += rgb[1];
        to[2] += rgb[2];
        rgb += 3;
    }
    ++rows_summed_;
    // Looks at where the next row would fall: once that is beyond the current target row, its sums
    // are complete. After the last row the place equals the target's height, so the final row is
    // written too.
    if (place_of(++added_, from_.height, to_.size.height) > row_)
        write_row();
}

void tg_image_reducer::write_row()
{
    // A division for each of them would take longer than all else.
    struct divisor {
        // Multiplying by the inverse and shifting by 32 bits stands in for the division, and half
        // the count rounds it. With a count of 4, a sum of 10 becomes 12 and gives 3. A count of 1
        // makes the inverse larger than 32 bits can hold.
        explicit divisor(std::uint32_t count) : half(count / 2), inverse((std::uint64_t{1} << 32) / count + 1) {}
        std::uint32_t half;
        std::uint64_t inverse;
    };
    const std::uint32_t least = rows_summed_ * static_cast<std::uint32_t>(from_.width / to_.size.width);
    // Only two counts occur within a row, so two divisors are enough, and has_more_ picks between
    // them. With 3 rows summed and a least of 2 columns they are 6 and 9.
    const std::array divisors{divisor(least), divisor(least + rows_summed_)};
    const std::uint32_t* sum = sums_.data();
    std::uint8_t* to = &to_.rgb[to_.size.offset_of(0, row_)];
    for (const std::uint8_t more : has_more_) {
        const divisor& by = divisors[more];
        for (int channel = 0; channel < 3; ++channel)
            *to++ = static_cast<std::uint8_t>((*sum++ + by.half) * by.inverse >> 32);
    }
    std::ranges::fill(sums_, 0U);
    rows_summed_ = 0;
    ++row_;
}

bool tg_image_scale_rgb(tg_image_in from, tg_image_out to)
{
    if (!tg_image_is_whole(from) || !tg_image_is_whole(to) || !to.size.is_within(from.size))
        return tg_image_scale_rgb_bilinear(from, to);
    tg_image_reducer reducer(from.size, to);
    for (int y = 0; y < from.size.height; ++y)
        reducer.add_row(&from.rgb[from.size.offset_of(0, y)]);
    return true;
}
