// How a file takes another one's place.
//
// A system that does it in one step lets nobody see the place empty. AmigaOS renames only what is closed, and only
// onto free names. There the old file steps aside, as NAME.tg-old, and goes when the new one has its name. When the
// program is killed in between, the old one comes back with the next turn at it (`tg_file_replacement`).
#pragma once

#include <array>
#include <string_view>

#include "tg_text.hpp"

using tg_file_path = tg_plain_text<512>;

// How the names of what belongs to a file end: its new content, its old one, and what tells that somebody owns it
// just now. Long enough that no file of the user's own is called so.
inline constexpr std::string_view tg_new_tail = ".tg-new";
inline constexpr std::string_view tg_old_tail = ".tg-old";
inline constexpr std::string_view tg_owner_tail = ".tg-own";
inline constexpr std::array tg_tails_beside{tg_new_tail, tg_old_tail, tg_owner_tail};

// Such a name, in the same drawer. A long one loses its end. Empty for a path that is too long.
tg_file_path tg_path_beside(std::string_view path, std::string_view tail);

// In the second file's turn. The first one is closed, unless it's done in one step.
[[nodiscard]] bool tg_file_take_place(const char* from, const char* to);
// In the file's turn: ends what somebody else began. The old file comes back, or goes when there is a new one.
void tg_file_settle_old(const char* path);

// For whoever has no turn at the file: whether somebody has put it aside.
bool tg_file_is_aside(const char* path);
