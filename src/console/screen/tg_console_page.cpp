/*
 * Collects text in open_ until a line feed or end_line moves it to lines_. Each finished line
 * carries its own colour sequence at its start, because role_ is repeated in open_ whenever it
 * isn't the base colour.
 */
#include "tg_console_page.hpp"

#include <utility>

void tg_console_page::put(std::string_view text)
{
    for (std::size_t end; (end = text.find('\n')) != std::string_view::npos; text.remove_prefix(end + 1)) {
        open_ += text.substr(0, end);
        end_line();
    }
    open_ += text;
}

void tg_console_page::colour(tg_console_role role)
{
    role_ = role;
    open_ += tg_console_ui_role_string(role);
}

void tg_console_page::end_line(std::uint64_t preview_id)
{
    lines_.push_back({std::exchange(open_, {}), preview_id});
    // Each line may have to be shown without the one before it.
    if (role_ != tg_console_role::base)
        open_ = tg_console_ui_role_string(role_);
}

// Text behind the last line end gets a line of its own. When only the repeated colour stands
// there, the reset joins the last line instead, so no blank line appears. A page without lines
// gets one, even if it is empty.
void tg_console_page::finish()
{
    const char* const begin = role_ != tg_console_role::base ? tg_console_ui_role_string(role_) : "";
    const bool has_ended = !lines_.empty() && open_ == begin;
    if (!has_ended) {
        colour(tg_console_role::base);
        end_line();
        return;
    }
    open_.clear();
    if (std::exchange(role_, tg_console_role::base) != tg_console_role::base)
        lines_.back().text += tg_console_ui_role_string(tg_console_role::base);
}

void tg_console_page::write_to(std::FILE* stream) const
{
    for (const tg_console_line& line : lines_) {
        std::fwrite(line.text.data(), 1, line.text.size(), stream);
        tg_console_ui_end_line(stream);
    }
    std::fwrite(open_.data(), 1, open_.size(), stream);
    std::fflush(stream);
}
