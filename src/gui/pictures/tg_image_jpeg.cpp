/*
 * Decodes a JPEG block by block into a target of another size. The start settles how often the
 * picture is halved and which way its pixels take: straight into the target, into a picture of the
 * decoder's own that is scaled at the end, or into a few rows of its own that the reducer turns
 * into rows of the target. Each step goes on where the last one stopped and moves rows_ready
 * forward where rows of the target are finished. Avatars take a shorter way through one shared
 * buffer and are finished in a single call.
 */
#include "tg_image_jpeg.hpp"

#include <new>

namespace {

constexpr int largest_decoded_side = 4096;

// The first row or column of the target that shows this one of the picture, or one behind it.
int first_shown(int index, int length, int target_length)
{
    // Rounds up, so that a pixel covers the target from its own result up to that of the next.
    // From 4 to 6 pixels the starts are 0, 2, 3 and 5, with 6 as the end: the pixels are shown 2,
    // 1, 2 and 1 times. From 4 to 2 only pixels 0 and 2 get a place.
    return (index * target_length + length - 1) / length;
}

// Fits a block of a picture into the target. Pixels are left out or repeated.
void place(const tg_jpeg& jpeg, const tg_jpeg_block& block, tg_image_size picture, tg_image_out target)
{
    if (block.size.is_empty())
        return;
    if (picture == target.size) {
        jpeg.write_pixels(block, &target.rgb[picture.offset_of(block.left, block.top)], picture.offset_of(0, 1));
        return;
    }
    const auto width = static_cast<std::size_t>(block.size.width);
    // One entry more than the block has columns, for the end of its last one. It equals the start
    // of the next block, so no gap or overlap arises between them.
    std::array<int, tg_jpeg_longest_block + 1> columns;
    int left = block.left;
    for (int& column : std::span(columns).first(width + 1))
        column = first_shown(left++, picture.width, target.size.width);

    std::array<std::uint8_t, 3 * tg_jpeg_longest_block * tg_jpeg_longest_block> rgb;
    jpeg.write_pixels(block, rgb.data(), 3 * width);
    const std::uint8_t* from = rgb.data();
    for (int y = block.top; y < block.top + block.size.height; ++y, from += 3 * width) {
        const int bottom = first_shown(y + 1, picture.height, target.size.height);
        // This range is empty for a row that is left out, and longer than one for a row that is
        // repeated.
        for (int row = first_shown(y, picture.height, target.size.height); row < bottom; ++row)
            for (std::size_t x = 0; x < width; ++x)
                for (int column = columns[x]; column < columns[x + 1]; ++column)
                    std::copy_n(from + 3 * x, 3, &target.rgb[target.size.offset_of(column, row)]);
    }
}

// Nothing when no reduction fits.
std::optional<int> scale_for(const tg_jpeg& jpeg, const tg_image_jpeg_choice& choice)
{
    // A row or column that isn't whole counts here, although it isn't shown.
    const tg_image_size whole = jpeg.size_at(0);
    // A given scale makes this a single round. Otherwise the first that fits wins: 4000 x 3000
    // with a largest side of 1024 is tried at 4000 and 2000 and taken at 1000, which is scale 2.
    for (int scale = choice.scale.value_or(0); scale <= choice.scale.value_or(tg_jpeg_largest_scale); ++scale) {
        // Makes the shift round up: 1,025 pixels count as 513 at scale 1.
        const int rest = (1 << scale) - 1;
        // A very thin picture may have no whole row or column left at this scale. Halving it
        // further wouldn't bring one back, so the search ends.
        if (tg_image_size{(whole.width + rest) >> scale, (whole.height + rest) >> scale}.fits(choice.largest_side))
            return jpeg.size_at(scale).is_empty() ? std::nullopt : std::optional(scale);
    }
    return std::nullopt;
}

bool is_possible(const tg_image_jpeg_choice& choice)
{
    const int scale = choice.scale.value_or(0);
    return choice.largest_side >= 1 && choice.largest_side <= largest_decoded_side && scale >= 0 &&
           scale <= tg_jpeg_largest_scale;
}

tg_jpeg_status begin(tg_image_jpeg_decoder& decoder, tg_bytes_in file, const tg_image_jpeg_choice& choice)
{
    if (const tg_jpeg_status status = decoder.jpeg.open(file); status != tg_jpeg_status::ok)
        return status;
    const std::optional<int> scale = scale_for(decoder.jpeg, choice);
    if (!scale)
        return tg_jpeg_status::invalid_argument;
    decoder.scale = *scale;
    decoder.jpeg.begin(*scale);
    const tg_image_size size = decoder.jpeg.size_at(*scale);
    // Without rows of its own the decoder writes into the target at once. Smoothing has nothing to
    // do when the sizes agree.
    if (!choice.is_smooth || size == decoder.target.size)
        return tg_jpeg_status::ok;
    tg_image_size own = size;
    // Only a target that is no larger in either direction can be filled while the rows come in.
    // One row of blocks is then enough room. If even one side grows, the whole picture has to be
    // kept for the scaling at the end.
    if (decoder.target.size.is_within(size)) {
        own.height = static_cast<int>(tg_jpeg_longest_block);
        decoder.reducer.emplace(size, decoder.target);
    }
    const auto bytes = static_cast<std::size_t>(own.bytes());
    decoder.own_rgb = std::make_unique_for_overwrite<std::uint8_t[]>(bytes);
    decoder.own = {{decoder.own_rgb.get(), bytes}, own};
    return tg_jpeg_status::ok;
}

// A block that comes to lie in the decoder's own rows, which are full at the picture's right edge.
void reduce(tg_image_jpeg_decoder& decoder, const tg_jpeg_block& block, tg_image_size picture)
{
    if (block.size.is_empty())
        return;
    const tg_image_size own = decoder.own.size;
    // The block goes to the top of the own rows wherever it lies in the picture, because the rows
    // above it have already been summed. This relies on blocks coming from left to right, and each
    // row of blocks overwrites the one before.
    decoder.jpeg.write_pixels(block, &decoder.own.rgb[own.offset_of(block.left, 0)], own.offset_of(0, 1));
    if (block.left + block.size.width < picture.width)
        return;
    for (int row = 0; row < block.size.height; ++row)
        decoder.reducer->add_row(&decoder.own.rgb[own.offset_of(0, row)]);
    decoder.rows_ready = decoder.reducer->rows_ready();
}

// What avatars are decoded with. Only one is at a time.
constexpr int largest_avatar = 64;
// Being shared, this must not be used by two calls at once: the second would overwrite the state
// and the pixels of the first.
struct {
    tg_jpeg jpeg;
    std::array<std::uint8_t, tg_image_size{largest_avatar, largest_avatar}.bytes()> rgb;
} avatar;

}  // namespace

