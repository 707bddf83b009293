// Handing a file to other programs: to whatever the Workbench opens it with, or to the user's media player.
#pragma once

#include <string_view>

enum class tg_gui_wb_view {
    file,    // opened with the program for its kind; a program runs
    drawer,  // that it is in, with the file's icon selected
};
// False when the Workbench didn't take it. The log says why.
[[nodiscard]] bool tg_gui_amiga_wb_open(const char* path, tg_gui_wb_view view);

// Whether a file is called like a video or a sound. Whoever sends one can say that it is, and the desktop goes by the
// name when it chooses a program for it.
bool tg_gui_is_medium(std::string_view path);
// It goes on by itself. False when it didn't start.
[[nodiscard]] bool tg_gui_window_run_player(const char* player, const char* file);
