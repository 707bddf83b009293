#include "tg_scan.hpp"

#include <algorithm>

void tg_skip_all(std::string_view& rest, std::string_view letters)
{
    rest.remove_prefix(std::min(rest.find_first_not_of(letters), rest.size()));
}

void tg_skip_blanks(std::string_view& rest)
{
    tg_skip_all(rest, tg_blanks);
}

std::string_view tg_trimmed(std::string_view text)
{
    constexpr std::string_view white = " \t\r\n";
    const std::size_t begin = std::min(text.find_first_not_of(white), text.size());
    const std::size_t end = text.find_last_not_of(white) + 1;
    return text.substr(begin, end - std::min(begin, end));
}

bool tg_take_line(std::string_view& rest, std::string_view& line)
{
    if (rest.empty())
        return false;
    line = rest.substr(0, rest.find('\n'));
    rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    if (line.ends_with('\r'))
        line.remove_suffix(1);
    return true;
}

std::string_view tg_take_word(std::string_view& rest)
{
    tg_skip_blanks(rest);
    const std::string_view word = rest.substr(0, rest.find_first_of(tg_blanks));
    rest.remove_prefix(word.size());
    return word;
}

bool tg_take_piece(std::string_view& rest, std::string_view piece)
{
    if (!rest.starts_with(piece))
        return false;
    rest.remove_prefix(piece.size());
    return true;
}

std::optional<std::string_view> tg_find_value(std::string_view text, std::string_view name)
{
    std::string_view line;
    while (tg_take_line(text, line))
        if (tg_take_piece(line, name) && tg_take_piece(line, "="))
            return line;
    return std::nullopt;
}

bool tg_read_field(std::string_view word, bool& field)
{
    if (word != "0" && word != "1")
        return false;
    field = word == "1";
    return true;
}

bool tg_read_field(std::string_view word, std::string_view& field)
{
    if (word.empty())
        return false;
    field = word;
    return true;
}

bool tg_take_field(std::string_view& rest, tg_hex_halves& id)
{
    std::uint32_t upper = 0;
    std::uint32_t lower = 0;
    if (!tg_read_field(tg_take_word(rest), upper, 16) || !tg_read_field(tg_take_word(rest), lower, 16))
        return false;
    id.target = std::uint64_t{upper} << 32 | lower;
    return true;
}

std::optional<std::uint32_t> tg_parse_decimal_ulong(std::string_view text)
{
    std::uint32_t value = 0;
    return tg_read_field(text, value) ? std::optional(value) : std::nullopt;
}
