// Typed and stored text, taken off piece by piece at its front:
//
//   while (tg_take_line(rest, line))
//       if (tg_take_fields(line, tg_hex(kind), is_user, id) == 3)
//           ...                                   // what stands behind the fields is in `line`
//
// A field is a word between blanks, and is read by its type: whole numbers are decimal, or
// hexadecimal in tg_hex; a bool is "0" or "1"; a std::string_view is the word itself. A module's
// own types of fields have their own `tg_read_field`.
#pragma once

#include <charconv>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string_view>

// Blanks and tabs.
constexpr std::string_view tg_blanks = " \t";

// Takes all of these letters off the front, in whatever order they stand.
void tg_skip_all(std::string_view& rest, std::string_view letters);
void tg_skip_blanks(std::string_view& rest);
// Without blanks and line ends at both sides.
std::string_view tg_trimmed(std::string_view text);

// The next line without its end, which is LF or CR LF. False behind the last one.
[[nodiscard]] bool tg_take_line(std::string_view& rest, std::string_view& line);
// The next word, with the blanks before it; empty when there is none.
std::string_view tg_take_word(std::string_view& rest);
// Whether the text begins with a piece, which is then taken off.
[[nodiscard]] bool tg_take_piece(std::string_view& rest, std::string_view piece);

// What stands behind "name=" at the start of a line. Nothing when no line begins so.
std::optional<std::string_view> tg_find_value(std::string_view text, std::string_view name);

// --- fields ---

template <std::integral number>
struct tg_hex {
    explicit tg_hex(number& value) : target(value) {}
    number& target;
};

// An id whose halves are two words in hex, the upper one first. They are written apart, too.
struct tg_hex_halves {
    explicit tg_hex_halves(std::uint64_t& id) : target(id) {}
    std::uint64_t& target;
};
constexpr std::uint32_t tg_upper_half(std::uint64_t id)
{
    return static_cast<std::uint32_t>(id >> 32);
}
constexpr std::uint32_t tg_lower_half(std::uint64_t id)
{
    return static_cast<std::uint32_t>(id);
}

// A word that has to stand there.
struct tg_word {
    std::string_view expected;
};
[[nodiscard]] inline bool tg_read_field(std::string_view word, tg_word field)
{
    return word == field.expected;
}

// The whole word, or false with the field as it was.
template <std::integral number>
[[nodiscard]] bool tg_read_field(std::string_view word, number& field, int base = 10)
{
    number value{};
    const char* const end = word.data() + word.size();
    const std::from_chars_result result = std::from_chars(word.data(), end, value, base);
    if (word.empty() || result.ec != std::errc() || result.ptr != end)
        return false;
    field = value;
    return true;
}
template <std::integral number>
[[nodiscard]] bool tg_read_field(std::string_view word, tg_hex<number> field)
{
    return tg_read_field(word, field.target, 16);
}
[[nodiscard]] bool tg_read_field(std::string_view word, bool& field);
[[nodiscard]] bool tg_read_field(std::string_view word, std::string_view& field);

// Decimal digits and nothing else, up to 4,294,967,295.
std::optional<std::uint32_t> tg_parse_decimal_ulong(std::string_view text);

// Off the front of a line, as far as it could be read.
template <class field>
[[nodiscard]] bool tg_take_field(std::string_view& rest, field& each)
{
    return tg_read_field(tg_take_word(rest), each);
}
[[nodiscard]] bool tg_take_field(std::string_view& rest, tg_hex_halves& id);

// How many fields could be read, in their order; none behind the first that couldn't.
template <class... fields>
int tg_take_fields(std::string_view& line, fields&&... field)
{
    int count = 0;
    const auto take = [&](auto&& each) {
        std::string_view rest = line;
        if (!tg_take_field(rest, each))
            return false;
        line = rest;
        ++count;
        return true;
    };
    (void)(take(field) && ...);
    return count;
}
