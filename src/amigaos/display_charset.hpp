// The charset of the program's text in windows. The system's fonts have it, and the keyboard
// gives it; this host speaks UTF-8.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "terminal.hpp"

namespace host {

// The code point that a text in UTF-8 begins with.
char32_t first_character(std::string_view text);

// Latin-1 until somebody calls this. The charset must last.
void use_display_charset(const terminal_charset& charset);

// The code point of a byte.
char32_t display_character(std::uint8_t byte);
std::string to_utf8(std::string_view text);
// A character that the charset lacks becomes what the program shows in its place, "?" at worst.
std::string from_utf8(std::string_view text);

}  // namespace host
