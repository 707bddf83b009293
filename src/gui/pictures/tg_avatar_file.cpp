/*
 * Keeps each peer's picture on disk as JPEG bytes with an eight-byte photo mark at the end, and
 * beside it a decoded copy of raw pixels behind a 16-byte head. tg_avatar_is_there compares just
 * the mark. tg_avatar_load takes the JPEG bytes from its caller, tries the copy first and decodes
 * only when the head doesn't match, then writes a new copy for the next call.
 */
#include "tg_avatar_file.hpp"

#include <array>

#include "tg_checksum.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_image_jpeg.hpp"

namespace {

using photo_mark = std::array<std::uint8_t, 8>;

photo_mark mark_of(std::uint64_t photo_id)
{
    photo_mark mark{};
    tg_store_big(mark.data(), photo_id);
    return mark;
}

// --- the decoded copy: what it is made from, and its pixels ---

using head = std::array<std::uint8_t, 16>;

// Bytes 4 to 7 hold the length, the checksum starts at byte 8, and byte 12 is the width. The
// height is left out because the target is square. Only the low byte of the width is kept, so
// sizes are told apart below 256.
head head_for(tg_bytes_in jpeg, tg_image_size size)
{
    head made{'T', 'G', 'A', '1'};
    tg_store_big(&made[4], static_cast<std::uint32_t>(jpeg.size()));
    tg_store_big(&made[8], tg_checksum_of(jpeg));
    made[12] = static_cast<std::uint8_t>(size.width);
    return made;
}

bool read_copy(const tg_picture_path& path, const head& wanted, tg_image_out target)
{
    // The head is compared before any pixel is read, so a stale copy leaves the target untouched.
    // A copy cut short fails the second read and may leave the target partly filled, which counts
    // as no copy.
    const tg_open_file file = tg_file_fopen_read(path.c_str());
    head found{};
    return file != nullptr && std::fread(found.data(), found.size(), 1, file.get()) == 1 && found == wanted &&
           std::fread(target.rgb.data(), static_cast<std::size_t>(target.size.bytes()), 1, file.get()) == 1;
}

void write_copy(const tg_picture_path& path, const head& begin, tg_image_in picture)
{
    tg_file_replacement file = tg_file_fopen_replace(path.c_str());
    if (!file)
        return;
    std::fwrite(begin.data(), begin.size(), 1, file.stream());
    std::fwrite(picture.rgb.data(), static_cast<std::size_t>(picture.size.bytes()), 1, file.stream());
    // Without it, the picture is decoded again the next time.
    (void)file.commit();
}

}  // namespace

tg_picture_path tg_picture_path_of(std::string_view begin, std::uint64_t id, std::string_view end)
{
    tg_picture_path path;
    // The id is printed as two halves of eight hex digits, so names have equal length: 0x100000002
    // gives "avatars/tgav0000000100000002.jpg".
    if (id != 0)
        tg_format(path, "%s%08lx%08lx%s", begin, static_cast<std::uint32_t>(id >> 32), static_cast<std::uint32_t>(id),
                  end);
    return path;
}

tg_picture_path tg_avatar_path(std::uint64_t peer_id)
{
    return tg_picture_path_of("avatars/tgav", peer_id, ".jpg");
}

bool tg_avatar_is_there(std::uint64_t peer_id, std::uint64_t photo_id)
{
    const tg_open_file file = tg_file_fopen_read(tg_avatar_path(peer_id).c_str());
    // A file shorter than the mark fails the seek and counts as not there.
    photo_mark found{};
    return file != nullptr && std::fseek(file.get(), -static_cast<long>(found.size()), SEEK_END) == 0 &&
           std::fread(found.data(), found.size(), 1, file.get()) == 1 && found == mark_of(photo_id);
}

bool tg_avatar_write(std::uint64_t peer_id, std::uint64_t photo_id, tg_bytes_in jpeg)
{
    tg_file_make_own_drawer("avatars");
    tg_file_replacement file = tg_file_fopen_replace(tg_avatar_path(peer_id).c_str());
    if (!file)
        return false;
    const photo_mark mark = mark_of(photo_id);
    // The mark has to come last, since tg_avatar_is_there looks for it at the end.
    std::fwrite(jpeg.data(), 1, jpeg.size(), file.stream());
    std::fwrite(mark.data(), 1, mark.size(), file.stream());
    return file.commit() == tg_file_status::ok;
}

tg_bytes_in tg_avatar_read(std::uint64_t peer_id)
{
    constexpr std::size_t longest = 24575 + sizeof(photo_mark);
    // One byte more than the longest file allowed, so that a file filling the room is known to be
    // too long instead of passing as a whole one. The result includes the mark.
    static std::array<std::uint8_t, longest + 1> room;
    const tg_bytes_in file = tg_file_read_beginning(tg_avatar_path(peer_id).c_str(), room);
    return file.size() <= longest ? file : tg_bytes_in();
}

tg_avatar_source tg_avatar_load(std::uint64_t peer_id, tg_bytes_in jpeg, tg_image_out target)
{
    if (jpeg.empty())
        return tg_avatar_source::none;
    const tg_picture_path copy = tg_picture_path_of("avatars/tgav", peer_id, ".rgb");
    const head begin = head_for(jpeg, target.size);
    if (read_copy(copy, begin, target))
        return tg_avatar_source::decoded_copy;
    if (!tg_avatar_decode_jpeg(jpeg, target))
        return tg_avatar_source::none;
    // The pixels are already in the target, so a failed write doesn't change the result.
    write_copy(copy, begin, target);
    return tg_avatar_source::jpeg;
}
