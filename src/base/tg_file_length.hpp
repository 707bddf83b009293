#pragma once

#include <cstdio>
#include <optional>

// Of an open file, which is at its beginning afterwards. Nothing when that can't be told.
inline std::optional<std::size_t> tg_file_length(std::FILE* file)
{
    const long length = std::fseek(file, 0, SEEK_END) == 0 ? std::ftell(file) : -1;
    const bool is_told = std::fseek(file, 0, SEEK_SET) == 0 && length >= 0;
    return is_told ? std::optional(static_cast<std::size_t>(length)) : std::nullopt;
}
