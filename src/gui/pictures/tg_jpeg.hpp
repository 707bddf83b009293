// Reads JPEG pictures a few pixels at a time, so that the window stays alive meanwhile.
//
//     tg_jpeg jpeg;
//     if (jpeg.open(file) != tg_jpeg_status::ok)
//         return;
//     jpeg.begin(1);  // half as wide and half as high
//     tg_jpeg_block block;
//     while (!jpeg.is_complete() && jpeg.next_block(block) == tg_jpeg_status::ok)
//         jpeg.write_pixels(block, &rgb[3 * (block.top * width + block.left)], 3 * width);
#pragma once

#include "tg_jpeg_headers.hpp"
#include "tg_jpeg_transform.hpp"

inline constexpr int tg_jpeg_largest_scale = 3;

// A piece of the picture. It may be empty where the last pixels were too few for a reduced one.
struct tg_jpeg_block {
    int left = 0;
    int top = 0;
    tg_image_size size;
};

// A block has up to 4 x 4 times 8 x 8 pixels.
inline constexpr std::size_t tg_jpeg_longest_block = 32;

// How a component fills a block.
struct tg_jpeg_plane {
    using side = std::array<std::uint8_t, tg_jpeg_longest_block>;

    tg_jpeg_reduction reduction;
    // The column and the row of the sample for each of the block's pixels.
    side columns{};
    side rows{};
    std::int16_t previous = 0;  // the last first frequency: only differences are stored
    std::array<std::uint8_t, tg_jpeg_longest_block * tg_jpeg_longest_block> samples{};
};

class tg_jpeg {
public:
    // The file has to stay where it is.
    [[nodiscard]] tg_jpeg_status open(tg_bytes_in file);

    // At scale 0, 1, 2 or 3 the picture is whole, or has a half, a quarter or an eighth of its
    // width and height.
    tg_image_size size_at(int scale) const { return {headers_.size.width >> scale, headers_.size.height >> scale}; }

    // May begin again at another scale.
    void begin(int scale);
    bool is_complete() const { return row_ == row_count_; }
    // From the left to the right, and from the top to the bottom.
    [[nodiscard]] tg_jpeg_status next_block(tg_jpeg_block& block);
    // Only of the latest block. Its rows begin `stride` bytes apart.
    void write_pixels(const tg_jpeg_block& block, std::uint8_t* rgb, std::size_t stride) const;

private:
    void read_plane(const tg_jpeg_component& component, tg_jpeg_plane& plane);
    void read_frequencies(const tg_jpeg_component& component, tg_jpeg_plane& plane);
    bool restart_when_due();

    tg_jpeg_headers headers_;
    tg_jpeg_bits bits_;
    std::array<tg_jpeg_plane, 3> planes_;
    int scale_ = 0;
    tg_image_size block_size_;
    int column_ = 0;
    int row_ = 0;
    int column_count_ = 0;
    int row_count_ = 0;
    int until_restart_ = 0;
    unsigned restarts_ = 0;
    // Whether each two columns share their colours, as in most pictures.
    bool has_pairs_ = false;
    tg_jpeg_frequencies frequencies_;
};
