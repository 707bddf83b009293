/*
 * Has the system's datatypes read a picture file and gives it as RGB, laid over a ground colour
 * where it is transparent. read() makes the object, checks the size, fetches the pixels with an
 * alpha byte each, and mixes them. Whether WebP can be read is found out on the same way: a tiny
 * picture is written to a file, decoded, and compared with the colour it must have. That answer
 * stays in reads_webp until it is forgotten.
 */
#include "tg_image_dt.hpp"

#include <algorithm>
#include <new>

#include "datatypes.hpp"
#include "tg_file.hpp"
#include "tg_guard.hpp"
#include "tg_gui_pens.hpp"
#include "tg_hex.hpp"
#include "tg_platform.hpp"

namespace {

// Empty as long as it hasn't been tried, so a no can be told from not knowing.
std::optional<bool> reads_webp;

// As datatypes give it.
constexpr std::size_t argb = 4;

// Alpha 255 gives the colour alone, and 0 the ground. Adding 127 rounds to the nearest: 200 over 0
// at alpha 130 is 26000 / 255, which gives 102 and not 101.
std::uint8_t mixed(std::uint8_t colour, std::uint8_t ground, unsigned alpha)
{
    return static_cast<std::uint8_t>((colour * alpha + ground * (255 - alpha) + 127) / 255);
}

// What no picture holds by chance in each of its rows.
constexpr std::uint8_t mark(std::size_t row, std::size_t byte)
{
    // Differs from byte to byte and from row to row: the first row begins 13, 20, 27 and the
    // second 34, 41, 48. Larger values are cut to 8 bits.
    return static_cast<std::uint8_t>(13 + 21 * row + 7 * byte);
}

// Some datatypes say that they have read the picture, and have written nothing.
bool is_untouched(std::span<const std::uint8_t> pixels, std::size_t row_length)
{
    // At most two pixels of each row are compared, or one where the picture is only one wide. A
    // single row that still has its marks is enough, so a picture that was read in part is
    // refused, too.
    const std::size_t looked_at = std::min<std::size_t>(row_length, 8);
    for (std::size_t row = 0; row * row_length < pixels.size(); ++row) {
        bool has_marks = true;
        for (std::size_t i = 0; i < looked_at; ++i)
            has_marks = has_marks && pixels[row * row_length + i] == mark(row, i);
        if (has_marks)
            return true;
    }
    return false;
}

// Gives an empty vector for a failure. That can't be mistaken for a picture, since read() lets no
// side of 0 through.
std::vector<std::uint8_t> read_pixels(DTObject* object, tg_image_size size)
{
    const std::size_t row_length = argb * static_cast<std::size_t>(size.width);
    std::vector<std::uint8_t> pixels(row_length * static_cast<std::size_t>(size.height));
    for (std::size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = mark(i / row_length, i % row_length);
    if (!DoDTMethod(object, {pixels.data(), static_cast<std::uint32_t>(row_length)}) ||
        is_untouched(pixels, row_length))
        pixels.clear();
    return pixels;
}

// A header may promise alpha while each alpha byte is 0. Such a picture is taken as opaque, or
// else nothing but the ground would be seen.
bool has_alpha(const BitMapHeader& header, std::span<const std::uint8_t> pixels)
{
    if (header.bmh_Masking != mskHasAlpha)
        return false;
    for (std::size_t i = 0; i < pixels.size(); i += argb)
        if (pixels[i] != 0)
            return true;
    return false;
}

tg_image_dt_status read(const char* path, std::uint32_t ground, tg_gui_picture& picture)
{
    constexpr std::uint32_t longest = 1024;
    DTObject* const object = NewDTObject(path, GID_PICTURE);
    if (object == nullptr)
        return tg_image_dt_status::no_datatype;
    // On every way out, also when a vector gets no memory and throws.
    const tg_at_scope_end dispose([object] { DisposeDTObject(object); });
    const BitMapHeader* const header = GetDTAttrs(object);
    // The subtraction catches both ends in one comparison: 0 becomes the largest unsigned number
    // and is refused, 1024 becomes 1023 and passes, and 1025 is refused.
    if (header == nullptr || header->bmh_Width - 1 >= longest || header->bmh_Height - 1 >= longest)
        return tg_image_dt_status::unusable;
    const tg_image_size size{static_cast<int>(header->bmh_Width), static_cast<int>(header->bmh_Height)};
    const std::vector<std::uint8_t> pixels = read_pixels(object, size);
    if (pixels.empty())
        return tg_image_dt_status::unusable;
    // Has to have its full length beforehand, because the loop writes three bytes per pixel
    // through a bare iterator.
    picture = {std::vector<std::uint8_t>(static_cast<std::size_t>(size.bytes())), size};
    const bool is_mixed = has_alpha(*header, pixels);
    const tg_rgb behind = tg_gui_rgb(ground);
    auto to = picture.rgb.begin();
    for (std::size_t i = 0; i < pixels.size(); i += argb) {
        const unsigned alpha = is_mixed ? pixels[i] : 255;
        *to++ = mixed(pixels[i + 1], behind.red, alpha);
        *to++ = mixed(pixels[i + 2], behind.green, alpha);
        *to++ = mixed(pixels[i + 3], behind.blue, alpha);
    }
    return tg_image_dt_status::ok;
}

// Two by two pixels of one red.
constexpr auto probe = tg_from_hex<38>("524946461e000000574542505650384c110000002f0140000007508f22d7a3ff8188e87f0000");
constexpr std::array<std::uint8_t, 3> probe_colour{200, 30, 30};

// Each channel may be off by 24, so red passes from 176 to 224, and the other two from 6 to 54.
// The size is compared first, since a picture without any bytes would pass the loop.
bool is_probe(const tg_gui_picture& picture)
{
    constexpr int tolerance = 24;
    if (picture.size != tg_image_size{2, 2})
        return false;
    for (std::size_t i = 0; i < picture.rgb.size(); ++i)
        if (std::abs(picture.rgb[i] - probe_colour[i % 3]) > tolerance)
            return false;
    return true;
}

bool try_webp()
{
    constexpr const char* path = "data/tg-webp-probe.webp";
    tg_file_make_data_drawer();
    // Set up before the file is written, so that it is removed after a failure, too.
    const tg_at_scope_end remove([] { tg_file_remove(path); });
    tg_gui_picture picture;
    // Each part needs the one before it. A status of ok isn't enough, as a datatype may give the
    // wrong pixels, so the colour is looked at last.
    return tg_file_write_text(path, {reinterpret_cast<const char*>(probe.data()), probe.size()}) ==
               tg_file_status::ok &&
           tg_image_dt_decode_rgb(path, 0, picture) == tg_image_dt_status::ok && is_probe(picture);
}

}  // namespace

tg_image_dt_status tg_image_dt_decode_rgb(const char* path, std::uint32_t ground, tg_gui_picture& picture)
{
    picture = {};
    const tg_gui_library datatypes("datatypes.library", 39);
    if (!datatypes)
        return tg_image_dt_status::no_datatype;
    // A datatype may look for a disk that nobody has.
    const tg_quiet_disks quiet;
    // The object that read() makes is gone when it returns or throws, while the library is still
    // held here. Too little memory becomes a status, and the caller gets an empty picture.
    try {
        return read(path, ground, picture);
    } catch (const std::bad_alloc&) {
        picture = {};
        return tg_image_dt_status::no_memory;
    }
}

bool tg_image_dt_reads_webp()
{
    // A no is kept as well, so the file isn't written anew for each question.
    if (!reads_webp)
        reads_webp = try_webp();
    return *reads_webp;
}

void tg_image_dt_forget_webp()
{
    reads_webp.reset();
}

bool tg_image_dt_refresh()
{
    // Forgotten before the command runs, so the next question tries again even if the command
    // fails.
    tg_image_dt_forget_webp();
    return tg_platform_run_command("AddDataTypes REFRESH") == 0;
}

bool tg_image_dt_truecolor()
{
    return static_cast<bool>(tg_gui_library("datatypes/picture.datatype", 43));
}
