// The files with pictures of people and chats, in the drawer "avatars": the JPEG file as Telegram sent it with the
// photo's id behind it, and beside it a small decoded copy, which belongs to that file's bytes.
#pragma once

#include "tg_image.hpp"
#include "tg_text.hpp"

using tg_picture_path = tg_plain_text<48>;
// An id between two pieces of text; empty for 0.
tg_picture_path tg_picture_path_of(std::string_view begin, std::uint64_t id, std::string_view end);

tg_picture_path tg_avatar_path(std::uint64_t peer_id);

// Whether it holds this photo: people change theirs.
bool tg_avatar_is_there(std::uint64_t peer_id, std::uint64_t photo_id);
[[nodiscard]] bool tg_avatar_write(std::uint64_t peer_id, std::uint64_t photo_id, tg_bytes_in jpeg);
// All of the file. Empty when there is none, or one that is too long for such a small picture. Valid until the next
// call.
tg_bytes_in tg_avatar_read(std::uint64_t peer_id);
// Its picture, as a square of the target's size. It is decoded once for each file.
enum class tg_avatar_source { none, decoded_copy, jpeg };
[[nodiscard]] tg_avatar_source tg_avatar_load(std::uint64_t peer_id, tg_bytes_in jpeg, tg_image_out target);
