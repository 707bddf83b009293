// Constants written as hexadecimal text, as they are published.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

consteval std::uint8_t tg_hex_digit(char digit)
{
    if (digit >= '0' && digit <= '9')
        return static_cast<std::uint8_t>(digit - '0');
    if (digit >= 'a' && digit <= 'f')
        return static_cast<std::uint8_t>(digit - 'a' + 10);
    if (digit >= 'A' && digit <= 'F')
        return static_cast<std::uint8_t>(digit - 'A' + 10);
    throw "not a hexadecimal digit";
}

template <std::size_t length>
consteval std::array<std::uint8_t, length> tg_from_hex(std::string_view text)
{
    if (text.size() != 2 * length)
        throw "wrong number of digits";
    std::array<std::uint8_t, length> bytes{};
    for (std::size_t i = 0; i < length; ++i)
        bytes[i] = static_cast<std::uint8_t>(tg_hex_digit(text[2 * i]) << 4 | tg_hex_digit(text[2 * i + 1]));
    return bytes;
}
