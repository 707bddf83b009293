// What was shown in the message region, for scrolling back: lines, and the rows that they fill.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "tg_console_page.hpp"
#include "tg_console_text.hpp"

class tg_console_backlog {
public:
    // The help alone has more than sixty.
    static constexpr std::size_t most_lines = 256;

    struct row {
        const std::string& line;
        const tg_console_row& part;
    };

    void set_width(std::size_t width);
    // Gives the rows that it fills.
    std::size_t add(const tg_console_line& line);
    // Goes on with the last line.
    void extend(const tg_console_line& line);
    // Puts lines below each one that waits for this preview. False when none does. `rows_below` are those below what
    // the user sees, and grow by what comes among them.
    bool complete(std::uint64_t preview_id, const std::vector<tg_console_line>& preview, std::size_t& rows_below);

    std::size_t rows() const { return rows_; }
    // Counted from the end, and there has to be one.
    row at(std::size_t from_end) const;

private:
    struct entry {
        tg_console_line line;
        std::vector<tg_console_row> rows;
    };

    entry make(const tg_console_line& line) const { return {line, tg_console_wrap(line.text, width_)}; }
    void forget_oldest();

    std::deque<entry> lines_;
    std::size_t width_ = 1;
    std::size_t rows_ = 0;
};