std::unique_ptr<tg_image_jpeg_decoder> tg_image_jpeg_decoder_begin(tg_bytes_in file, tg_image_out target,
                                                                   const tg_image_jpeg_choice& choice,
                                                                   tg_jpeg_status& status)
{
    status = tg_jpeg_status::invalid_argument;
    if (file.empty() || !tg_image_is_whole(target) || !is_possible(choice))
        return nullptr;
    std::unique_ptr<tg_image_jpeg_decoder> decoder(new (std::nothrow) tg_image_jpeg_decoder);
    // Set in advance for both ways of running out of memory: the null above, and an exception in
    // begin, which skips the assignment of its result and so leaves this status in place.
    status = tg_jpeg_status::no_memory;
    if (decoder == nullptr)
        return nullptr;
    // Has to be there before begin, which compares the picture's size with the target's.
    decoder->target = target;
    try {
        status = begin(*decoder, file, choice);
    } catch (const std::bad_alloc&) {
    }
    return status == tg_jpeg_status::ok ? std::move(decoder) : nullptr;
}

tg_image_jpeg_progress tg_image_jpeg_decoder_step(tg_image_jpeg_decoder& decoder, int blocks)
{
    if (blocks == 0 || decoder.status != tg_jpeg_status::ok)
        return tg_image_jpeg_progress::failed;
    const tg_image_size size = decoder.jpeg.size_at(decoder.scale);
    const bool is_own = decoder.own_rgb != nullptr;
    // With tg_image_jpeg_all_blocks the count starts at -1 and moves away from 0, so only the end
    // of the picture or a failure stops the loop.
    for (; blocks != 0 && !decoder.jpeg.is_complete(); --blocks) {
        tg_jpeg_block block;
        // The status is kept in the decoder, which makes every later step fail at its start.
        decoder.status = decoder.jpeg.next_block(block);
        if (decoder.status != tg_jpeg_status::ok)
            return tg_image_jpeg_progress::failed;
        if (decoder.reducer) {
            reduce(decoder, block, size);
            continue;
        }
        place(decoder.jpeg, block, size, is_own ? decoder.own : decoder.target);
        // A row of blocks is finished only at the right edge. If a picture of 100 rows goes into
        // 150, blocks that end at row 16 make 24 rows ready.
        if (!is_own && block.left + block.size.width >= size.width)
            decoder.rows_ready = first_shown(block.top + block.size.height, size.height, decoder.target.size.height);
    }
    if (!decoder.jpeg.is_complete())
        return tg_image_jpeg_progress::more;
    // The enlargement is done in one go within the last step, however few blocks that step was
    // given.
    if (is_own && !decoder.reducer && !tg_image_scale_rgb_bilinear(decoder.own, decoder.target)) {
        decoder.status = tg_jpeg_status::scaling_failed;
        return tg_image_jpeg_progress::failed;
    }
    // The pixels are no longer needed. Without them, one more step on the complete picture doesn't
    // scale again and reports complete once more.
    decoder.own_rgb.reset();
    decoder.rows_ready = decoder.target.size.height;
    return tg_image_jpeg_progress::complete;
}

