// The ten display charsets: names, numbers and characters.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

struct tg_charset_record {
    const char* name;
    std::int32_t mib;
    // As people write the name, in small letters without "-", "_" and blanks.
    std::array<std::string_view, 5> aliases;
    // The characters of 0xA0 to 0xFF, sixteen to a line; NUL for a byte without one.
    char16_t upper[97];
};

inline constexpr std::size_t tg_charset_count = 10;

// In the order of `tg_charset`.
extern const std::array<tg_charset_record, tg_charset_count> tg_charset_table;
