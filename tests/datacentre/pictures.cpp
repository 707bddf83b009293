/*
 * Turns pictures into the sizes that a photo is kept in. An image is plain RGB, three bytes a
 * pixel and rows without gaps; it comes from paint or from one of the two readers, which give
 * nothing when their library refuses the file. photo_sizes and profile_sizes scale it with fitted
 * or resized, encode the results as JPEG, and put a tiny one without its header first.
 */
#include "pictures.hpp"

#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <memory>

#include "test_jpeg.hpp"

namespace {

struct box {
    const char* type;
    int side;
};
// The sides must rise: photo_sizes stops at the first box that holds the picture, and takes the
// last entry as the upper limit.
constexpr box boxes[] = {{"s", 100}, {"m", 320}, {"x", 800}, {"y", 1280}, {"w", 2560}};

// Picks one source pixel for each target pixel, without blending. The row is rounded down before
// it is multiplied by the width, or the source would slip into the middle of a row. From 4 pixels
// to 2, x = 1 reads column 1 * 4 / 2 = 2.
image resized(const image& from, int width, int height)
{
    image to{width, height, std::string(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 3, '\0')};
    std::size_t target = 0;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const std::int64_t source =
                (std::int64_t{y} * from.height / height * from.width + std::int64_t{x} * from.width / width) * 3;
            for (int colour = 0; colour < 3; ++colour)
                to.pixels[target++] = from.pixels[static_cast<std::size_t>(source + colour)];
        }
    return to;
}

// Never larger than the original.
image fitted(const image& from, int side)
{
    const int longest = std::max(from.width, from.height);
    if (longest <= side)
        return from;
    // 1280 x 720 for a side of 320 becomes 320 x 180. The short side of a very narrow picture
    // would round to 0, so it keeps at least one pixel.
    return resized(from, std::max(1, from.width * side / longest), std::max(1, from.height * side / longest));
}

std::string write_jpeg(const image& from, int quality, bool is_progressive = false)
{
    const std::span pixels(reinterpret_cast<const std::uint8_t*>(from.pixels.data()), from.pixels.size());
    const std::vector<std::uint8_t> file = encode_jpeg(
        {.width = from.width, .height = from.height, .quality = quality, .is_progressive = is_progressive}, pixels);
    return {file.begin(), file.end()};
}

// Where the first scan's coded data begin. Behind the marker FF DA stands a length of two bytes,
// the high one first, which counts itself: a marker at 600 and a length of 12 give 600 + 2 + 12 =
// 614. The file must have a scan.
std::size_t scan_data(const std::string& file)
{
    const std::size_t scan = file.find("\xFF\xDA");
    return scan + 2 + static_cast<unsigned char>(file[scan + 2]) * 256U + static_cast<unsigned char>(file[scan + 3]);
}

// What is left when both sides know the header: its tables are those of quality 20. As large as the
// service's thumbnails of that kind are.
picture stripped(const image& from, std::size_t longest)
{
    // Tries the sides 40, 32, 24, 16 and 8. The last is taken even when it is too long, so the
    // loop ends.
    for (int side = 40;; side -= 8) {
        const image small = fitted(from, side);
        const std::string file = write_jpeg(small, 20);
        const std::size_t begin = scan_data(file);
        const std::string head{'\x01', static_cast<char>(small.height), static_cast<char>(small.width)};
        // The two bytes cut from the end are the end marker, FF D9. The sides in the head fit a
        // byte each, as none is above 40.
        const std::string bytes = head + file.substr(begin, file.size() - begin - 2);
        if (bytes.size() <= longest || side == 8)
            return {"i", small.width, small.height, bytes};
    }
}

picture sized(const char* type, const image& from)
{
    return {type, from.width, from.height, write_jpeg(from, 85)};
}

// Where the scans end, each of which shows more.
std::vector<int> steps_of(const std::string& file)
{
    std::vector<int> steps;
    // The search starts behind the first scan's header, so the first marker found is the second
    // scan's, and the first scan ends there. Markers at 600, 4000 and 9000 in a file of 15000
    // bytes give 4000, 9000 and 15000.
    for (std::size_t next = file.find("\xFF\xDA", scan_data(file)); next != file.npos;
         next = file.find("\xFF\xDA", next + 2))
        steps.push_back(static_cast<int>(next));
    steps.push_back(static_cast<int>(file.size()));
    return steps;
}

// libjpeg's own error_exit ends the program. As the library's struct is the base, the handler can
// get from err back to this object and its jump target.
struct reader_errors : jpeg_error_mgr {
    std::jmp_buf way_out;
};

}  // namespace

