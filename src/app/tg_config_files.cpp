#include "tg_config_files.hpp"

#include <algorithm>
#include <array>
#include <string_view>

#include "newlib.hpp"
#include "tg_file.hpp"

namespace {

struct moved_file {
    const char* from;
    const char* to;
};

constexpr std::array moved_files{
    moved_file{"telegram-api.txt", "data/telegram-api.txt"},
    moved_file{"phone-code-hash.txt", "data/phone-code-hash.txt"},
    moved_file{"telegram-gui-win.txt", "data/telegram-gui-win.txt"},
};

constexpr std::array superseded_files{
    "PROGDIR:telegram-test",    "PROGDIR:ZuzeroraRIR",     "PROGDIR:ZuzeroraRIR.info",     "PROGDIR:VureviziDED",
    "PROGDIR:VureviziDED.info", "PROGDIR:RunMTProtoStart", "PROGDIR:RunMTProtoStart.info",
};

}  // namespace

void tg_config_ensure_data_dir()
{
    tg_file_make_data_drawer();
    for (const moved_file& file : moved_files)
        tg_config_move_to_data(file.from, file.to);
}

void tg_config_move_to_data(const char* old_path, const char* new_path)
{
    if (!tg_file_is_readable(old_path))
        return;
    if (tg_file_is_readable(new_path))
        newlib::remove(old_path);
    else
        (void)tg_file_move(old_path, new_path);
}

const char* tg_config_find_moved(const char* path)
{
    const auto* const file = std::ranges::find(moved_files, std::string_view(path), &moved_file::from);
    const bool is_moved = file != moved_files.end() && !tg_file_is_readable(path) && tg_file_is_readable(file->to);
    return is_moved ? file->to : path;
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
