// Typed commands that end in a number. Blanks around it don't matter.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// The digits of a line that has nothing else, or nothing.
std::optional<std::string_view> tg_console_parse_index_command(std::string_view line);

// "12 hello": a number and a text.
struct tg_console_reply {
    std::string_view index;
    std::string_view text;
};
std::optional<tg_console_reply> tg_console_parse_reply_command(std::string_view line);

// "/watch 30" or "watch 30" in seconds, at most 3600; 0 for "off".
std::optional<std::uint32_t> tg_console_parse_watch_command(std::string_view line);
