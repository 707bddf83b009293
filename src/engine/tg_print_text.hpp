// Names, titles and messages on the console. Their senders are strangers: nothing in them may
// drive the terminal.
#pragma once

#include <cstdio>
#include <optional>
#include <string>
#include <string_view>

// In the console's charset. What an 8-bit one has no letters for is told in words. Behind a line
// break that is kept, the text is indented.
enum class tg_line_breaks { blank, kept };
std::string tg_console_received(std::string_view text, tg_line_breaks line_breaks);

// A name or a title, on one line.
void tg_mtproto_print_cache_text(std::FILE* out, std::string_view text);

// What a console shows for a character of a text that was received: a sign for a marker, or
// nothing, and a blank for any other control character, line ends too. Whoever prints such a text
// asks here first.
std::optional<char32_t> tg_console_character(char32_t received);
