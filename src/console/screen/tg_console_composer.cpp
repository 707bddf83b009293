/*
 * Joins prompt and typed text, wraps them, and finds the caret's row and column and the few rows
 * to show.
 */
#include "tg_console_composer.hpp"

#include <algorithm>

#include "tg_console_ui.hpp"

std::string tg_console_in_one_line(std::string_view typed)
{
    const bool is_utf8 = tg_console_ui_charset() == tg_console_charset::utf8;
    std::string line;
    for (const char byte : typed) {
        if (byte == '\n')
            line += is_utf8 ? "\u00B6" : "\xB6";
        else
            line += byte;
    }
    return line;
}

tg_console_composer::tg_console_composer(std::string_view prompt, std::string_view typed, std::size_t typed_caret,
                                         std::size_t width)
    : text(prompt)
{
    // Converted in two halves, because the sign for a line break can be longer than the break,
    // which would shift the caret.
    text += tg_console_in_one_line(typed.substr(0, typed_caret));
    caret = text.size();
    text += tg_console_in_one_line(typed.substr(typed_caret));
    rows = tg_console_wrap(text, width);

    // In front of the caret's row stand those that end before it. The blanks at which a row was cut
    // belong to the next one.
    const auto holds_caret = [&](const tg_console_row& row) { return caret < row.end; };
    // A caret behind the last character is in no row and gets the last one.
    const auto row = std::min(std::find_if(rows.begin(), rows.end(), holds_caret), rows.end() - 1);
    caret_row = static_cast<std::size_t>(row - rows.begin());
    const std::size_t before = caret > row->begin ? tg_console_columns(text.substr(row->begin, caret - row->begin)) : 0;
    caret_column = std::min(row->indent + before, width);

    count = std::min(rows.size(), most_rows);
    // With the caret in row 4 of 6, rows 2 to 4 are shown.
    first = caret_row < count ? 0 : caret_row - count + 1;
}
