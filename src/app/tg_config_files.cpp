#include "tg_config_files.hpp"

#include <algorithm>
#include <array>
#include <string_view>

#include "newlib.hpp"
#include "tg_file.hpp"
#include "tg_path.hpp"

namespace {

struct moved_file {
    const char* from;
    const char* to;
    // Only the user can write this one again.
    bool is_precious = false;
};

constexpr std::array moved_files{
    moved_file{"telegram-api.txt", "data/telegram-api.txt", true},
    moved_file{"phone-code-hash.txt", "data/phone-code-hash.txt"},
    moved_file{"telegram-gui-win.txt", "data/telegram-gui-win.txt"},
};

constexpr std::array superseded_files{
    "PROGDIR:telegram-test",    "PROGDIR:ZuzeroraRIR",     "PROGDIR:ZuzeroraRIR.info",     "PROGDIR:VureviziDED",
    "PROGDIR:VureviziDED.info", "PROGDIR:RunMTProtoStart", "PROGDIR:RunMTProtoStart.info",
};

bool say_the_same(const char* one, const char* other)
{
    // Longer ones aren't read either.
    tg_plain_text<1024> first;
    tg_plain_text<1024> second;
    return tg_file_read_text(one, first) == tg_file_status::ok &&
           tg_file_read_text(other, second) == tg_file_status::ok && first == second;
}

}  // namespace

void tg_config_ensure_data_dir()
{
    tg_file_make_data_drawer();
    for (const moved_file& file : moved_files)
        if (!file.is_precious || !tg_file_is_readable(file.to) || say_the_same(file.from, file.to))
            tg_config_move_to_data(file.from, file.to);
}

void tg_config_move_to_data(const char* old_path, const char* new_path)
{
    if (!tg_file_is_readable(old_path))
        return;
    if (!tg_file_is_readable(new_path))
        (void)tg_file_move(old_path, new_path);
    else if (!tg_file_is_same(old_path, new_path))
        newlib::remove(old_path);
}

const char* tg_config_find_moved(const char* path)
{
    static tg_plain_text<512> moved;
    const auto* const file = std::ranges::find(moved_files, tg_name_in(path), &moved_file::from);
    if (file == moved_files.end() || tg_file_is_readable(path))
        return path;
    moved = tg_drawer_of(path);
    return moved.append(file->to) && tg_file_is_readable(moved.c_str()) ? moved.c_str() : path;
}

const char* tg_config_adopt_data_path(const char* name, tg_data_path& slot)
{
    const std::string_view text = name;
    if (text.empty() || text.find_first_of(":/") != std::string_view::npos)
        return name;
    slot = "data/";
    if (!slot.append(text))
        return name;
    tg_config_ensure_data_dir();
    tg_config_move_to_data(name, slot.c_str());
    return slot.c_str();
}

void tg_config_remove_superseded()
{
    for (const char* const file : superseded_files)
        newlib::remove(file);
}

bool tg_build_data_file_path(std::string_view directory, std::string_view name, tg_plain_text<256>& path)
{
    const bool needs_slash =
        !directory.empty() && std::string_view(":/\\").find(directory.back()) == std::string_view::npos;
    path.clear();
    return path.append(directory) && path.append(needs_slash ? "/" : "") && path.append(name);
}
