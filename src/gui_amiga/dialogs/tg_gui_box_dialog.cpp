/*
 * Fills the common dialog window with a prompt, a label, one line of text and two or three
 * buttons. The base runs the loop and calls back here to draw and for keys and clicks, which end
 * it by setting the answer. Typing changes the caller's dialog text directly, so it stays changed
 * after a cancel too. The edit dialog therefore works on a displayed copy, and writes UTF-8 back
 * only after a confirmed change.
 */
#include "tg_gui_box_dialog.hpp"

#include <algorithm>

#include "tg_gui_dialog_window.hpp"
#include "tg_original_text.hpp"

namespace {

class box final : tg_gui_dialog_window {
public:
    box(tg_gui_chat_window& parent, tg_gui_box_dialog& dialog)
        : tg_gui_dialog_window(parent),
          dialog_(dialog),
          widest_text_(parent.backend.text_width(dialog.prompt)),
          count_(dialog.buttons[2] != nullptr ? 3 : 2)
    {
    }

    std::int32_t run()
    {
        // The prompt may widen the box, but the screen limits it: on a screen 640 wide, a prompt
        // of 600 with margins of 10 asks for 620 and gets 580.
        const std::int32_t width = std::max(sized(300), widest_text_ + 2 * margin_);
        const std::int32_t height = buttons_top() + button_height() + margin_;
        // A window that didn't open counts as cancelled.
        return ask(dialog_.title, std::min(width, parent_.WScreen->Width - 60), height).value_or(0);
    }

private:
    void draw() override
    {
        const std::int32_t label_y = field_top() - line_ - sized(2) + baseline();
        backend_.draw_text(tg_pen_text, margin_, label_y - line_ - sized(4), dialog_.prompt);
        backend_.draw_text(tg_pen_dim, margin_, label_y, dialog_.label);
        draw_typed_line();
        draw_buttons(buttons_top(), std::span(dialog_.buttons).first(count_), buttons_);
    }

    void draw_typed_line() override { draw_field(margin_, field_top(), width_ - 2 * margin_, dialog_.text, true); }

    std::int32_t field_top() const { return 2 * (line_ + margin_); }
    std::int32_t buttons_top() const { return 3 * line_ + 4 * margin_; }

    void press_key(const tg_gui_event& event) override
    {
        // Return confirms whatever the text is, even an empty one; callers check that themselves.
        if (event.code == vanilla_return)
            answer_ = 1;
        else if (edit(dialog_.text, dialog_.longest, event.code))
            paint_typed_line();
    }

    void press_button(const tg_gui_event& event) override
    {
        // The places are those that the last drawing noted. Three buttons give 1, 2 and 0 from the
        // left, two give 1 and 0.
        for (std::size_t i = 0; i < count_; ++i)
            if (buttons_[i].contains(event.x, event.y))
                answer_ = i + 1 == count_ ? 0 : static_cast<std::int32_t>(i + 1);
    }

    tg_gui_box_dialog& dialog_;
    const std::int32_t widest_text_;
    const std::size_t count_;
    std::array<tg_gui_rect, 3> buttons_{};
};

}  // namespace

std::int32_t tg_gui_window_box_dialog(tg_gui_chat_window& window, tg_gui_box_dialog& dialog)
{
    return std::make_unique<box>(window, dialog)->run();
}

tg_gui_edited tg_gui_window_edit_dialog(tg_gui_chat_window& window, const tg_wording& title, const tg_wording& prompt,
                                        const tg_wording& label, const tg_wording& confirm, std::size_t longest,
                                        std::string& text)
{
    const tg_original_text original(text);
    tg_gui_box_dialog dialog{.title = tg_str(title),
                             .prompt = tg_str(prompt),
                             .label = tg_str(label),
                             .buttons = {tg_str(confirm), tg_str(943, "Cancel")},
                             .longest = longest,
                             .text = original.shown()};
    if (tg_gui_window_box_dialog(window, dialog) != 1)
        return tg_gui_edited::cancelled;
    // Without this, text that was only looked at would be converted back and reported as changed.
    if (dialog.text == original.shown())
        return tg_gui_edited::unchanged;
    text = original.utf8_of(dialog.text);
    return tg_gui_edited::changed;
}
