// The names of the files with photos. They are empty for no photo.
#pragma once

#include "tg_avatar_file.hpp"
#include "tg_session_photos.hpp"

// As Telegram sent it.
tg_picture_path tg_gui_session_photo_cache_path(std::uint64_t photo_id, tg_photo_use use);
// The tiny one that stands for it until then.
tg_picture_path tg_gui_session_photo_thumb_cache_path(std::uint64_t photo_id);
// Decoded by the window.
tg_picture_path tg_gui_session_photo_canonical_cache_path(std::uint64_t photo_id, tg_photo_use use);