image paint(int number, int width, int height)
{
    image made{width, height, {}};
    const int horizon = height * 3 / 5;
    // Between 2/8 and 6/8 of the width: number 3 at a width of 640 gives 640 * 5 / 8 = 400.
    const int sun_x = width * (2 + number % 5) / 8;
    const int sun_size = std::max(2, std::min(width, height) / 8);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int dx = x - sun_x;
            // The sun's centre is one radius above the horizon, so the disc just touches the
            // water.
            const int dy = y - horizon + sun_size;
            const int shade = y * 100 / height;
            const bool is_sun = dx * dx + dy * dy < sun_size * sun_size;
            const int red = is_sun ? 255 : y < horizon ? 90 + shade + number * 37 % 60 : 20 + shade / 3;
            const int green = is_sun ? 220 : y < horizon ? 120 + shade + number * 23 % 30 : 60 + shade;
            const int blue = is_sun ? 90 : y < horizon ? 230 - shade / 2 : 110 + shade;
            for (const int colour : {red, green, blue})
                made.pixels += static_cast<char>(std::min(colour, 255));
        }
    return made;
}

std::optional<image> read_jpeg(const std::string& file)
{
    jpeg_decompress_struct reader{};
    reader_errors errors{};
    reader.err = jpeg_std_error(&errors);
    errors.error_exit = [](j_common_ptr failed) { std::longjmp(static_cast<reader_errors*>(failed->err)->way_out, 1); };
    errors.output_message = [](j_common_ptr) {};
    // Made before the jump, so that it is there whichever way this ends.
    const auto result = std::make_unique<image>();
    // A fatal error in one of the calls below comes back here with 1. So setjmp must run before
    // the first of them, and this function must not return while the library can still jump.
    if (setjmp(errors.way_out) != 0) {
        jpeg_destroy_decompress(&reader);
        return std::nullopt;
    }
    jpeg_create_decompress(&reader);
    jpeg_mem_src(&reader, reinterpret_cast<const unsigned char*>(file.data()), file.size());
    jpeg_read_header(&reader, TRUE);
    // Has to be set between reading the header and starting. Grey files then give three bytes a
    // pixel too, as the buffer below expects.
    reader.out_color_space = JCS_RGB;
    jpeg_start_decompress(&reader);
    result->width = static_cast<int>(reader.output_width);
    result->height = static_cast<int>(reader.output_height);
    const std::size_t line_length = std::size_t{reader.output_width} * 3;
    result->pixels.resize(line_length * reader.output_height);
    while (reader.output_scanline < reader.output_height) {
        auto* line = reinterpret_cast<JSAMPLE*>(result->pixels.data()) + line_length * reader.output_scanline;
        jpeg_read_scanlines(&reader, &line, 1);
    }
    jpeg_finish_decompress(&reader);
    jpeg_destroy_decompress(&reader);
    return std::move(*result);
}

std::optional<image> read_png(const std::string& file)
{
    png_image reader{};
    reader.version = PNG_IMAGE_VERSION;
    if (png_image_begin_read_from_memory(&reader, file.data(), file.size()) == 0)
        return std::nullopt;
    // Must be chosen before PNG_IMAGE_SIZE is used, which counts the bytes by this format.
    reader.format = PNG_FORMAT_RGB;
    // Else 16 bits a colour are taken for linear where the file says nothing, and the picture is too bright.
    reader.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    image result{static_cast<int>(reader.width), static_cast<int>(reader.height),
                 std::string(PNG_IMAGE_SIZE(reader), '\0')};
    constexpr png_color white{255, 255, 255};  // what is transparent lies on it
    if (png_image_finish_read(&reader, &white, result.pixels.data(), 0, nullptr) == 0)
        return std::nullopt;
    return result;
}

// A picture of 1000 x 600 gets the stripped one, then s, m and x, and y at its own size, where the
// loop ends. The last box always counts as the last size, so behind the loop sizes.back() is never
// the stripped one.
std::vector<picture> photo_sizes(const image& original, bool only_progressive)
{
    std::vector<picture> sizes{stripped(original, 250)};
    const int longest = std::max(original.width, original.height);
    for (const box& each : boxes) {
        const bool is_last = longest <= each.side || each.side == boxes[std::size(boxes) - 1].side;
        if (!only_progressive || is_last)
            sizes.push_back(sized(each.type, fitted(original, each.side)));
        if (is_last)
            break;
    }
    if (only_progressive) {
        picture& largest = sizes.back();
        // Width and height stay as sized set them: fitting into the widest box gives the same size
        // as the box where the loop stopped.
        largest.bytes = write_jpeg(fitted(original, boxes[std::size(boxes) - 1].side), 85, true);
        largest.steps = steps_of(largest.bytes);
    }
    return sizes;
}

// Both squares are stretched, not cropped, when the original isn't square; only the stripped one
// keeps the proportions.
std::vector<picture> profile_sizes(const image& original)
{
    return {stripped(original, 120), sized("a", resized(original, 160, 160)), sized("c", resized(original, 640, 640))};
}