bool tg_image_decode_jpeg_scaled(tg_bytes_in file, tg_image_out target, const tg_image_jpeg_choice& choice)
{
    tg_jpeg_status status;
    const std::unique_ptr<tg_image_jpeg_decoder> decoder = tg_image_jpeg_decoder_begin(file, target, choice, status);
    return decoder != nullptr &&
           tg_image_jpeg_decoder_step(*decoder, tg_image_jpeg_all_blocks) == tg_image_jpeg_progress::complete;
}

bool tg_avatar_decode_jpeg(tg_bytes_in file, tg_image_out target)
{
    tg_jpeg& jpeg = avatar.jpeg;
    if (!tg_image_is_whole(target) || jpeg.open(file) != tg_jpeg_status::ok)
        return false;
    int scale = 0;
    // Halves the picture until it fits the buffer of 64 x 64, at most tg_jpeg_largest_scale times:
    // 300 pixels need three halvings, as 75 is still too many.
    while (scale < tg_jpeg_largest_scale && !jpeg.size_at(scale).fits(largest_avatar))
        ++scale;
    // No larger than it has to be for the target.
    while (scale < tg_jpeg_largest_scale && jpeg.size_at(scale + 1).width >= target.size.width &&
           jpeg.size_at(scale + 1).height >= target.size.height)
        ++scale;
    const tg_image_out picture{avatar.rgb, jpeg.size_at(scale)};
    // Has to come before the first block, since a picture that is still too large would be written
    // past the end of the buffer.
    if (picture.size.is_empty() || !picture.size.fits(largest_avatar))
        return false;
    jpeg.begin(scale);
    tg_jpeg_block block;
    while (!jpeg.is_complete()) {
        if (jpeg.next_block(block) != tg_jpeg_status::ok)
            return false;
        // Both sizes are the same, so place writes straight into the buffer and leaves the fitting
        // to the scaler below.
        place(jpeg, block, picture.size, picture);
    }
    return tg_image_scale_rgb_bilinear(picture, target);
}
