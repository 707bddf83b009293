// Bytes in a text that switch a style on, and off again. Message texts have them from the
// moment in which they are read until they are drawn.
#pragma once

#include <string>
#include <string_view>

enum tg_marker : char {
    tg_marker_underline = 0x17,
    tg_marker_link = 0x18,
    tg_marker_note = 0x19,  // what a link leads to, or a code block's language
    tg_marker_spoiler = 0x1A,
    tg_marker_bold = 0x1C,
    tg_marker_italic = 0x1D,
    tg_marker_code = 0x1E,
    tg_marker_strike = 0x1F,
};

// 0x1B, which begins a terminal's commands, is none.
constexpr bool tg_is_marker(char letter)
{
    return letter >= tg_marker_underline && letter <= tg_marker_strike && letter != 0x1B;
}

// A marker where plain text has to do: the sign that people type for the style, or NUL for nothing.
constexpr char tg_marker_sign(char marker)
{
    switch (marker) {
        case tg_marker_spoiler:
            return '|';
        case tg_marker_bold:
            return '*';
        case tg_marker_italic:
            return '_';
        case tg_marker_code:
            return '`';
        case tg_marker_strike:
            return '~';
        default:
            return '\0';
    }
}

// What stands behind a link's words and before its target: "[1]" to "[9]", where the text begins with one.
constexpr std::string_view tg_link_number_at(std::string_view text)
{
    const bool is_one = text.size() >= 3 && text[0] == '[' && text[1] >= '1' && text[1] <= '9' && text[2] == ']';
    return is_one ? text.substr(0, 3) : std::string_view();
}

// What is told of a text where nobody can look behind a spoiler: in a list, a quote, a notice. Other markers stay.
inline std::string tg_without_spoilers(std::string_view text)
{
    std::string told;
    bool is_hidden = false;
    for (const char letter : text) {
        if (letter == tg_marker_spoiler)
            told += (is_hidden = !is_hidden) ? "..." : "";
        else if (!is_hidden || tg_is_marker(letter))
            told += letter;
    }
    return told;
}
