#include "tg_transfer.hpp"

#include <array>
#include <cstdio>

#include "tg_file.hpp"

bool tg_mtproto_file_is_amiga_executable(const char* path)
{
    constexpr std::array<std::uint8_t, 4> hunks{0x00, 0x00, 0x03, 0xF3};
    constexpr std::array<std::uint8_t, 4> elf{0x7F, 'E', 'L', 'F'};
    std::FILE* const file = tg_file_fopen_read(path);
    if (file == nullptr)
        return false;
    std::array<std::uint8_t, 4> start{};
    const std::size_t length = std::fread(start.data(), 1, start.size(), file);
    std::fclose(file);
    return length == start.size() && (start == hunks || start == elf);
}
