#include "tg_avatar_file.hpp"

#include <algorithm>

#include "tg_checksum.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_image_jpeg.hpp"

namespace {

constexpr std::size_t longest_jpeg = 24575;

// Of a longer file a byte more than that.
tg_bytes_in read_begin(std::uint64_t peer_id)
{
    static std::array<std::uint8_t, longest_jpeg + 1> room;
    const tg_picture_path path = tg_avatar_path(peer_id);
    return tg_file_read_beginning(path.c_str(), room);
}

// --- the decoded copy: what it is made from, and its pixels ---

using head = std::array<std::uint8_t, 16>;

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
    if (id != 0)
        tg_format(path, "%s%08lx%08lx%s", begin, static_cast<std::uint32_t>(id >> 32), static_cast<std::uint32_t>(id),
                  end);
    return path;
}

tg_picture_path tg_avatar_path(std::uint64_t peer_id)
{
    return tg_picture_path_of("avatars/tgav", peer_id, ".jpg");
}

bool tg_avatar_is_there(std::uint64_t peer_id)
{
    constexpr std::array<std::uint8_t, 2> begin{0xFF, 0xD8};
    constexpr std::array<std::uint8_t, 2> end{0xFF, 0xD9};
    const tg_bytes_in file = read_begin(peer_id);
    return file.size() > longest_jpeg || (file.size() > begin.size() && std::ranges::equal(file.first(2), begin) &&
                                          !std::ranges::search(file, end).empty());
}

tg_bytes_in tg_avatar_read(std::uint64_t peer_id)
{
    const tg_bytes_in file = read_begin(peer_id);
    return file.size() <= longest_jpeg ? file : tg_bytes_in();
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
    write_copy(copy, begin, target);
    return tg_avatar_source::jpeg;
}
