// Where the prompt and the typed text stand in the rows below the message region.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "tg_console_text.hpp"

struct tg_console_composer {
    static constexpr std::size_t most_rows = 3;

    tg_console_composer() = default;
    tg_console_composer(std::string_view prompt, std::string_view typed, std::size_t caret, std::size_t width);

    std::string text;
    std::vector<tg_console_row> rows = {{}};
    // Those that are on the screen.
    std::size_t first = 0;
    std::size_t count = 1;

    std::size_t caret = 0;  // in the text
    std::size_t caret_row = 0;
    std::size_t caret_column = 0;
};

// Typed text in one line, with a sign for each line break.
std::string tg_console_in_one_line(std::string_view typed);
