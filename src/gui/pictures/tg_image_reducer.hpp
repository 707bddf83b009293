// Makes a picture smaller: each pixel of the new one is the mean of those that fall into it, so that thin lines stay.
// The rows come one after the other, and nobody needs the whole picture at once.
#pragma once

#include <vector>

#include "tg_image.hpp"

class tg_image_reducer {
public:
    // The target isn't larger than the picture, and has to stay where it is.
    tg_image_reducer(tg_image_size from, tg_image_out to);

    // The picture's next row.
    void add_row(const std::uint8_t* rgb);
    // Of the target.
    int rows_ready() const { return row_; }

private:
    void write_row();

    tg_image_size from_;
    tg_image_out to_;
    // The sum that each pixel of a row belongs to, and for each sum, whether it has one pixel more than the least.
    std::vector<std::uint32_t> sum_of_;
    std::vector<std::uint8_t> has_more_;
    std::vector<std::uint32_t> sums_;
    std::uint32_t rows_summed_ = 0;
    int added_ = 0;
    int row_ = 0;
};

// A picture in another size: one that becomes larger is mixed smoothly. False when one of them isn't whole.
[[nodiscard]] bool tg_image_scale_rgb(tg_image_in from, tg_image_out to);
