// Bytes as hexadecimal text and back, and bytes to work on, for known answers.
#pragma once

#include <charconv>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

inline std::string hex_of(std::span<const std::uint8_t> bytes)
{
    static constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (const std::uint8_t byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

inline std::vector<std::uint8_t> bytes_of_hex(std::string_view text)
{
    std::vector<std::uint8_t> bytes(text.size() / 2);
    for (std::size_t i = 0; i < bytes.size(); ++i)
        std::from_chars(text.data() + 2 * i, text.data() + 2 * i + 2, bytes[i], 16);
    return bytes;
}

// The same list filled with first, first + step, first + 2 * step ...
template <class list>
list row_of_bytes(list bytes, unsigned first, unsigned step)
{
    unsigned next = first;
    for (std::uint8_t& byte : bytes) {
        byte = static_cast<std::uint8_t>(next);
        next += step;
    }
    return bytes;
}
