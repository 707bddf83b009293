/*
 * Shows a text in two columns above one OK button. The constructor splits and measures all lines,
 * because the size must be known before the window opens; drawing then only places the pieces.
 * These are views into the caller's text, which has to outlive the dialog.
 */
#include "tg_gui_help_dialog.hpp"

#include <algorithm>
#include <array>
#include <vector>

#include "tg_gui_dialog_window.hpp"
#include "tg_locale.hpp"
#include "tg_scan.hpp"

namespace {

struct help_line {
    std::string_view key;
    std::string_view purpose;  // empty in a line of one column
};

// Splits at the first two blanks behind the indentation: "  F1   Help" becomes "  F1" and "Help".
// The key keeps its leading blanks, and they move it in when drawn.
help_line parts_of(std::string_view line)
{
    // In a line of blanks the search gives npos; cut to the length, it lets no gap be found.
    const std::size_t begin = std::min(line.find_first_not_of(' '), line.size());
    const std::size_t gap = line.find("  ", begin);
    if (gap == line.npos)
        return {line, {}};
    // Blanks at the very end give an empty purpose; without the limit, substr would throw.
    return {line.substr(0, gap), line.substr(std::min(line.find_first_not_of(' ', gap), line.size()))};
}

class help_dialog final : public tg_gui_dialog_window {
public:
    help_dialog(tg_gui_chat_window& parent, std::string_view text) : tg_gui_dialog_window(parent)
    {
        for (std::string_view line; tg_take_line(text, line);)
            lines_.push_back(parts_of(line));
        std::int32_t widest = 0;
        // Lines of one column don't push the second one to the right.
        for (const help_line& line : lines_)
            if (!line.purpose.empty())
                column_ = std::max(column_, parent.backend.text_width(line.key));
        column_ += 2 * line_;
        for (const help_line& line : lines_)
            widest = std::max(widest, line.purpose.empty() ? parent.backend.text_width(line.key)
                                                           : column_ + parent.backend.text_width(line.purpose));
        width_wish_ = widest + 4 * margin_;
    }

    void show(const char* title)
    {
        // Of the four margins two are above the text, one is between it and the button, and one
        // below.
        const auto rows = static_cast<std::int32_t>(lines_.size());
        (void)ask(title, width_wish_, rows * line_ + button_height() + 4 * margin_);
    }

private:
    void draw() override
    {
        std::int32_t y = 2 * margin_;
        for (const help_line& line : lines_) {
            backend_.draw_text(tg_pen_text, 2 * margin_, y + baseline(), line.key);
            backend_.draw_text(tg_pen_text, 2 * margin_ + column_, y + baseline(), line.purpose);
            y += line_;
        }
        const std::array label{tg_str(600, "OK")};
        draw_buttons(height_ - margin_ - button_height(), label, {&button_, 1});
    }
    void draw_typed_line() override {}
    void press_key(const tg_gui_event&) override { answer_ = 0; }
    void press_button(const tg_gui_event& event) override
    {
        if (button_.contains(event.x, event.y))
            answer_ = 0;
    }

    std::vector<help_line> lines_;
    std::int32_t column_ = 0;  // where the second one begins
    std::int32_t width_wish_ = 0;
    tg_gui_rect button_;
};

}  // namespace

void tg_gui_window_help_dialog(tg_gui_chat_window& window, const char* title, std::string_view text)
{
    help_dialog(window, text).show(title);
}
