#include "tg_console_parse.hpp"

#include "tg_scan.hpp"

namespace {

// With the blanks around them.
std::string_view take_digits(std::string_view& rest)
{
    tg_skip_blanks(rest);
    const std::string_view digits = rest.substr(0, rest.find_first_not_of("0123456789"));
    rest.remove_prefix(digits.size());
    tg_skip_blanks(rest);
    return digits;
}

}  // namespace

std::optional<std::string_view> tg_console_parse_index_command(std::string_view line)
{
    const std::string_view digits = take_digits(line);
    return !digits.empty() && line.empty() ? std::optional(digits) : std::nullopt;
}

std::optional<tg_console_reply> tg_console_parse_reply_command(std::string_view line)
{
    const std::string_view digits = take_digits(line);
    return !digits.empty() && !line.empty() ? std::optional(tg_console_reply{digits, line}) : std::nullopt;
}

std::optional<std::uint32_t> tg_console_parse_watch_command(std::string_view line)
{
    constexpr std::uint32_t longest = 3600;
    const std::string_view word = line.substr(0, line.find_first_of(tg_blanks));
    if (word != "/watch" && word != "watch")
        return std::nullopt;
    line.remove_prefix(word.size());
    tg_skip_blanks(line);
    if (line == "off")
        return 0;
    const std::optional<std::uint32_t> seconds = tg_parse_decimal_ulong(take_digits(line));
    return line.empty() && seconds && *seconds <= longest ? seconds : std::nullopt;
}
