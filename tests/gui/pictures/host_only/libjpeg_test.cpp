// Our JPEG decoder beside libjpeg, which is trusted.
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <string>

#include "test_jpeg.hpp"
#include "tg_avatar.hpp"
#include "tg_image_jpeg.hpp"

using status = tg_jpeg_status;

namespace {

// Names the form in a failure message, as the loops over forms would otherwise not tell which one
// went wrong.
std::string description(const test_jpeg_form& form)
{
    return std::to_string(form.width) + " x " + std::to_string(form.height) + ", samples " +
           std::to_string(form.across) + " x " + std::to_string(form.down) + ", quality " +
           std::to_string(form.quality) + ", restart " + std::to_string(form.restart_interval);
}

// Waves and some noise, neither black nor white.
std::vector<std::uint8_t> waves(const test_jpeg_form& form)
{
    // A fixed seed gives the same noise at each run, so that a failure can be repeated.
    std::mt19937 random(1);
    std::vector<std::uint8_t> pixels;
    // An across of 0 stands for a grey picture with a single component.
    const int components = form.is_cmyk ? 4 : form.across == 0 ? 1 : 3;
    for (int y = 0; y < form.height; ++y)
        for (int x = 0; x < form.width; ++x)
            for (int i = 0; i < components; ++i)
                pixels.push_back(static_cast<std::uint8_t>(128 + 40 * std::sin(x * 0.07 * (i + 1) + y * 0.02) +
                                                           30 * std::sin(y * 0.11 - x * 0.01 * i) +
                                                           static_cast<double>(random() % 9)));
    return pixels;
}

// The mean of the pixels that a reduced one stands for.
double mean_at(const test_picture& whole, int scale, int x, int y, int channel)
{
    // At scale 1, pixel (3, 1) stands for columns 6 and 7 of rows 2 and 3, whose sum is divided by
    // 4. At scale 3 there are 64 pixels, which is 4 to the power of 3.
    int sum = 0;
    for (int i = 0; i < 1 << scale; ++i)
        for (int j = 0; j < 1 << scale; ++j)
            sum +=
                whole
                    .rgb[static_cast<std::size_t>(3 * (((y << scale) + i) * whole.width + (x << scale) + j) + channel)];
    return sum / std::pow(4, scale);
}

// Sides such as 77 and 53 are no multiples of 8, so the last blocks are only partly shown. The
// forms also vary how coarsely colour is sampled, how often the decoder has to restart and how
// much quality is lost.
const std::vector<test_jpeg_form> forms{
    {.width = 64, .height = 48, .across = 1, .down = 1},
    {.width = 77, .height = 53, .across = 1, .down = 1, .restart_interval = 1},
    {.width = 77, .height = 53, .across = 2, .down = 1, .restart_interval = 3},
    {.width = 77, .height = 53, .across = 1, .down = 2},
    {.width = 77, .height = 53, .across = 2, .down = 2, .restart_interval = 7},
    {.width = 77, .height = 53, .across = 4, .down = 1},
    {.width = 77, .height = 53, .across = 4, .down = 2, .restart_interval = 2},
    {.width = 77, .height = 53, .across = 0, .restart_interval = 4},
    {.width = 129, .height = 15, .quality = 100},
    {.width = 15, .height = 129, .quality = 30},
    {.width = 9, .height = 8, .quality = 1},
};

}  // namespace

// At its own size, a picture differs nowhere by more than 1, and a reduced one by no more than 2
// from the mean of what it stands for: both round in between.
TEST(libjpeg, reads_the_same_picture)
{
    for (const test_jpeg_form& form : forms) {
        const std::vector<std::uint8_t> file = encode_jpeg(form, waves(form));
        const test_picture whole = decode_jpeg(file);
        for (int scale = 0; scale <= tg_jpeg_largest_scale; ++scale) {
            // Rounding down leaves out a last column or row that isn't whole: 77 becomes 9 at
            // scale 3, which covers 72 columns. So mean_at never reads beyond the whole picture.
            const tg_image_size size{form.width >> scale, form.height >> scale};
            std::vector<std::uint8_t> rgb(static_cast<std::size_t>(size.bytes()));
            // A side that shrinks to nothing has to be refused; any other size must succeed, or
            // the comparison below would be of zeros.
            ASSERT_EQ(!size.is_empty(),
                      tg_image_decode_jpeg_scaled(file, {rgb, size}, {.largest_side = 4096, .scale = scale}));
            double worst = 0;
            for (std::size_t i = 0; i < rgb.size(); ++i) {
                const int pixel = static_cast<int>(i / 3);
                const double mean =
                    mean_at(whole, scale, pixel % size.width, pixel / size.width, static_cast<int>(i % 3));
                worst = std::max(worst, std::abs(mean - rgb[i]));
            }
            EXPECT_LE(worst, scale == 0 ? 1 : 2) << description(form) << " at scale " << scale;
        }
    }
}

