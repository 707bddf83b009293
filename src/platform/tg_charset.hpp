// The 8-bit display charset: all text on the screen is in one of ten. Bytes below 0xA0 mean
// the same in all of them.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

enum class tg_charset {
    iso_8859_1,
    iso_8859_2,
    iso_8859_15,
    iso_8859_9,
    iso_8859_7,
    iso_8859_5,
    amiga_1251,
    windows_1251,
    koi8_r,
    amiga_pl
};

tg_charset tg_charset_current();
void tg_charset_select(tg_charset charset);

const char* tg_charset_name(tg_charset charset);
std::optional<tg_charset> tg_charset_from_name(std::string_view name);
// By IANA number.
std::optional<tg_charset> tg_charset_from_mib(std::int32_t mib);

// 0 for a byte without a character.
char32_t tg_charset_to_unicode(std::uint8_t byte);
char32_t tg_charset_to_unicode_in(tg_charset charset, std::uint8_t byte);
std::optional<std::uint8_t> tg_charset_from_unicode(char32_t code_point);

// An accented Latin-1 letter without its accent; NUL for everything else.
char tg_charset_plain_latin1(char32_t code_point);

char32_t tg_charset_lower(char32_t code_point);
constexpr char tg_ascii_lower(char letter)
{
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
}
// Without regard to the case of ASCII letters.
constexpr bool tg_ascii_same(std::string_view one, std::string_view other)
{
    return std::ranges::equal(one, other, {}, tg_ascii_lower, tg_ascii_lower);
}
constexpr bool tg_ascii_ends_with(std::string_view text, std::string_view ending)
{
    return text.size() >= ending.size() && tg_ascii_same(text.substr(text.size() - ending.size()), ending);
}

// Writes the character and a NUL. Gives the length without the NUL: 0 for a code point that
// UTF-8 can't hold.
std::size_t tg_charset_utf8_put(char32_t code_point, std::span<char, 5> output);
// A byte of display text in UTF-8; "?" for one without a character.
std::size_t tg_charset_byte_to_utf8(std::uint8_t byte, std::span<char, 5> output);
