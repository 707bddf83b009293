// A path's two parts.
#pragma once

#include <string_view>

// Behind the last "/" or ":".
constexpr std::string_view tg_name_in(std::string_view path)
{
    return path.substr(path.find_last_of("/:") + 1);
}
// All before that; empty for the current drawer.
constexpr std::string_view tg_drawer_of(std::string_view path)
{
    return path.substr(0, path.find_last_of("/:") + 1);
}
