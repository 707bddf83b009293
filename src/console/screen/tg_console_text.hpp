// How text fills the rows of a console. It may hold control sequences, which take no columns; of
// other control characters nothing shows. A character takes one column, or two, or none when it
// stands on the one before it.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// What stands together at the start of a text: a character, or a whole control sequence.
struct tg_console_unit {
    std::string_view bytes;
    std::size_t columns = 0;
    bool is_sequence = false;
    bool is_shown = false;
};
// Takes it off a text that isn't empty.
tg_console_unit tg_take_console_unit(std::string_view& text);

std::size_t tg_console_columns(std::string_view text);
// Only what shows of it.
std::string tg_console_without_controls(std::string_view text);
// As much of the text as fits.
std::string_view tg_console_cut(std::string_view text, std::size_t columns);
// Where the character before or behind a place begins, together with all that stands on it.
std::size_t tg_console_step_back(std::string_view text, std::size_t place);
std::size_t tg_console_step_on(std::string_view text, std::size_t place);

// A line is cut between two words where that is possible. What continues it is indented.
struct tg_console_row {
    std::size_t begin = 0;
    std::size_t end = 0;
    std::size_t indent = 0;
};
std::vector<tg_console_row> tg_console_wrap(std::string_view line, std::size_t width);
