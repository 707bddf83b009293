#include "tg_display.hpp"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>

#include "tg_charset.hpp"
#include "tg_emoji.hpp"
#include "tg_transliteration.hpp"

namespace {

// Both ends belong to the range, so a single character stands there twice.
struct code_points {
    char32_t first;
    char32_t last;
};

constexpr code_points invisible[] = {
    {0x0300, 0x036F},    // combining marks
    {0x200B, 0x200F},    // joiners, direction marks
    {0x202A, 0x202E},    // the direction of numbers and names that were copied on a phone
    {0x2060, 0x206F},    // word joiner, more of those
    {0x20E3, 0x20E3},    // keycap
    {0xFE00, 0xFE0F},    // variation selectors
    {0xFEFF, 0xFEFF},    // byte order mark
    {0x1F3FB, 0x1F3FF},  // skin tones
    {0xE0020, 0xE007F},  // tags
};

constexpr code_points symbol_blocks[] = {
    {0x2139, 0x2139}, {0x2190, 0x21FF}, {0x2300, 0x23FF}, {0x2460, 0x24FF}, {0x25A0, 0x27BF}, {0x2900, 0x297F},
    {0x2B00, 0x2BFF}, {0x3030, 0x3030}, {0x303D, 0x303D}, {0x3297, 0x3297}, {0x3299, 0x3299}, {0x1F000, 0x1FAFF},
};

constexpr char32_t middle_dot = 0xB7;
constexpr char32_t bullets[] = {0x0387, 0x2022, 0x2023, 0x2043, 0x25E6};

// An accent, letters, and the same letters with it.
struct accented_letters {
    char32_t accent;
    std::u32string_view plain;
    std::u32string_view accented;
};

// A letter's place in the plain text is the place of its accented form, so both texts of a row
// need the same length and order. An accent may have more than one row.
constexpr accented_letters accents[] = {
    {0x0300, U"AEIOUaeiou", U"ÀÈÌÒÙàèìòù"},
    {0x0301, U"AEIOUYaeiouyCcLlNnRrSsZz", U"ÁÉÍÓÚÝáéíóúýĆćĹĺŃńŔŕŚśŹź"},
    {0x0301, U"ΑΕΗΙΟΥΩαεηιουωϊϋГКгк", U"ΆΈΉΊΌΎΏάέήίόύώΐΰЃЌѓќ"},
    {0x0302, U"AEIOUaeiou", U"ÂÊÎÔÛâêîôû"},
    {0x0303, U"ANOano", U"ÃÑÕãñõ"},
    {0x0306, U"AaGgУИуи", U"ĂăĞğЎЙўй"},
    {0x0307, U"IZz", U"İŻż"},
    {0x0308, U"AEIOUYaeiouyΙΥιυЕІеі", U"ÄËÏÖÜŸäëïöüÿΪΫϊϋЁЇёї"},
    {0x030A, U"AaUu", U"ÅåŮů"},
    {0x030B, U"OoUu", U"ŐőŰű"},
    {0x030C, U"CcDdEeLlNnRrSsTtZz", U"ČčĎďĚěĽľŇňŘřŠšŤťŽž"},
    {0x0327, U"CcSsTt", U"ÇçŞşŢţ"},
    {0x0328, U"AaEe", U"ĄąĘę"},
};

// Flags are written as two of these letters.
constexpr code_points regional_indicators{0x1F1E6, 0x1F1FF};

bool contains(const code_points& range, char32_t code_point)
{
    return code_point >= range.first && code_point <= range.last;
}

bool contains(std::span<const code_points> ranges, char32_t code_point)
{
    return std::any_of(ranges.begin(), ranges.end(), [&](const auto& range) { return contains(range, code_point); });
}

tg_display_character one_letter(char letter)
{
    return tg_display_character({&letter, 1});
}

// The first step that knows the character wins, so the order decides where two of them do. Only
// the last step can give an empty result.
tg_display_character stand_in(char32_t code_point)
{
    if (const char letter = tg_charset_plain_latin1(code_point); letter != '\0')
        return one_letter(letter);
    // The charset may lack the middle dot too; then a bullet is a "*".
    if (std::find(std::begin(bullets), std::end(bullets), code_point) != std::end(bullets))
        return one_letter(static_cast<char>(tg_charset_from_unicode(middle_dot).value_or('*')));
    if (const std::string_view letters = tg_transliterate(code_point); !letters.empty())
        return tg_display_character(letters);
    // The indicators follow the alphabet: 0x1F1E9 - 0x1F1E6 is 3, a "D", and with 0x1F1EA behind
    // it a German flag shows as "DE".
    if (contains(regional_indicators, code_point))
        return one_letter(static_cast<char>('A' + (code_point - regional_indicators.first)));
    return tg_display_character(tg_mtproto_display_emoticon(code_point));
}

}  // namespace

tg_display_character tg_mtproto_display_codepoint_to_latin1(char32_t code_point)
{
    // These come first so that they show as a blank, whatever the charset has for them.
    if (code_point == '\r' || code_point == '\t' || code_point == '\n')
        return one_letter(' ');
    if (const std::optional<std::uint8_t> byte = tg_charset_from_unicode(code_point))
        return one_letter(static_cast<char>(*byte));
    return stand_in(code_point);
}

bool tg_mtproto_display_codepoint_is_invisible(char32_t code_point)
{
    return contains(invisible, code_point);
}

bool tg_mtproto_display_is_symbol_block(char32_t code_point)
{
    return contains(symbol_blocks, code_point);
}

