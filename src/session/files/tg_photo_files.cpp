#include "tg_photo_files.hpp"

#include <array>

#include "tg_format.hpp"

namespace {

tg_picture_path path_of(std::string_view begin, std::uint64_t id, std::string_view end)
{
    tg_picture_path path;
    if (id != 0)
        tg_format(path, "%s%08lx%08lx%s", begin, static_cast<std::uint32_t>(id >> 32), static_cast<std::uint32_t>(id),
                  end);
    return path;
}

}  // namespace

tg_picture_path tg_gui_session_photo_cache_path(std::uint64_t photo_id, tg_photo_use use)
{
    static constexpr std::array<std::string_view, 4> endings{".jpg", "-l.jpg", "-f.jpg", "-o.jpg"};
    return path_of("photos/tgph", photo_id, endings[static_cast<std::size_t>(use)]);
}

tg_picture_path tg_gui_session_photo_thumb_cache_path(std::uint64_t photo_id)
{
    return path_of("photos/tgph", photo_id, "-t.jpg");
}

tg_picture_path tg_gui_session_photo_canonical_cache_path(std::uint64_t photo_id, tg_photo_use use)
{
    static constexpr std::array<std::string_view, 4> endings{".pgc", "-l.pgc", "-f.pgc", "-l.pgc"};
    return path_of("photos/tgph", photo_id, endings[static_cast<std::size_t>(use)]);
}

tg_picture_path tg_avatar_path(std::uint64_t peer_id)
{
    return path_of("avatars/tgav", peer_id, ".jpg");
}
