// Between the UTF-8 that Telegram speaks and the display text that the program shows: one
// byte of the display charset for a character, with plain letters, ASCII signs and
// emoticons in the place of those that the charset lacks.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "tg_text.hpp"

// One character as display text, "Shch" and "(unicorn)" included.
using tg_display_character = tg_plain_text<10>;

// Empty for a character that shows as nothing.
tg_display_character tg_mtproto_display_codepoint_to_latin1(char32_t code_point);

// Joiners, variation selectors, skin tones and combining marks, which never show.
bool tg_mtproto_display_codepoint_is_invisible(char32_t code_point);
// Whether it turns the direction of what follows, up to the end of the row: also of the next chat's name.
constexpr bool tg_turns_direction(char32_t code_point)
{
    return (code_point >= 0x202A && code_point <= 0x202E) || (code_point >= 0x2066 && code_point <= 0x2069);
}
// Whether a character that doesn't show was a symbol and no letter of a foreign script.
bool tg_mtproto_display_is_symbol_block(char32_t code_point);

// For sending. False, with an empty output, when the text doesn't fit with its NUL.
[[nodiscard]] bool tg_mtproto_latin1_to_utf8(std::string_view text, std::span<char> output);
std::string tg_mtproto_latin1_to_utf8(std::string_view text);

// What was typed in a Shell or stands on a disk, as Telegram takes it: UTF-8 as it is, and display
// text converted in the room. Empty when it doesn't fit.
std::string_view tg_mtproto_text_to_send(std::string_view text, std::span<char> room);

// Takes the first character off a text that isn't empty. A byte that begins no UTF-8
// character counts as one by itself.
char32_t tg_mtproto_utf8_read_codepoint(std::string_view& text);
// The letter that was read, with the accents that follow it in the text: some systems write "ü" as "u" and two dots.
// Accents that no display charset has on this letter stay there.
char32_t tg_display_take_accents(char32_t letter, std::string_view& rest);
// Whether a text can be sent as it is.
bool tg_mtproto_is_utf8(std::string_view text);

// A name, or what is looked for in names, in small letters: Latin, Greek and Cyrillic ones.
std::string tg_small_letters(std::string_view utf8);
// Whether a name holds what was typed, both in UTF-8. An empty word is nowhere.
bool tg_name_contains(std::string_view name, std::string_view word);
// The line without the blanks, tabs and line ends behind it.
std::string_view tg_mtproto_trim_line(std::string_view line);
