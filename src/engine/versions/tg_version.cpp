/*
 * Reads versions out of text, writes them and finds the highest one that an announcement names.
 * The scan hands what follows each mention of the program to the parser, and the versions' own
 * comparison, number by number, picks the winner.
 */
#include "tg_version.hpp"

#include <algorithm>

#include "tg_charset.hpp"
#include "tg_format.hpp"
#include "tg_scan.hpp"

namespace {

bool starts_with_digit(std::string_view text)
{
    return !text.empty() && text.front() >= '0' && text.front() <= '9';
}

// Whether a word could go on behind this byte, be it of UTF-8.
bool is_in_word(char letter)
{
    const char small = tg_ascii_lower(letter);
    return (small >= 'a' && small <= 'z') || (letter >= '0' && letter <= '9') ||
           static_cast<unsigned char>(letter) >= 0x80;
}

}  // namespace

std::optional<tg_update_version> tg_update_parse(std::string_view text)
{
    tg_update_version version;
    int parts = 0;
    for (std::uint32_t* const part : {&version.major, &version.minor, &version.patch}) {
        if (!starts_with_digit(text))
            break;
        for (int digits = 0; starts_with_digit(text); text.remove_prefix(1)) {
            // A fifth digit spoils the whole version, so "12345.1" is none. Each number thus stays
            // below 10000 and can't overflow.
            if (++digits > 4)
                return std::nullopt;
            *part = *part * 10 + static_cast<std::uint32_t>(text.front() - '0');
        }
        ++parts;
        if (!text.starts_with('.'))
            break;
        text.remove_prefix(1);
    }
    // A lone number such as "7" is no version.
    return parts >= 2 ? std::optional(version) : std::nullopt;
}

tg_plain_text<32> tg_update_format(const tg_update_version& version)
{
    // With at most four digits each, the longest result has 14 characters. 0.9.0 comes out as
    // "0.9".
    constexpr std::uint32_t limit = 10000;
    const std::uint32_t patch = version.patch;
    tg_plain_text<32> text;
    tg_format(text, patch != 0 ? "%lu.%lu.%lu" : "%lu.%lu", version.major % limit, version.minor % limit,
              patch % limit);
    return text;
}

void tg_update_scan(std::string_view text, std::string_view program, std::optional<tg_update_version>& newest)
{
    std::size_t place = program.empty() ? text.npos : text.find(program);
    for (; place != text.npos; place = text.find(program, place + 1)) {
        std::string_view rest = text.substr(place + program.size());
        // Skips "MySorvane 0.9" and "Sorvane2 0.9", where the name is part of a longer word.
        if ((place > 0 && is_in_word(text[place - 1])) || !rest.starts_with(' '))
            continue;
        tg_skip_all(rest, " ");
        if (rest.starts_with('v') || rest.starts_with('V'))
            rest.remove_prefix(1);
        // No version at all is below any.
        newest = std::max(newest, tg_update_parse(rest));
    }
}
