// The tiny pictures that come with every user and chat, kept in data/telegram-thumbs.bin: a chat
// has a face before its real one is there.
#pragma once

#include "tg_user.hpp"

// By the id alone, as the file has it: a group with the id of a person shows the same picture.
void tg_avatar_store_put(std::uint64_t peer_id, const tg_profile_photo& photo);
// The same, unless just this picture is there already.
void tg_mtproto_avatar_offer(std::uint64_t peer_id, const tg_profile_photo& photo);

// Null for somebody without one. Valid until the next picture is stored.
const tg_profile_photo* tg_mtproto_avatar_lookup(std::uint64_t peer_id);
// Grows whenever a picture is stored, so that whoever draws them knows.
std::uint32_t tg_mtproto_avatar_store_generation();

// Those who are shown keep theirs when the store is full.
void tg_mtproto_avatar_keep_clear();
void tg_mtproto_avatar_keep(std::uint64_t peer_id);

void tg_mtproto_avatar_store_save();
// A damaged file leaves the store empty, and so does none: the pictures were another account's.
void tg_mtproto_avatar_store_load();
