/*
 * Runs a small modal window with a prompt, one line of editable text and two or three buttons, and
 * returns the number of the answer. The box measures itself from the parent's font and screen,
 * opens, paints, and then handles messages in a loop of its own until a key, a button or the close
 * gadget sets the answer. Painting also records where the buttons are, which the mouse handling
 * relies on. Typing changes the caller's text directly, so it stays changed even when the user
 * cancels.
 */
#include "tg_gui_box_dialog.hpp"

#include <algorithm>

#include "tg_guard.hpp"
#include "tg_gui_text.hpp"

namespace {

constexpr std::int32_t margin = 8;
constexpr std::int32_t usual_width = 300;

class box {
public:
    box(tg_gui_chat_window& parent, tg_gui_box_dialog& dialog)
        : parent_(*parent.window), dialog_(dialog), line_(parent.backend.line_height()), backend_(parent.state)
    {
        const std::int32_t prompt = parent.backend.text_width(dialog.prompt) + 2 * margin;
        // A prompt of 250 pixels needs 266 with its margins, so the box keeps the usual 300; one
        // of 700 on a screen 640 wide is held to 580.
        width_ = std::min(std::max(usual_width, prompt), parent_.WScreen->Width - 60);
        // Has to match the offsets in paint(): with a line of 8 the box is 80 high, and the
        // buttons reach from 56 to 72, which leaves a margin of 8 below them.
        height_ = 4 * line_ + 48;
        count_ = dialog.buttons[2] != nullptr ? 3 : 2;
    }

    std::int32_t run()
    {
        window_ = open();
        // A window that can't be opened counts as cancelled.
        if (window_ == nullptr)
            return 0;
        const tg_at_scope_end close([this] { CloseWindow(window_); });
        SetFont(window_->RPort, parent_.RPort->Font);
        backend_.open(window_);
        // Declared after the closing of the window and therefore run before it: the pens are let
        // go while the window still exists.
        const tg_at_scope_end put_down_pens([this] { backend_.close(); });
        paint();
        ActivateWindow(window_);
        while (!answer_) {
            // One signal may stand for several messages, so the port is emptied before the next
            // wait.
            Wait(window_->UserPort->signal());
            while (auto* const message = GetMsg<IntuiMessage>(window_->UserPort)) {
                // The event is a copy, because the message belongs to Intuition again once it is
                // replied to.
                const tg_gui_event event(*message);
                ReplyMsg(message);
                // What came behind the answer isn't meant for anybody.
                if (!answer_)
                    handle(event);
            }
        }
        return *answer_;
    }

private:
    // In the middle of the chat window, as far as the screen has room there.
    Window* open() const
    {
        // Centred, then pushed back onto the screen. With start 500, outer 140, inner 300 and a
        // screen of 640 the middle would be 420, which the right edge lowers to 340. A box wider
        // than the screen starts at 0.
        const auto centred = [](std::int32_t start, std::int32_t outer, std::int32_t inner, std::int32_t screen) {
            return std::max(std::min(start + (outer - inner) / 2, screen - inner), 0);
        };
        const std::int32_t outer_width = width_ + parent_.BorderLeft + parent_.BorderRight;
        const std::int32_t outer_height = height_ + parent_.BorderTop + parent_.BorderBottom;
        return OpenWindowTagList(
            {.WA_Left = centred(parent_.LeftEdge, parent_.Width, outer_width, parent_.WScreen->Width),
             .WA_Top = centred(parent_.TopEdge, parent_.Height, outer_height, parent_.WScreen->Height),
             .WA_InnerWidth = width_,
             .WA_InnerHeight = height_,
             .WA_Title = dialog_.title,
             .WA_IDCMP =
                 IDCMP_CLOSEWINDOW | IDCMP_REFRESHWINDOW | IDCMP_MOUSEBUTTONS | IDCMP_VANILLAKEY | IDCMP_INTUITICKS,
             .WA_CustomScreen = parent_.WScreen,
             .WA_DragBar = true,
             .WA_DepthGadget = true,
             .WA_CloseGadget = true,
             .WA_AutoAdjust = true});
    }

    // --- how it looks ---

    std::int32_t baseline() { return backend_.font_ascent(line_ - 2); }