bool tg_mtproto_latin1_to_utf8(std::string_view text, std::span<char> output)
{
    if (output.empty())
        return false;
    std::size_t length = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        std::array<char, 5> character;
        std::size_t size;
        const std::optional<std::uint32_t> emoji = tg_gui_emoji_pair_at(text, i);
        // A code can name an index up to 185, which may lie beyond the sheet. Its two bytes are
        // then converted one by one.
        if (emoji && *emoji < tg_emoji_sheet_codepoints.size()) {
            size = tg_charset_utf8_put(tg_emoji_sheet_codepoints[*emoji], character);
            // The loop itself steps over one byte only, and the code has two.
            ++i;
        } else {
            size = tg_charset_byte_to_utf8(static_cast<std::uint8_t>(text[i]), character);
        }
        // One byte stays free for the NUL. In an output of 4 bytes, a first "ü" of two bytes fits;
        // for a second one, 2 >= 4 - 2 refuses it. As length stays below the size, the subtraction
        // can't wrap.
        if (size >= output.size() - length) {
            output[0] = '\0';
            return false;
        }
        std::copy_n(character.data(), size, output.data() + length);
        length += size;
    }
    output[length] = '\0';
    return true;
}

std::string tg_mtproto_latin1_to_utf8(std::string_view text)
{
    // No character of an 8-bit charset takes more than three bytes, nor two of an emoji more than four.
    std::string utf8(3 * text.size() + 1, '\0');
    (void)tg_mtproto_latin1_to_utf8(text, utf8);
    // The string holds a NUL on either way: behind the converted text, or at its front after a
    // failure.
    utf8.resize(utf8.find('\0'));
    return utf8;
}

// The result looks into the text or into the room, so that one has to outlive it. ASCII counts as
// UTF-8 and never touches the room.
std::string_view tg_mtproto_text_to_send(std::string_view text, std::span<char> room)
{
    if (tg_mtproto_is_utf8(text))
        return text;
    return tg_mtproto_latin1_to_utf8(text, room) ? room.data() : std::string_view();
}

char32_t tg_mtproto_utf8_read_codepoint(std::string_view& text)
{
    const auto lead = static_cast<std::uint8_t>(text.front());
    // The high bits of the first byte give the length. ASCII and bytes that can't begin a
    // character both count as one.
    const std::size_t length = lead >> 5 == 0b110 ? 2 : lead >> 4 == 0b1110 ? 3 : lead >> 3 == 0b11110 ? 4 : 1;
    const std::string_view rest = text.substr(1, length - 1);
    // A character that is cut off or broken loses only its first byte. Each call thus takes at
    // least one byte, and loops over a text come to an end.
    if (rest.size() < length - 1 || !std::all_of(rest.begin(), rest.end(), tg_is_utf8_continuation)) {
        text.remove_prefix(1);
        return lead;
    }
    // The mask removes the length bits. For "ü", 0xC3 0xBC, it is 0x7F >> 2 = 0x1F and leaves 3;
    // then 3 << 6 | 0x3C gives 0xFC.
    char32_t code_point = length == 1 ? lead : lead & (0x7FU >> length);
    for (const char byte : rest)
        code_point = (code_point << 6) | (static_cast<std::uint8_t>(byte) & 0x3F);
    text.remove_prefix(length);
    return code_point;
}

char32_t tg_display_take_accents(char32_t letter, std::string_view& rest)
{
    constexpr char first_byte = '\xCC';  // of all of them
    // Each round starts from the letter that the last one made, so accents can pile up: "ι" with
    // 0x0308 becomes "ϊ", and 0x0301 behind that makes it "ΐ".
    while (rest.starts_with(first_byte)) {
        std::string_view behind = rest;
        const char32_t accent = tg_mtproto_utf8_read_codepoint(behind);
        const auto* const found = std::ranges::find_if(accents, [&](const accented_letters& each) {
            return each.accent == accent && each.plain.find(letter) != each.plain.npos;
        });
        if (found == std::end(accents))
            break;
        letter = found->accented[found->plain.find(letter)];
        rest = behind;
    }
    return letter;
}

bool tg_mtproto_is_utf8(std::string_view text)
{
    while (!text.empty()) {
        const std::size_t before = text.size();
        std::array<char, 5> again;
        // Written again, a character must take as many bytes as were read. A lone 0xFC is read as
        // one byte but needs two, and 0xC1 0x81 is read as two but is an "A" of one.
        if (tg_charset_utf8_put(tg_mtproto_utf8_read_codepoint(text), again) != before - text.size())
            return false;
    }
    return true;
}

std::string tg_small_letters(std::string_view utf8)
{
    std::string small;
    while (!utf8.empty()) {
        std::array<char, 5> letter;
        small.append(letter.data(),
                     tg_charset_utf8_put(tg_charset_lower(tg_mtproto_utf8_read_codepoint(utf8)), letter));
    }
    return small;
}

bool tg_name_contains(std::string_view name, std::string_view word)
{
    // The capital "I" may stand for an "i" or, in Turkish, for an "ı": whoever looks for one of them finds both.
    const auto letters = [](std::string_view text) {
        constexpr std::string_view dotless = "ı";
        // Name and word are folded alike, small letters first and then the dotless ones, so that
        // "Kırım" and "KIRIM" both become "kirim".
        std::string small = tg_small_letters(text);
        for (std::size_t at = small.find(dotless); at != small.npos; at = small.find(dotless, at))
            small.replace(at, dotless.size(), "i");
        return small;
    };
    // An empty string is found at the front of any other, hence the test before the search.
    return !word.empty() && letters(name).find(letters(word)) != std::string::npos;
}

std::string_view tg_mtproto_trim_line(std::string_view line)
{
    // For a line of nothing but blanks the search gives npos, and npos + 1 is 0, which leaves an
    // empty line.
    return line.substr(0, line.find_last_not_of(" \t\r\n") + 1);
}
