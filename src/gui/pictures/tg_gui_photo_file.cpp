/*
 * Tells JPEG and PNG by their first bytes, not by the ending of a file's name, and derives the
 * name of a saved photo from that. Nothing behind those bytes is examined, so a damaged picture
 * still counts as a photo.
 */
#include "tg_gui_photo_file.hpp"

#include <algorithm>
#include <array>

#include "tg_file.hpp"
#include "tg_format.hpp"

namespace {

constexpr std::array<std::uint8_t, 3> jpeg_begin{0xFF, 0xD8, 0xFF};
constexpr std::array<std::uint8_t, 8> png_begin{0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};

bool begins_with(tg_bytes_in bytes, tg_bytes_in begin)
{
    // The length comes first, because taking more bytes than there are isn't allowed. A file that
    // is too short is thus no photo.
    return bytes.size() >= begin.size() && std::ranges::equal(bytes.first(begin.size()), begin);
}

tg_gui_photo_kind kind_of_file(const char* path)
{
    std::array<std::uint8_t, png_begin.size()> begin;
    return tg_gui_file_photo_kind(tg_file_read_beginning(path, begin));
}

}  // namespace

tg_gui_photo_kind tg_gui_file_photo_kind(tg_bytes_in begin)
{
    if (begins_with(begin, jpeg_begin))
        return tg_gui_photo_kind::jpeg;
    return begins_with(begin, png_begin) ? tg_gui_photo_kind::png : tg_gui_photo_kind::other;
}

bool tg_gui_attachment_is_photo(const char* path)
{
    return kind_of_file(path) != tg_gui_photo_kind::other;
}

tg_plain_text<24> tg_gui_photo_default_filename(const char* cached_file, std::uint64_t photo_id)
{
    tg_plain_text<24> name;
    const tg_gui_photo_kind kind = kind_of_file(cached_file);
    if (photo_id == 0 || kind == tg_gui_photo_kind::other)
        return name;
    // Eight hex digits hold only half of the id. The upper half steps in when the lower one is 0,
    // so 0x500000000 becomes photo-00000005 and not a row of zeros.
    const auto low = static_cast<std::uint32_t>(photo_id);
    tg_format(name, "photo-%08lx.%s", low != 0 ? low : static_cast<std::uint32_t>(photo_id >> 32),
              kind == tg_gui_photo_kind::png ? "png" : "jpg");
    return name;
}
