// Photos as files of the user's: what is one, and what a saved one is called.
#pragma once

#include "tg_bytes.hpp"
#include "tg_text.hpp"

enum class tg_gui_photo_kind { other = 0, jpeg = 1, png = 2 };

// By the first eight bytes.
tg_gui_photo_kind tg_gui_file_photo_kind(tg_bytes_in begin);
bool tg_gui_attachment_is_photo(const char* path);

// "photo-" with the photo's id, and the ending that fits the file with the downloaded photo. Empty
// when that file is no photo.
tg_plain_text<24> tg_gui_photo_default_filename(const char* cached_file, std::uint64_t photo_id);

constexpr bool tg_gui_photo_save_allowed(bool target_exists, bool user_chose_replace)
{
    return !target_exists || user_chose_replace;
}
