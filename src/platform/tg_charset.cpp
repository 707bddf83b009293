#include "tg_charset.hpp"

#include <algorithm>
#include <array>

#include "tg_charset_table.hpp"
#include "tg_text.hpp"

namespace {

// From here on the charsets differ.
constexpr char32_t first_upper = 0xA0;

tg_charset display_charset = tg_charset::iso_8859_1;

const tg_charset_record& record_of(tg_charset charset)
{
    return tg_charset_table[static_cast<std::size_t>(charset)];
}

template <class predicate>
std::optional<tg_charset> first_charset(predicate matches)
{
    const auto found = std::find_if(tg_charset_table.begin(), tg_charset_table.end(), matches);
    if (found == tg_charset_table.end())
        return std::nullopt;
    return static_cast<tg_charset>(found - tg_charset_table.begin());
}

// From `first` to `last`, each `step`-th character is a capital whose small letter lies
// `distance` further on.
struct capitals {
    std::int32_t first;
    std::int32_t last;
    std::int32_t distance;
    std::int32_t step = 1;
};

constexpr capitals capital_letters[] = {
    {0x0041, 0x005A, 32},    // A to Z
    {0x00C0, 0x00D6, 32},    // À to Ö
    {0x00D8, 0x00DE, 32},    // Ø to Þ
    {0x0100, 0x012E, 1, 2},  // Ā to Į, each before its small letter
    {0x0130, 0x0130, -199},  // İ, to a plain i
    {0x0132, 0x0136, 1, 2},  // Ĳ to Ķ
    {0x0139, 0x0147, 1, 2},  // Ĺ to Ň
    {0x014A, 0x0176, 1, 2},  // Ŋ to Ŷ
    {0x0178, 0x0178, -121},  // Ÿ
    {0x0179, 0x017D, 1, 2},  // Ź to Ž
    {0x0386, 0x0386, 38},    // Ά
    {0x0388, 0x038A, 37},    // Έ to Ί
    {0x038C, 0x038C, 64},    // Ό
    {0x038E, 0x038F, 63},    // Ύ and Ώ
    {0x0391, 0x03A1, 32},    // Α to Ρ
    {0x03A3, 0x03AB, 32},    // Σ to Ϋ
    {0x03C2, 0x03C2, 1},     // ς, which stands for σ at a word's end
    {0x0400, 0x040F, 80},    // Ѐ to Џ
    {0x0410, 0x042F, 32},    // А to Я
    {0x0490, 0x0490, 1},     // Ґ
};

}  // namespace

tg_charset tg_charset_current()
{
    return display_charset;
}

void tg_charset_select(tg_charset charset)
{
    display_charset = charset;
}

const char* tg_charset_name(tg_charset charset)
{
    return record_of(charset).name;
}

std::optional<tg_charset> tg_charset_from_name(std::string_view name)
{
    tg_plain_text<24> plain;
    for (const char letter : name) {
        const char small = tg_ascii_lower(letter);
        if (std::string_view("-_\t\n\r ").find(letter) == std::string_view::npos)
            plain.append({&small, 1});
    }
    if (plain.empty())
        return std::nullopt;
    return first_charset([&](const tg_charset_record& charset) {
        return std::find(charset.aliases.begin(), charset.aliases.end(), plain.view()) != charset.aliases.end();
    });
}

std::optional<tg_charset> tg_charset_from_mib(std::int32_t mib)
{
    constexpr std::int32_t us_ascii = 3;
    constexpr std::int32_t old_amiga_pl = -294;
    if (mib == us_ascii)
        return tg_charset::iso_8859_1;
    if (mib == old_amiga_pl)
        return tg_charset::amiga_pl;
    return first_charset([&](const tg_charset_record& charset) { return charset.mib == mib; });
}

char32_t tg_charset_to_unicode(std::uint8_t byte)
{
    return tg_charset_to_unicode_in(display_charset, byte);
}

char32_t tg_charset_to_unicode_in(tg_charset charset, std::uint8_t byte)
{
    return byte < first_upper ? byte : record_of(charset).upper[byte - first_upper];
}

std::optional<std::uint8_t> tg_charset_from_unicode(char32_t code_point)
{
    if (code_point < first_upper)
        return static_cast<std::uint8_t>(code_point);
    const std::u16string_view upper(record_of(display_charset).upper, 96);
    const auto found = std::find(upper.begin(), upper.end(), code_point);
    if (found == upper.end())
        return std::nullopt;
    return static_cast<std::uint8_t>(first_upper + static_cast<char32_t>(found - upper.begin()));
}

char tg_charset_plain_latin1(char32_t code_point)
{
    constexpr char letters[] =
        "AAAAAAACEEEEIIIIDNOOOOO\0OUUUUYTs"   // À to ß
        "aaaaaaaceeeeiiiidnooooo\0ouuuuyty";  // à to ÿ
    return code_point >= 0xC0 && code_point <= 0xFF ? letters[code_point - 0xC0] : '\0';
}

char32_t tg_charset_lower(char32_t code_point)
{
    const auto letter = static_cast<std::int32_t>(code_point);
    for (const capitals& range : capital_letters)
        if (letter >= range.first && letter <= range.last && (letter - range.first) % range.step == 0)
            return static_cast<char32_t>(letter + range.distance);
    return code_point;
}

std::size_t tg_charset_utf8_put(char32_t code_point, std::span<char, 5> output)
{
    output[0] = '\0';
    const bool is_surrogate = code_point >= 0xD800 && code_point <= 0xDFFF;
    if (is_surrogate || code_point > 0x10FFFF)
        return 0;
    const std::size_t length = code_point < 0x80 ? 1 : code_point < 0x800 ? 2 : code_point < 0x10000 ? 3 : 4;
    constexpr std::array<char32_t, 5> lead{0, 0x00, 0xC0, 0xE0, 0xF0};
    for (std::size_t i = length - 1; i > 0; --i) {
        output[i] = static_cast<char>(0x80 | (code_point & 0x3F));
        code_point >>= 6;
    }
    output[0] = static_cast<char>(lead[length] | code_point);
    output[length] = '\0';
    return length;
}

std::size_t tg_charset_byte_to_utf8(std::uint8_t byte, std::span<char, 5> output)
{
    const char32_t character = tg_charset_to_unicode(byte);
    return tg_charset_utf8_put(character != 0 ? character : U'?', output);
}
