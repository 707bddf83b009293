// Display text in the window: one byte for a character of the display charset, two for an emoji of
// the sheet, and the markers of message texts (`tg_marker`).
#pragma once

#include <algorithm>
#include <array>
#include <span>
#include <string_view>

#include "tg_emoji.hpp"
#include "tg_markers.hpp"
#include "tg_text.hpp"

// Bytes of a text, the last one not included.
struct tg_gui_text_range {
    std::size_t begin = 0;
    std::size_t end = 0;
};

// A caret and a selection move by these.
constexpr std::size_t tg_gui_text_unit_len(std::string_view text, std::size_t place)
{
    return place + 1 < text.size() && tg_is_emoji_code(text[place], text[place + 1]) ? 2 : 1;
}

// All of these end with whole characters where there is no more room.
template <std::size_t room, class cut>
void tg_gui_strip_markers(tg_bounded_text<room, cut>& out, std::string_view text)
{
    tg_bounded_text<room, cut> plain;
    while (!text.empty()) {
        const auto marker = std::ranges::find_if(text, tg_is_marker);
        const auto length = static_cast<std::size_t>(marker - text.begin());
        if (!plain.append(text.substr(0, length)))
            break;
        text.remove_prefix(std::min(length + 1, text.size()));
    }
    out = plain;
}

// With emoticons in place of the emoji, for whoever has no sheet.
std::size_t tg_gui_expand_emoji(std::string_view text, std::span<char> out);
template <std::size_t room>
void tg_gui_emoji_expand_pairs(tg_plain_text<room>& out, std::string_view text)
{
    std::array<char, room> buffer;
    out = {buffer.data(), tg_gui_expand_emoji(text, std::span(buffer).first(room - 1))};
}

// Where a word may be broken. A window doesn't show it.
constexpr char32_t tg_soft_hyphen = 0xAD;

// From the service's UTF-8. Of a text that isn't blank at least a "?" is left.
std::size_t tg_gui_text_of_utf8(std::string_view utf8, std::span<char> out);
template <std::size_t room>
void tg_gui_driver_text_from_utf8(tg_display_text<room>& out, std::string_view utf8)
{
    std::array<char, room> buffer;
    out = {buffer.data(), tg_gui_text_of_utf8(utf8, std::span(buffer).first(room - 1))};
}

// Where in the service's text the character begins that stands at this place of the display text.
std::size_t tg_gui_place_in_utf8(std::string_view utf8, std::size_t place);

// As one line without markers, and without what a spoiler hides. Also of a text in UTF-8.
template <std::size_t room, class cut>
void tg_gui_line_of(tg_bounded_text<room, cut>& out, std::string_view text)
{
    tg_gui_strip_markers(out, tg_without_spoilers(text));
    out.replace_if(tg_is_tab_or_line_end, ' ');
}
// The same from the service's UTF-8: a name, a title, a quote.
template <std::size_t room>
void tg_gui_driver_line_from_utf8(tg_display_text<room>& out, std::string_view utf8)
{
    tg_gui_driver_text_from_utf8(out, utf8);
    tg_gui_line_of(out, out);
}

constexpr char tg_gui_ascii_upper(char letter)
{
    return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 'a' + 'A') : letter;
}
