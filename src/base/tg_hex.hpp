// Bytes written as hexadecimal text: constants, as they are published, and keys in files.
#pragma once

#include <array>
#include <charconv>
#include <cstddef>
#include <cstdint>
#include <span>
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

// Two small digits for each byte, behind what the text holds.
template <class text>
void tg_append_hex(text& to, std::span<const std::uint8_t> bytes)
{
    constexpr std::string_view digits = "0123456789abcdef";
    for (const std::uint8_t byte : bytes) {
        to.append(digits.substr(byte >> 4, 1));
        to.append(digits.substr(byte & 15, 1));
    }
}

// False when the text is anything but two digits for each of the bytes.
[[nodiscard]] inline bool tg_read_hex(std::string_view text, std::span<std::uint8_t> bytes)
{
    bool good = text.size() == 2 * bytes.size();
    for (std::size_t i = 0; good && i < bytes.size(); ++i) {
        const char* const pair = text.data() + 2 * i;
        good = std::from_chars(pair, pair + 2, bytes[i], 16).ptr == pair + 2;
    }
    return good;
}
