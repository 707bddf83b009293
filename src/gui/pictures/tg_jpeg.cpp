/*
 * Turns the bits of a JPEG picture into red, green and blue bytes, one block at a time. open has
 * the headers read, begin lays out the planes for a scale and goes back to the first bit, and
 * next_block decodes the samples of each component into planes_. write_pixels then joins these
 * planes, so it has to be called before another next_block overwrites them. Faults in the bits are
 * kept by bits_, which next_block asks once all planes are read.
 */
#include "tg_jpeg.hpp"

namespace {

// Where the frequencies stand in a block, in the order in which they are stored.
constexpr std::array<std::uint8_t, 64> zigzag{
    0,  1,  8,  16, 9,  2,  3,  10, 17, 24, 32, 25, 18, 11, 4,  5,  12, 19, 26, 33, 40, 48,
    41, 34, 27, 20, 13, 6,  7,  14, 21, 28, 35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23,
    30, 37, 44, 51, 58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61, 54, 47, 55, 62, 63,
};

// How often a component is halved: less often when it has fewer samples than the picture has pixels.
int reduction_of(int scale, int most_blocks, int blocks)
{
    // With components of 2 and 1 blocks across, scale 1 gives 1 for the first and 0 for the
    // second: the second has only half the samples already, so it stays as it is.
    for (; scale > 0 && most_blocks % (2 * blocks) == 0; --scale)
        blocks *= 2;
    return scale;
}

constexpr std::size_t longest = tg_jpeg_longest_block;

// Numbers with 16 bits behind the point.
constexpr int fixed(double value)
{
    return (static_cast<int>(2 * 65536 * value) + 1) / 2;
}

// What the colours add to the brightness of a row's pixels, so that the sums are places in
// tg_jpeg_limits.
struct tints {
    std::array<std::size_t, longest> red;
    std::array<std::size_t, longest> green;
    std::array<std::size_t, longest> blue;

    void put(std::size_t x, int blueness, int redness)
    {
        // Starting at tg_jpeg_first_limit leaves room for negative sums, and the half rounds them.
        // A redness of 100 makes 140.2 and so 140 places past that limit, and -100 makes 140
        // places before it.
        constexpr int middle = static_cast<int>(tg_jpeg_first_limit << 16) + fixed(0.5);
        red[x] = static_cast<unsigned>(middle + redness * fixed(1.402)) >> 16;
        green[x] = static_cast<unsigned>(middle - blueness * fixed(0.34414) - redness * fixed(0.71414)) >> 16;
        blue[x] = static_cast<unsigned>(middle + blueness * fixed(1.772)) >> 16;
    }
};

void write_pixel(std::uint8_t* rgb, std::size_t level, std::size_t red, std::size_t green, std::size_t blue)
{
    rgb[0] = tg_jpeg_limits[level + red];
    rgb[1] = tg_jpeg_limits[level + green];
    rgb[2] = tg_jpeg_limits[level + blue];
}

const std::uint8_t* row_of(const tg_jpeg_plane& plane, std::size_t y)
{
    return &plane.samples[plane.rows[y] * longest];
}

}  // namespace

tg_jpeg_status tg_jpeg::open(tg_bytes_in file)
{
    const tg_jpeg_status status = tg_jpeg_read_headers(file, headers_);
    // Both at 0 make is_complete true, so that no block is asked for until begin has counted the
    // rows.
    row_ = row_count_ = 0;
    return status;
}

void tg_jpeg::begin(int scale)
{
    const auto components = std::span(headers_.components).first(headers_.component_count);
    const int across = std::ranges::max(components, {}, &tg_jpeg_component::across).across;
    const int down = std::ranges::max(components, {}, &tg_jpeg_component::down).down;
    scale_ = scale;
    block_size_ = {8 * across >> scale, 8 * down >> scale};
    // Rounded up, since the file fills up its last blocks: 100 pixels in blocks of 16 make 7
    // columns. The scale has no part in it, because the same bits are read at each scale.
    column_count_ = (headers_.size.width + 8 * across - 1) / (8 * across);
    row_count_ = (headers_.size.height + 8 * down - 1) / (8 * down);
    column_ = row_ = 0;
    bits_ = tg_jpeg_bits(headers_.data);
    until_restart_ = headers_.restart_interval;
    restarts_ = 0;

    // A grey picture has colours too, which are always 0.
    for (tg_jpeg_plane& plane : planes_) {
        plane = {};
        plane.samples.fill(128);
    }
    for (std::size_t i = 0; i < components.size(); ++i) {
        const tg_jpeg_component& component = components[i];
        tg_jpeg_reduction& reduction = planes_[i].reduction;
        reduction = {reduction_of(scale, across, component.across), reduction_of(scale, down, component.down)};
        // Pixels share a sample where a component has fewer: with 8 samples for 16 pixels, pixel 5
        // takes sample 5 * 8 / 16 = 2.
        for (int x = 0; x < block_size_.width; ++x)
            planes_[i].columns[static_cast<std::size_t>(x)] =
                static_cast<std::uint8_t>(x * (8 * component.across >> reduction.across) / block_size_.width);
        for (int y = 0; y < block_size_.height; ++y)
            planes_[i].rows[static_cast<std::size_t>(y)] =
                static_cast<std::uint8_t>(y * (8 * component.down >> reduction.down) / block_size_.height);
    }
    const auto& [bright, blue, red] = planes_;
    has_pairs_ = true;
    for (std::size_t x = 0; x < static_cast<std::size_t>(block_size_.width); ++x)
        has_pairs_ = has_pairs_ && bright.columns[x] == x && blue.columns[x] == blue.columns[x & ~std::size_t{1}] &&
                     red.columns[x] == red.columns[x & ~std::size_t{1}];
}

