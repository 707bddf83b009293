// The names of the files with photos and avatars. They are empty for nobody's picture.
#pragma once

#include "tg_session_photos.hpp"

using tg_picture_path = tg_plain_text<48>;

// As Telegram sent it.
tg_picture_path tg_gui_session_photo_cache_path(std::uint64_t photo_id, tg_photo_use use);
// The tiny one that stands for it until then.
tg_picture_path tg_gui_session_photo_thumb_cache_path(std::uint64_t photo_id);
// Decoded by the window.
tg_picture_path tg_gui_session_photo_canonical_cache_path(std::uint64_t photo_id, tg_photo_use use);

// Of a person or a chat.
tg_picture_path tg_avatar_path(std::uint64_t peer_id);
