// Measures how long a photo takes beside libjpeg-turbo, which runs here without its processor
// extensions, and how long the window has to wait for a step of it. Ends with 1 when that is too
// long.
#include "comparison.hpp"
#include "test_jpeg.hpp"
#include "tg_image_jpeg.hpp"

namespace {

constexpr test_jpeg_form form{.width = 1280, .height = 960};

// The slowest step of a photo, as fast as it ever was.
bool steps(tg_bytes_in file, tg_image_out target)
{
    constexpr microseconds limit = 2000;
    microseconds best = std::numeric_limits<double>::max();
    for (int turn = 0; turn < 20; ++turn) {
        tg_jpeg_status status;
        const auto decoder = tg_image_jpeg_decoder_begin(file, target, {.largest_side = form.width}, status);
        auto progress = tg_image_jpeg_progress::more;
        microseconds slowest = 0;
        while (progress == tg_image_jpeg_progress::more)
            slowest = std::max(slowest, time_of([&] { progress = tg_image_jpeg_decoder_step(*decoder, 192); }));
        best = std::min(best, slowest);
    }
    std::printf("%-28s %10.0f us (up to %.0f) %s\n", "a step of 192 blocks", best, limit,
                best < limit ? "ok" : "TOO SLOW");
    return best < limit;
}

// What it costs that a photo isn't only made smaller meanwhile, but each pixel is the mean of those that it stands for.
bool means(tg_bytes_in file, tg_image_out target)
{
    constexpr double limit = 0.25;  // of the decoding
    const auto best_of = [&](tg_image_size size, bool is_smooth) {
        const tg_image_jpeg_choice choice{.largest_side = form.width, .is_smooth = is_smooth};
        microseconds best = std::numeric_limits<double>::max();
        for (int turn = 0; turn < 20; ++turn)
            best = std::min(best, time_of([&] {
                                std::ignore = tg_image_decode_jpeg_scaled(file, {target.rgb, size}, choice);
                            }));
        return best;
    };
    const microseconds decoding = best_of(target.size, true);
    bool is_good = true;
    for (const int part : {95, 75, 35}) {
        const tg_image_size size{part * form.width / 100, part * form.height / 100};
        const double share = (best_of(size, true) - best_of(size, false)) / decoding;
        std::printf("means, at %d %% of its size %10.0f %% (up to %.0f) %s\n", part, 100 * share, 100 * limit,
                    share < limit ? "ok" : "TOO SLOW");
        is_good = is_good && share < limit;
    }
    return is_good;
}

}  // namespace

int main()
{
    // libjpeg-turbo looks at this variable when it is first used.
    setenv("JSIMD_FORCENONE", "1", 1);
    const std::vector<std::uint8_t> file = encode_jpeg(form, test_photo(form));
    std::vector<std::uint8_t> rgb(std::size_t{3} * form.width * form.height);
    const tg_image_out target{rgb, {form.width, form.height}};
    std::printf("%-28s %13s %13s\n", "", "ours", "libjpeg-turbo");
    bool good = compare(
        "a photo of 1280 x 960", 1.5, 20,
        [&] { std::ignore = tg_image_decode_jpeg_scaled(file, target, {.largest_side = form.width}); },
        [&] { decode_jpeg(file); });
    // A wrong result is no result.
    if (rgb != decode_jpeg(file).rgb) {
        std::printf("The pictures differ\n");
        good = false;
    }
    good = means(file, target) && good;
    return steps(file, target) && good ? 0 : 1;
}
