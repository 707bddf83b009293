#include "display_charset.hpp"

#include <algorithm>
#include <array>

namespace host {

char32_t first_character(std::string_view text)
{
    if (text.empty())
        return 0;
    const auto first = static_cast<std::uint8_t>(text[0]);
    if (first < 0x80)
        return first;
    const std::size_t more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    char32_t code_point = first & (0x3FU >> more);
    for (const char byte : text.substr(1, more))
        code_point = code_point << 6 | (static_cast<std::uint8_t>(byte) & 0x3FU);
    return code_point;
}

namespace {

constexpr terminal_charset latin1{
    [](std::uint8_t byte, std::span<char, 5> character) -> std::size_t {
        if (byte < 0x80) {
            character[0] = static_cast<char>(byte);
            return 1;
        }
        character[0] = static_cast<char>(0xC0 | byte >> 6);
        character[1] = static_cast<char>(0x80 | (byte & 0x3F));
        return 2;
    },
    [](std::string_view character, std::span<char> bytes) -> std::size_t {
        const char32_t code_point = first_character(character);
        bytes[0] = code_point < 0x100 ? static_cast<char>(code_point) : '?';
        return 1;
    },
};

const terminal_charset* charset = &latin1;

}  // namespace

void use_display_charset(const terminal_charset& wanted)
{
    charset = &wanted;
}

char32_t display_character(std::uint8_t byte)
{
    if (byte < 0x80)
        return byte;
    std::array<char, 5> character{};
    return first_character({character.data(), charset->to_utf8(byte, character)});
}

std::string to_utf8(std::string_view text)
{
    std::string out;
    std::array<char, 5> character{};
    for (const char byte : text)
        out.append(character.data(), charset->to_utf8(static_cast<std::uint8_t>(byte), character));
    return out;
}

std::string from_utf8(std::string_view text)
{
    std::string out;
    terminal_reader reader;
    for (const char byte : text)
        out += reader.take(byte, charset);
    out += reader.give_up();
    return out;
}

}  // namespace host
