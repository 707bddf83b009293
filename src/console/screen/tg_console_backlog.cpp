/*
 * Stores each line together with its rows at the current width, and keeps rows_ equal to the sum
 * of them through every change. A new width wraps everything again; beyond most_lines the oldest
 * lines go.
 */
#include "tg_console_backlog.hpp"

void tg_console_backlog::set_width(std::size_t width)
{
    width_ = width;
    rows_ = 0;
    for (entry& each : lines_) {
        each = make(each.line);
        rows_ += each.rows.size();
    }
}

std::size_t tg_console_backlog::add(const tg_console_line& line)
{
    lines_.push_back(make(line));
    const std::size_t added = lines_.back().rows.size();
    rows_ += added;
    forget_oldest();
    return added;
}

void tg_console_backlog::extend(const tg_console_line& line)
{
    // There has to be a last line. It is copied, taken out and added anew, as longer text may wrap
    // differently.
    tg_console_line whole = lines_.back().line;
    whole.text += line.text;
    whole.preview_id = line.preview_id;
    rows_ -= lines_.back().rows.size();
    lines_.pop_back();
    add(whole);
}

bool tg_console_backlog::complete(std::uint64_t preview_id, const std::vector<tg_console_line>& preview,
                                  std::size_t& rows_below)
{
    bool found = false;
    std::size_t rows_behind = rows_;
    for (std::size_t place = 0; place < lines_.size(); ++place) {
        rows_behind -= lines_[place].rows.size();
        if (lines_[place].line.preview_id != preview_id)
            continue;
        lines_[place].line.preview_id = 0;
        found = true;
        // With 5 rows below the view, a line with 3 behind it gets its preview out of sight, so
        // rows_below grows; with 8 behind it, it doesn't.
        const bool comes_below = rows_behind <= rows_below;
        for (const tg_console_line& line : preview) {
            ++place;
            const auto inserted = lines_.insert(lines_.begin() + static_cast<std::ptrdiff_t>(place), make(line));
            rows_ += inserted->rows.size();
            rows_below += comes_below ? inserted->rows.size() : 0;
        }
    }
    forget_oldest();
    return found;
}

void tg_console_backlog::forget_oldest()
{
    for (; lines_.size() > most_lines; lines_.pop_front())
        rows_ -= lines_.front().rows.size();
}

tg_console_backlog::row tg_console_backlog::at(std::size_t from_end) const
{
    // If the last lines have 3 and 2 rows, from_end 3 is the middle row of the first. The
    // references hold only until the backlog changes.
    auto line = lines_.rbegin();
    for (; from_end >= line->rows.size(); ++line)
        from_end -= line->rows.size();
    return {line->line.text, line->rows[line->rows.size() - 1 - from_end]};
}
