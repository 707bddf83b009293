/*
 * Converts text between the program's charset and the host's UTF-8. The conversions go through one
 * charset pointer, Latin-1 at first, so use_display_charset changes all later results. On the way
 * back, a letter followed by combining accents is offered to the charset as one character, and
 * everything else goes through a terminal_reader byte by byte.
 */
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
    // The mask leaves the lead byte's own bits, and each further byte adds six. C3 A9 gives 3,
    // then 3 << 6 | 0x29, which is E9.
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
        // Only the first code point counts, so an "e" with a combining accent becomes a plain "e".
        // What lies beyond FF becomes "?".
        bytes[0] = code_point < 0x100 ? static_cast<char>(code_point) : '?';
        return 1;
    },
};

const terminal_charset* charset = &latin1;

// Of a letter that is written with accents of their own; 0 for any other.
std::size_t accented_length(std::string_view text)
{
    const auto is_accent = [](char32_t character) { return character >= 0x300 && character < 0x370; };
    const char32_t first = first_character(text);
    if (first < 'A' || (first > 'z' && first < 0xC0))
        return 0;
    std::size_t letter = 1;
    while (letter < text.size() && (static_cast<std::uint8_t>(text[letter]) & 0xC0) == 0x80)
        ++letter;
    std::size_t end = letter;
    // Characters from 300 to 36F take two bytes each in UTF-8. For "e" and CC 81 the letter ends
    // at 1 and the whole at 3. At the end of the text first_character gives 0, which stops the
    // loop.
    while (is_accent(first_character(text.substr(end))))
        end += 2;
    return end > letter ? end : 0;
}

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
    while (!text.empty()) {
        std::array<char, 32> bytes;
        // Inside an unfinished sequence the next byte belongs to the reader, so no accented letter
        // is looked for there.
        const std::size_t accented = reader.waits_for_more() ? 0 : accented_length(text);
        if (accented > 0)
            out.append(bytes.data(), charset->from_utf8(text.substr(0, accented), bytes));
        else
            out += reader.take(text.front(), charset);
        text.remove_prefix(std::max<std::size_t>(accented, 1));
    }
    // A sequence cut off by the end of the text is still in the reader.
    out += reader.give_up();
    return out;
}

}  // namespace host
