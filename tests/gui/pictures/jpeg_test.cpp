/*
 * Decodes mosaics, JPEG files made of even tiles of 16 x 16 pixels, so that a pixel's level tells
 * which tile it came from. A decoder is begun with a target and a choice of size, then stepped by
 * a number of blocks until it is complete or fails, and writes into the target on the way. Because
 * the targets start as zeros, the tests can see what hasn't been drawn yet.
 */
#include <gtest/gtest.h>

#include "test_mosaic.hpp"
#include "tg_image_jpeg.hpp"

namespace {

using status = tg_jpeg_status;
using progress = tg_image_jpeg_progress;

// Owns the pixels that a decoder writes to. The conversion only lends them, so a picture has to
// outlive the decoder begun with it.
struct picture {
    explicit picture(tg_image_size wanted) : size(wanted), rgb(static_cast<std::size_t>(wanted.bytes())) {}

    operator tg_image_out() { return {rgb, size}; }
    int at(int x, int y) const { return rgb[size.offset_of(x, y)]; }

    tg_image_size size;
    std::vector<std::uint8_t> rgb;
};

// The outcome of beginning to decode; a scale of -1 means that there is no decoder.
struct beginning {
    status result;
    int scale;
    bool operator==(const beginning&) const = default;
};

// GoogleTest finds this by its argument's namespace, so it has to stay beside the type.
void PrintTo(const beginning& what, std::ostream* out)
{
    *out << static_cast<int>(what.result) << " at " << what.scale;
}

// Begins and drops the decoder at once, as only the status and the chosen scale matter to the
// callers.
beginning begin(tg_bytes_in file, tg_image_out target, const tg_image_jpeg_choice& choice)
{
    beginning result{};
    const auto decoder = tg_image_jpeg_decoder_begin(file, target, choice, result.result);
    result.scale = decoder != nullptr ? decoder->scale : -1;
    return result;
}

}  // namespace

TEST(jpeg, is_decoded_at_each_size)
{
    // Its last column and its last row of tiles aren't whole.
    const std::vector<std::uint8_t> file = mosaic(43, 27);
    for (int scale = 0; scale <= 3; ++scale) {
        picture shown({43 >> scale, 27 >> scale});
        ASSERT_TRUE(tg_image_decode_jpeg_scaled(file, shown, {.largest_side = 43, .scale = scale}));
        // Going back to the full size finds the tile: at scale 2, pixel (5, 4) stands for (20,
        // 16), which is tile 1 * 3 + 1, the fifth. There are three tiles in a row, because 43
        // pixels need that many.
        for (int y = 0; y < shown.size.height; ++y)
            for (int x = 0; x < shown.size.width; ++x)
                ASSERT_EQ(mosaic_level((y << scale) / 16 * 3 + (x << scale) / 16), shown.at(x, y))
                    << x << ", " << y << " at " << scale;
    }
}

TEST(jpeg, stops_after_the_blocks_that_were_asked_for)
{
    const std::vector<std::uint8_t> file = mosaic(48, 32);
    picture shown({48, 32});
    status result{};
    const auto decoder = tg_image_jpeg_decoder_begin(file, shown, {.largest_side = 48}, result);
    ASSERT_NE(nullptr, decoder);
    // Asking for no blocks fails, but doesn't spoil the decoder: the next step goes on.
    EXPECT_EQ(progress::failed, tg_image_jpeg_decoder_step(*decoder, 0));
    EXPECT_EQ(progress::more, tg_image_jpeg_decoder_step(*decoder, 2));
    // Two of the three tiles in the upper row are drawn, but rows count as ready only when they
    // are whole.
    EXPECT_EQ(0, decoder->rows_ready);
    EXPECT_EQ(mosaic_level(1), shown.at(31, 15));
    EXPECT_EQ(0, shown.at(32, 0));
    EXPECT_EQ(0, shown.at(0, 16));
    // Five tiles are done now: the upper row is whole, and only the last tile is still empty.
    EXPECT_EQ(progress::more, tg_image_jpeg_decoder_step(*decoder, 3));
    EXPECT_EQ(16, decoder->rows_ready);
    EXPECT_EQ(0, shown.at(32, 16));
    EXPECT_EQ(progress::complete, tg_image_jpeg_decoder_step(*decoder, 1));
    EXPECT_EQ(32, decoder->rows_ready);
    EXPECT_EQ(mosaic_level(5), shown.at(47, 31));
}

