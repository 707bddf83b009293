// JPEG pictures at the size at which they are shown.
//
// A large photo is decoded in steps, so that the window stays alive meanwhile:
//
//     tg_jpeg_status status;
//     const auto decoder = tg_image_jpeg_decoder_begin(file, target, {.largest_side = 1024}, status);
//     if (decoder == nullptr)
//         return status;
//     while (tg_image_jpeg_decoder_step(*decoder, 192) == tg_image_jpeg_progress::more)
//         show(decoder->rows_ready);
#pragma once

#include <memory>
#include <optional>

#include "tg_image_reducer.hpp"
#include "tg_jpeg.hpp"

struct tg_image_jpeg_choice {
    // The picture is reduced while it is read until neither side is longer: up to 4,096.
    int largest_side;
    // How often it is halved, from 0 to 3 times. As seldom as possible, unless this is given.
    std::optional<int> scale{};
    // Whether its pixels are mixed to fit the target: one that is smaller is enlarged once it is whole.
    // Otherwise they are left out or repeated.
    bool is_smooth = false;
};

struct tg_image_jpeg_decoder {
    int scale = 0;
    int rows_ready = 0;  // of the target
    tg_jpeg_status status = tg_jpeg_status::ok;

    // The decoder's own.
    tg_jpeg jpeg;
    tg_image_out target;
    // A picture that will be enlarged, or the rows of one that becomes smaller meanwhile.
    std::unique_ptr<std::uint8_t[]> own_rgb;
    tg_image_out own;
    std::optional<tg_image_reducer> reducer;
};

// Null when the picture can't be shown so; the status says why. The file and the target have to
// stay where they are.
[[nodiscard]] std::unique_ptr<tg_image_jpeg_decoder> tg_image_jpeg_decoder_begin(tg_bytes_in file, tg_image_out target,
                                                                                 const tg_image_jpeg_choice& choice,
                                                                                 tg_jpeg_status& status);

enum class tg_image_jpeg_progress { failed = -1, more = 0, complete = 1 };

inline constexpr int tg_image_jpeg_all_blocks = -1;

// Decodes so many blocks of the picture and no more. Most often they have 16 x 16 pixels, and never
// more than 32 x 32. After a failure every step fails; so does one of no blocks.
[[nodiscard]] tg_image_jpeg_progress tg_image_jpeg_decoder_step(tg_image_jpeg_decoder& decoder, int blocks);

// All at once.
[[nodiscard]] bool tg_image_decode_jpeg_scaled(tg_bytes_in file, tg_image_out target,
                                               const tg_image_jpeg_choice& choice);

// For small pictures: nothing is allocated. Those with more than 519 pixels a side are refused.
[[nodiscard]] bool tg_avatar_decode_jpeg(tg_bytes_in file, tg_image_out target);
