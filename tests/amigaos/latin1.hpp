// Enough of Latin-1 for the tests of terminals, which take any charset.
#pragma once

#include <algorithm>

#include "terminal.hpp"

inline constexpr host::terminal_charset latin1{
    [](std::uint8_t byte, std::span<char, 5> character) -> std::size_t {
        // Both bytes together are the UTF-8 form of a byte from 0x80 up: 0xFC gives 0xC0 | 3 =
        // 0xC3 and 0x80 | 0x3C = 0xBC.
        character[0] = static_cast<char>(0xC0 | byte >> 6);
        character[1] = static_cast<char>(0x80 | (byte & 0x3F));
        return 2;
    },
    [](std::string_view character, std::span<char> bytes) -> std::size_t {
        // An empty result means there is no counterpart. The euro sign needs room for three bytes.
        const std::string_view shown = character == "\u00fc" ? "\xFC" : character == "\u20ac" ? "EUR" : "";
        std::copy(shown.begin(), shown.end(), bytes.begin());
        return shown.size();
    },
};