    void paint()
    {
        const tg_gui_locked_layer locked(*window_);
        backend_.fill_rect(tg_pen_page, {0, 0, width_, height_});
        backend_.draw_text(tg_pen_text, margin, line_ + 8, dialog_.prompt);
        backend_.draw_text(tg_pen_dim, margin, field_top() - 4, dialog_.label);
        draw_field();
        std::int32_t right = width_ - margin;
        // Laid out from the right edge, the last button first, so that the first one ends up
        // leftmost and in the accent colour.
        for (std::size_t i = count_; i-- > 0;) {
            const std::string_view label = dialog_.buttons[i];
            const std::int32_t width = backend_.text_width(label) + 16;
            buttons_[i] = {right - width, 3 * line_ + 32, width, line_ + 8};
            backend_.fill_rect(i == 0 ? tg_pen_accent : tg_pen_panel, buttons_[i]);
            backend_.draw_text(i == 0 ? tg_pen_on_accent : tg_pen_text, buttons_[i].x + 8,
                               buttons_[i].y + 4 + baseline(), label);
            right -= width + 6;
        }
    }

    void paint_field()
    {
        const tg_gui_locked_layer locked(*window_);
        draw_field();
    }

    // Of a long text its end, where the caret is.
    void draw_field()
    {
        std::string_view shown = dialog_.text;
        // Cuts whole units from the front, so an emoji code is never split. In a box 300 wide at
        // most 270 pixels of text stay: the caret then covers 283 to 285, inside a field that ends
        // at 292.
        while (!shown.empty() && backend_.text_width(shown) >= width_ - 29)
            shown.remove_prefix(tg_gui_text_unit_len(shown, 0));
        backend_.fill_rect(tg_pen_panel, {margin, field_top(), width_ - 2 * margin, line_ + 6});
        backend_.draw_text(tg_pen_text, 12, field_top() + 3 + baseline(), shown);
        if (has_caret_)
            backend_.fill_rect(tg_pen_text, {13 + backend_.text_width(shown), field_top() + 3, 2, line_});
    }

    std::int32_t field_top() const { return 2 * line_ + 16; }

    // --- what the user does ---

    void handle(const tg_gui_event& event)
    {
        // Intuition sends about ten ticks a second, so the caret changes twice a second.
        constexpr int ticks_per_blink = 5;
        if (event.kind == IDCMP_CLOSEWINDOW) {
            answer_ = 0;
        } else if (event.kind == IDCMP_REFRESHWINDOW) {
            // Drawing between these two calls is limited to the damaged parts, and the second
            // marks them as repaired.
            BeginRefresh(window_);
            paint();
            EndRefresh(window_, true);
        } else if (event.kind == IDCMP_INTUITICKS && ++ticks_ == ticks_per_blink) {
            ticks_ = 0;
            has_caret_ = !has_caret_;
            paint_field();
        } else if (event.kind == IDCMP_VANILLAKEY) {
            press_key(event.code);
        } else if (event.kind == IDCMP_MOUSEBUTTONS && event.code == SELECTDOWN) {
            press_button(event);
        }
    }

    void press_key(std::uint16_t code)
    {
        std::string& text = dialog_.text;
        if (code == vanilla_return) {
            answer_ = 1;
        } else if (code == vanilla_escape) {
            answer_ = 0;
        } else if (code == vanilla_backspace && !text.empty()) {
            const std::size_t size = text.size();
            // An emoji code is two bytes and goes as one character; a single remaining byte is
            // never looked at as a pair.
            text.resize(size - (size > 1 && tg_is_emoji_code(text[size - 2], text[size - 1]) ? 2 : 1));
            show_typing();
        } else if (code >= ' ' && code != vanilla_delete && text.size() < dialog_.longest) {
            text += static_cast<char>(code);
            show_typing();
        }
    }

    void show_typing()
    {
        // The caret is shown at once after a key, whatever the blinking had come to.
        has_caret_ = true;
        paint_field();
    }

    void press_button(const tg_gui_event& event)
    {
        // The last button cancels: of three they answer 1, 2 and 0, of two 1 and 0. Return gives
        // the same answer as the first button, Escape the same as the last.
        for (std::size_t i = 0; i < count_; ++i)
            if (buttons_[i].contains(event.x, event.y))
                answer_ = i + 1 == count_ ? 0 : static_cast<std::int32_t>(i + 1);
    }

    const Window& parent_;
    tg_gui_box_dialog& dialog_;
    const std::int32_t line_;
    std::int32_t width_ = 0;
    std::int32_t height_ = 0;
    std::size_t count_ = 0;

    Window* window_ = nullptr;
    tg_gui_amiga_backend backend_;
    // Set by paint(), which has to run before a press can be matched.
    std::array<tg_gui_rect, 3> buttons_{};
    bool has_caret_ = true;
    int ticks_ = 0;
    // Empty as long as the box is open; run() ends when it has a value.
    std::optional<std::int32_t> answer_;
};

}  // namespace

std::int32_t tg_gui_window_box_dialog(tg_gui_chat_window& window, tg_gui_box_dialog& dialog)
{
    // On the heap, so that the box takes no room on the caller's stack, which has a fixed size on
    // this platform.
    return std::make_unique<box>(window, dialog)->run();
}
