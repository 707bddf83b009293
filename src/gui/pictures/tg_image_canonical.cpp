/*
 * Keeps a decoded picture as a header of 20 bytes and its bare pixels. The size isn't read from
 * the file: the caller names the one it expects, and the header has to equal the one that
 * header_of makes for it. Reading goes through prepare, which can also be used alone by a caller
 * that wants to read the pixels itself.
 */
#include "tg_image_canonical.hpp"

#include "tg_file.hpp"

namespace {

constexpr int largest_side = 4096;

// Two bytes behind the format's are of no use yet.
constexpr std::size_t unused_place = 6;
using header = std::array<std::uint8_t, 20>;

header header_of(tg_image_size size)
{
    header bytes{'T', 'G', 'P', 'C', 2, 1};
    tg_store_little(&bytes[8], static_cast<std::uint32_t>(size.width));
    tg_store_little(&bytes[12], static_cast<std::uint32_t>(size.height));
    // Sides of up to 4,096 make at most 50,331,648 bytes, so the number fits into its 32 bits.
    tg_store_little(&bytes[16], static_cast<std::uint32_t>(size.bytes()));
    return bytes;
}

bool is_possible(tg_image_size size)
{
    return !size.is_empty() && size.fits(largest_side);
}

}  // namespace

bool tg_image_canonical_cache_write(const char* path, tg_image_in image)
{
    if (!is_possible(image.size) || !tg_image_is_whole(image))
        return false;
    tg_file_replacement file = tg_file_fopen_replace(path);
    if (!file)
        return false;
    const header bytes = header_of(image.size);
    std::fwrite(bytes.data(), 1, bytes.size(), file.stream());
    std::fwrite(image.rgb.data(), 1, static_cast<std::size_t>(image.size.bytes()), file.stream());
    return file.commit() == tg_file_status::ok;
}

bool tg_image_canonical_cache_prepare(std::FILE* file, tg_image_size size)
{
    header bytes;
    if (!is_possible(size) || std::fseek(file, 0, SEEK_SET) != 0 ||
        std::fread(bytes.data(), 1, bytes.size(), file) != bytes.size())
        return false;
    // Cleared so that a file with other values in these two bytes still matches.
    bytes[unused_place] = bytes[unused_place + 1] = 0;
    // The length has to be exact: a picture of 2 x 2 takes 20 + 12 = 32 bytes, and a file cut
    // short or with more behind it is refused.
    const long whole = static_cast<long>(bytes.size() + size.bytes());
    return bytes == header_of(size) && std::fseek(file, 0, SEEK_END) == 0 && std::ftell(file) == whole &&
           std::fseek(file, bytes.size(), SEEK_SET) == 0;
}

bool tg_image_canonical_cache_read(const char* path, tg_image_out image)
{
    const tg_open_file file = tg_file_fopen_read(path);
    const auto length = static_cast<std::size_t>(image.size.bytes());
    // The order matters: the room is checked before anything is read into it, and prepare leaves
    // the file at the first pixel. If the last read falls short, part of the target has already
    // been overwritten.
    return file != nullptr && tg_image_is_whole(image) && tg_image_canonical_cache_prepare(file.get(), image.size) &&
           std::fread(image.rgb.data(), 1, length, file.get()) == length;
}