TEST(libjpeg, writes_pictures_that_we_refuse)
{
    // These are valid files, so the answer must be that they are unsupported, not that they are
    // damaged. The RGB one has to be recognised without its Adobe mark too, or its colours would
    // be converted wrongly.
    for (const test_jpeg_form& form :
         {test_jpeg_form{.width = 32, .height = 32, .is_progressive = true},
          test_jpeg_form{.width = 32, .height = 32, .is_cmyk = true},
          test_jpeg_form{.width = 32, .height = 32, .is_rgb = true},
          test_jpeg_form{.width = 32, .height = 32, .is_rgb = true, .has_adobe_mark = false}}) {
        tg_jpeg jpeg;
        EXPECT_EQ(status::unsupported, jpeg.open(encode_jpeg(form, waves(form))));
    }
}

// A thumbnail is a file of this quality without its header and its end.
TEST(libjpeg, writes_the_header_that_thumbnails_lack)
{
    const test_jpeg_form form{.width = 40, .height = 23, .quality = 20};
    const std::vector<std::uint8_t> file = encode_jpeg(form, waves(form));
    std::vector<std::uint8_t> thumbnail{1, 23, 40};
    // Drops 623 bytes of header and 2 of end mark; height and width, which the header held, now
    // stand in front, the height first.
    thumbnail.insert(thumbnail.end(), file.begin() + 623, file.end() - 2);
    std::vector<std::uint8_t> room(file.size());
    const tg_bytes_in expanded = tg_avatar_expand_stripped(thumbnail, room);
    // Comparing whole files proves each byte of the rebuilt header, tables included.
    EXPECT_EQ(file, std::vector<std::uint8_t>(expanded.begin(), expanded.end()));
}

namespace {

// Shows a picture at all sizes, into memory that is no larger than it has to be.
void try_to_show(tg_bytes_in file)
{
    // Exactly the 6000 bytes that 50 x 40 pixels need, so that AddressSanitizer notices a write
    // just one byte beyond them.
    static std::array<std::uint8_t, 3 * 50 * 40> rgb;
    // No scale lets the decoder choose one; 0 and 3 force the full size and the strongest
    // reduction. The results are ignored, because a damaged file may still decode.
    for (const std::optional<int> scale : {std::optional<int>(), std::optional(0), std::optional(3)})
        for (const bool is_smooth : {false, true})
            std::ignore = tg_image_decode_jpeg_scaled(file, {rgb, {50, 40}},
                                                      {.largest_side = 200, .scale = scale, .is_smooth = is_smooth});
    std::ignore = tg_avatar_decode_jpeg(file, {rgb, {40, 40}});
}

}  // namespace

// The sanitizers see what goes wrong here.
TEST(jpeg, may_be_damaged_anywhere)
{
    std::mt19937 random(2);
    for (test_jpeg_form form : forms) {
        // One quality for all forms; the loop works on a copy, so the shared list stays as it is.
        form.quality = 60;
        const std::vector<std::uint8_t> good = encode_jpeg(form, waves(form));
        // Each length up to 700 is tried, which covers every cut within the headers; after that,
        // steps of 29 keep the test short.
        for (std::size_t length = 0; length < good.size(); length += length < 700 ? 1 : 29) {
            // A copy of just this length, not a view into the good file, makes a read beyond the
            // cut leave the allocated memory, where the sanitizer sees it.
            const std::vector<std::uint8_t> cut(good.begin(), good.begin() + static_cast<std::ptrdiff_t>(length));
            try_to_show(cut);
        }
        // Half of them in the headers, where most can be done.
        const std::size_t headers = std::min<std::size_t>(620, good.size());
        // Even turns change only the first 620 bytes, odd ones any byte of the file.
        for (int turn = 0; turn < 300; ++turn) {
            std::vector<std::uint8_t> file = good;
            // One to four bytes change. Since C++17 the new value is drawn before its place, so
            // the fixed seed gives the same files with each compiler.
            for (auto changes = 1 + random() % 4; changes > 0; --changes)
                file[random() % (turn % 2 == 0 ? headers : file.size())] = static_cast<std::uint8_t>(random());
            try_to_show(file);
        }
    }
}
