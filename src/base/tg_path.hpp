// A path's two parts.
#pragma once

#include <string_view>

// Behind the last "/", or behind a disk's ":" where there is none.
constexpr std::string_view tg_name_in(std::string_view path)
{
    const std::size_t slash = path.rfind('/');
    return path.substr((slash != path.npos ? slash : path.rfind(':')) + 1);
}
// All before that; empty for the current drawer.
constexpr std::string_view tg_drawer_of(std::string_view path)
{
    return path.substr(0, path.size() - tg_name_in(path).size());
}
