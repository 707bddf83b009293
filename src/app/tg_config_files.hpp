// The file chores that come with the command line: the drawer "data", and what earlier
// versions left elsewhere. None of them fails loudly; the program works with what is there.
#pragma once

#include <string_view>

#include "tg_text.hpp"

// Makes the drawer "data" and moves the files of earlier versions into it. A "telegram-api.txt"
// that says something else than the one there stays where it is.
void tg_config_ensure_data_dir();

// The copy that is in the new place already wins: the old one is deleted then.
void tg_config_move_to_data(const char* old_path, const char* new_path);

// Where a file is that may have been moved so; any other path as it is.
const char* tg_config_find_moved(const char* path);

// Room for "data/" and a name of up to 89 characters.
using tg_data_path = tg_plain_text<95>;

// A bare file name means a file in "data", whose path is written into the slot. A name with
// ":" or "/" in it, or a longer one, is a path as it is.
const char* tg_config_adopt_data_path(const char* name, tg_data_path& slot);

// Deletes the launchers that earlier versions installed beside the program.
void tg_config_remove_superseded();

// A file in the directory that the user named; without one, the name alone. False when the
// path gets too long.
[[nodiscard]] bool tg_build_data_file_path(std::string_view directory, std::string_view name, tg_plain_text<256>& path);
