/*
 * Builds the names of a photo's files from its id and an ending for the use, so that writers and
 * readers agree.
 */
#include "tg_photo_files.hpp"

#include <array>

tg_picture_path tg_gui_session_photo_cache_path(std::uint64_t photo_id, tg_photo_use use)
{
    // The use is the index, so the order must follow the enum.
    static constexpr std::array<std::string_view, 4> endings{".jpg", "-l.jpg", "-f.jpg", "-o.jpg"};
    return tg_picture_path_of("photos/tgph", photo_id, endings[static_cast<std::size_t>(use)]);
}

tg_picture_path tg_gui_session_photo_thumb_cache_path(std::uint64_t photo_id)
{
    return tg_picture_path_of("photos/tgph", photo_id, "-t.jpg");
}

tg_picture_path tg_gui_session_photo_canonical_cache_path(std::uint64_t photo_id, tg_photo_use use)
{
    // Two uses share "-l.pgc", and so one decoded picture.
    static constexpr std::array<std::string_view, 4> endings{".pgc", "-l.pgc", "-f.pgc", "-l.pgc"};
    return tg_picture_path_of("photos/tgph", photo_id, endings[static_cast<std::size_t>(use)]);
}
