/*
 * Turns version text such as "2.14.3" into numbers and back, with at most four digits to a part
 * both ways.
 */
#include "tg_update_version.hpp"

#include "tg_format.hpp"

namespace {

bool starts_with_digit(std::string_view text)
{
    return !text.empty() && text.front() >= '0' && text.front() <= '9';
}

}  // namespace

std::optional<tg_update_version> tg_update_parse(std::string_view text)
{
    tg_update_version version;
    int parts = 0;
    // Reading stops at the first thing that isn't a digit or a dot before one, so "1.12" and
    // "1.12beta" both give 1 and 12. "7" has too few parts and "12345.1" too many digits.
    for (std::uint32_t* const part : {&version.major, &version.minor, &version.patch}) {
        if (!starts_with_digit(text))
            break;
        for (int digits = 0; starts_with_digit(text); text.remove_prefix(1)) {
            if (++digits > 4)
                return std::nullopt;
            *part = *part * 10 + static_cast<std::uint32_t>(text.front() - '0');
        }
        ++parts;
        if (!text.starts_with('.'))
            break;
        text.remove_prefix(1);
    }
    return parts >= 2 ? std::optional(version) : std::nullopt;
}

tg_plain_text<32> tg_update_format(const tg_update_version& version)
{
    // The longest text is then 9999.9999.9999, 14 characters.
    constexpr std::uint32_t limit = 10000;
    const std::uint32_t patch = version.patch;
    tg_plain_text<32> text;
    tg_format(text, patch != 0 ? "%lu.%lu.%lu" : "%lu.%lu", version.major % limit, version.minor % limit,
              patch % limit);
    return text;
}