TEST(jpeg, is_reduced_until_it_fits)
{
    const std::vector<std::uint8_t> file = mosaic(4000, 3000);
    picture shown({40, 30});
    // Without a given scale, the side is halved until it fits: 4000, 2000, 1000, 500. So 499 can't
    // be met, and a given scale is refused if its result is too large. A limit above 4096 is
    // refused even though the picture would fit.
    const struct {
        tg_image_jpeg_choice choice;
        beginning expected;
    } cases[] = {
        {{.largest_side = 4000}, {status::ok, 0}},
        {{.largest_side = 3999}, {status::ok, 1}},
        {{.largest_side = 1024}, {status::ok, 2}},
        {{.largest_side = 500}, {status::ok, 3}},
        {{.largest_side = 499}, {status::invalid_argument, -1}},
        {{.largest_side = 1024, .scale = 0}, {status::invalid_argument, -1}},
        {{.largest_side = 1024, .scale = 3}, {status::ok, 3}},
        {{.largest_side = 1024, .scale = 4}, {status::invalid_argument, -1}},
        {{.largest_side = 4097}, {status::invalid_argument, -1}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.expected, begin(file, shown, c.choice)) << c.choice.largest_side;
    // What the last row is reduced to has to fit too, although it isn't shown.
    EXPECT_EQ((beginning{status::ok, 3}), begin(mosaic(129, 16), shown, {.largest_side = 17}));
    // 129 / 8 is rounded up to 17 here, so a limit of 16 is too small.
    EXPECT_EQ((beginning{status::invalid_argument, -1}), begin(mosaic(129, 16), shown, {.largest_side = 16}));
    // The height of 7 would be reduced to nothing.
    EXPECT_EQ((beginning{status::invalid_argument, -1}), begin(mosaic(16, 7), shown, {.largest_side = 16, .scale = 3}));
    // Nor is there memory for a size that a stranger claims.
    EXPECT_EQ((beginning{status::invalid_argument, -1}), begin(mosaic(65535, 16), shown, {.largest_side = 4096}));
    // 40 x 30 pixels need 3600 bytes.
    const tg_image_out too_little{tg_bytes_out(shown.rgb).first(100), shown.size};
    EXPECT_EQ((beginning{status::invalid_argument, -1}), begin(file, too_little, {.largest_side = 4096}));
}

TEST(jpeg, is_enlarged_with_whole_pixels_or_smoothly)
{
    const std::vector<std::uint8_t> file = mosaic(32, 32);
    for (const bool is_smooth : {false, true}) {
        // From corner to corner, 62 steps cover 31 source steps, so each target pixel moves on by
        // half a source pixel.
        picture shown({63, 63});
        status result{};
        const auto decoder =
            tg_image_jpeg_decoder_begin(file, shown, {.largest_side = 32, .is_smooth = is_smooth}, result);
        ASSERT_NE(nullptr, decoder);
        EXPECT_EQ(progress::more, tg_image_jpeg_decoder_step(*decoder, 3));
        // The upper tiles hold 16 source rows, which give 32 rows when whole pixels are repeated.
        // When smoothed, none count as ready yet.
        EXPECT_EQ(is_smooth ? 0 : 32, decoder->rows_ready);
        EXPECT_EQ(progress::complete, tg_image_jpeg_decoder_step(*decoder, tg_image_jpeg_all_blocks));
        EXPECT_EQ(63, decoder->rows_ready);
        // Between the first two tiles there is one pixel that is as near to both.
        EXPECT_EQ(mosaic_level(0), shown.at(30, 0));
        // This pixel lies at 15.5, between the tiles: smoothing takes the middle of their levels,
        // while whole pixels round down to 15, still in the first tile.
        EXPECT_EQ(is_smooth ? mosaic_level(0) + 3 : mosaic_level(0), shown.at(31, 0));
        EXPECT_EQ(mosaic_level(1), shown.at(32, 0));
        EXPECT_EQ(mosaic_level(3), shown.at(62, 62));
    }
}

TEST(jpeg, fails_for_good_where_it_is_damaged)
{
    std::vector<std::uint8_t> file = mosaic(48, 32);
    // Takes away the end mark and 8 bytes of data before it, so the upper row of tiles still
    // decodes and the lower one can't.
    file.resize(file.size() - 10);
    picture shown({48, 32});
    status result{};
    const auto decoder = tg_image_jpeg_decoder_begin(file, shown, {.largest_side = 48}, result);
    ASSERT_NE(nullptr, decoder);
    EXPECT_EQ(progress::more, tg_image_jpeg_decoder_step(*decoder, 3));
    EXPECT_EQ(progress::failed, tg_image_jpeg_decoder_step(*decoder, 3));
    EXPECT_EQ(status::damaged, decoder->status);
    // A further step must not go on from the broken place, so the failure stays.
    EXPECT_EQ(progress::failed, tg_image_jpeg_decoder_step(*decoder, 3));
}

TEST(avatar, is_decoded_from_pictures_of_up_to_519_pixels)
{
    const struct {
        int side;
        int target;
        bool expected;
    } cases[] = {{160, 40, true}, {512, 48, true}, {519, 48, true}, {520, 48, false}, {16, 40, true}, {1, 1, true}};
    for (const auto& c : cases) {
        picture shown({c.target, c.target});
        EXPECT_EQ(c.expected, tg_avatar_decode_jpeg(mosaic(c.side, c.side), shown)) << c.side;
        // Each case has a new picture of zeros, so a refused file must have left it untouched.
        EXPECT_EQ(c.expected ? mosaic_level(0) : 0, shown.at(0, 0)) << c.side;
    }
    // At a quarter it has just the size that is wanted, so that nothing is mixed.
    picture shown({40, 40});
    EXPECT_TRUE(tg_avatar_decode_jpeg(mosaic(160, 160), shown));
    // A quarter of a tile's 16 pixels is 4, so x / 4 is the tile's number in the first row.
    for (int x = 0; x < 40; ++x)
        EXPECT_EQ(mosaic_level(x / 4), shown.at(x, 0)) << x;
}