tg_jpeg_status tg_jpeg::next_block(tg_jpeg_block& block)
{
    if (!restart_when_due())
        return tg_jpeg_status::damaged;
    for (std::size_t i = 0; i < headers_.component_count; ++i)
        read_plane(headers_.components[i], planes_[i]);
    if (bits_.is_overrun())
        return tg_jpeg_status::damaged;

    const tg_image_size whole_size = size_at(scale_);
    block.left = column_ * block_size_.width;
    block.top = row_ * block_size_.height;
    // size_at rounds down, while the blocks were counted upwards: a width of 17 at scale 1 gives 8
    // pixels, but three blocks of 4, and the third is left with none.
    block.size = {std::clamp(whole_size.width - block.left, 0, block_size_.width),
                  std::clamp(whole_size.height - block.top, 0, block_size_.height)};
    if (++column_ == column_count_) {
        column_ = 0;
        ++row_;
    }
    return tg_jpeg_status::ok;
}

bool tg_jpeg::restart_when_due()
{
    // With an interval of 4, the first four calls count from 4 down to 0, and the fifth finds the
    // 0. That call already belongs to the new interval, so only 3 are left to count.
    if (headers_.restart_interval == 0 || until_restart_-- > 0)
        return true;
    until_restart_ = headers_.restart_interval - 1;
    for (tg_jpeg_plane& plane : planes_)
        plane.previous = 0;
    return bits_.skip_restart(restarts_++);
}

void tg_jpeg::read_plane(const tg_jpeg_component& component, tg_jpeg_plane& plane)
{
    const std::size_t width = 8U >> plane.reduction.across;
    const std::size_t height = 8U >> plane.reduction.down;
    std::uint8_t* row = plane.samples.data();
    // The 8 x 8 blocks of a component come row by row. Two across and two down, not reduced, begin
    // at samples 0, 8, 256 and 264, as a row of the plane is 32 samples long.
    for (int y = 0; y < component.down; ++y, row += height * longest) {
        for (int x = 0; x < component.across; ++x) {
            read_frequencies(component, plane);
            tg_jpeg_transform(frequencies_, plane.reduction, row + static_cast<std::size_t>(x) * width, longest);
        }
    }
}

void tg_jpeg::read_frequencies(const tg_jpeg_component& component, tg_jpeg_plane& plane)
{
    frequencies_.clear();
    const std::array<std::uint8_t, 64>& steps = headers_.steps[component.steps];
    plane.previous =
        static_cast<std::int16_t>(plane.previous + headers_.first_codes[component.first_code].read(bits_).number);
    frequencies_.values[0] = static_cast<std::int16_t>(plane.previous * steps[0]);
    std::size_t places = 0;

    const tg_jpeg_code& code = headers_.other_codes[component.other_code];
    for (std::size_t i = 1; i < zigzag.size(); ++i) {
        // The upper half of the byte counts zeros, and the lower half is the length of the number.
        // So 0xF0 steps over 15 places and writes a 0 to the next one, which makes 16 zeros.
        const tg_jpeg_code::symbol next = code.read(bits_);
        if (next.byte == 0)
            break;
        // So many frequencies before this one are 0.
        i += next.byte >> 4;
        if (i >= zigzag.size()) {
            bits_.give_up();
            break;
        }
        const std::size_t place = zigzag[i];
        frequencies_.values[place] = static_cast<std::int16_t>(next.number * steps[i]);
        // The joined bits tell how many columns and rows are in use, so that tg_jpeg_transform can
        // leave out the others: places 1 and 8 make 9, which means two columns and two rows.
        places |= place;
    }
    frequencies_.places = places;
}

void tg_jpeg::write_pixels(const tg_jpeg_block& block, std::uint8_t* rgb, std::size_t stride) const
{
    const auto& [bright, blue, red] = planes_;
    const auto width = static_cast<std::size_t>(block.size.width);
    const std::size_t pairs_end = has_pairs_ ? width / 2 * 2 : 0;
    tints tint;
    for (std::size_t y = 0; y < static_cast<std::size_t>(block.size.height); ++y, rgb += stride) {
        // Most often two rows have the same colours, too.
        if (y == 0 || blue.rows[y] != blue.rows[y - 1] || red.rows[y] != red.rows[y - 1]) {
            const std::uint8_t* const blue_row = row_of(blue, y);
            const std::uint8_t* const red_row = row_of(red, y);
            // With pairs only the even columns are filled. This covers the single column at the
            // end of an odd width, too: for 5 they are 0, 2 and 4.
            for (std::size_t x = 0; x < width; x += has_pairs_ ? 2 : 1)
                tint.put(x, blue_row[blue.columns[x]] - 128, red_row[red.columns[x]] - 128);
        }
        const std::uint8_t* const row = row_of(bright, y);
        std::uint8_t* out = rgb;
        std::size_t x = 0;
        for (; x < pairs_end; x += 2, out += 6) {
            const std::size_t r = tint.red[x];
            const std::size_t g = tint.green[x];
            const std::size_t b = tint.blue[x];
            write_pixel(out, row[x], r, g, b);
            write_pixel(out + 3, row[x + 1], r, g, b);
        }
        for (; x < width; ++x, out += 3)
            write_pixel(out, row[bright.columns[x]], tint.red[x], tint.green[x], tint.blue[x]);
    }
}
