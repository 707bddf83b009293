/*
 * Runs a small window over the chat window until it has an answer. Asking opens the window, then
 * the loop waits for its messages and hands each to the handler, which calls the derived dialog's
 * drawing, key and button methods. The loop ends once one of them has set the answer; closing and
 * Escape set 0. Drawing needs the backend opened on this window, and the paint methods lock its
 * layer before they call the derived drawing.
 */
#include "tg_gui_dialog_window.hpp"

#include <algorithm>

#include "tg_guard.hpp"
#include "tg_gui_open_question.hpp"
#include "tg_gui_text.hpp"

std::optional<std::int32_t> tg_gui_dialog_window::ask(const char* title, std::int32_t width, std::int32_t height)
{
    width_ = width;
    height_ = height;
    const tg_gui_open_question is_open;
    window_ = open(title);
    if (window_ == nullptr)
        return std::nullopt;
    // Scope ends run in reverse order: the backend is closed while the window it draws in still
    // exists.
    const tg_at_scope_end close([this] { CloseWindow(window_); });
    // The chat window's font, since a dialog may have measured its texts there before this window
    // existed, as the box does with its prompt.
    SetFont(window_->RPort, parent_.RPort->Font);
    backend_.open(window_);
    const tg_at_scope_end put_down_pens([this] { backend_.close(); });
    paint();
    ActivateWindow(window_);
    while (!answer_) {
        if ((Wait(window_->UserPort->signal() | SIGBREAKF_CTRL_C) & SIGBREAKF_CTRL_C) != 0) {
            // It ends the chat window, too, once that has its turn again.
            SetSignal(SIGBREAKF_CTRL_C, SIGBREAKF_CTRL_C);
            return 0;
        }
        // One signal may stand for several messages, so the port is emptied before the next wait.
        // Each is copied into an event before the reply, after which it belongs to Intuition
        // again. Those behind the answer are still replied to.
        while (auto* const message = GetMsg<IntuiMessage>(window_->UserPort)) {
            const tg_gui_event event(*message);
            ReplyMsg(message);
            // What came behind the answer isn't meant for anybody.
            if (!answer_)
                handle(event);
        }
    }
    return answer_;
}

// In the middle of the chat window, as far as the screen has room there.
Window* tg_gui_dialog_window::open(const char* title) const
{
    // A chat window at 700 and 300 wide, with a dialog of 400 on a screen of 1000, gives 650,
    // which is pulled back to 600. A dialog wider than the screen starts at 0.
    const auto centred = [](std::int32_t start, std::int32_t outer, std::int32_t inner, std::int32_t screen) {
        return std::max<std::int32_t>(std::min(start + (outer - inner) / 2, screen - inner), 0);
    };
    const std::int32_t outer_width = width_ + parent_.BorderLeft + parent_.BorderRight;
    const std::int32_t outer_height = height_ + parent_.BorderTop + parent_.BorderBottom;
    return OpenWindowTagList({.WA_Left = centred(parent_.LeftEdge, parent_.Width, outer_width, parent_.WScreen->Width),
                              .WA_Top = centred(parent_.TopEdge, parent_.Height, outer_height, parent_.WScreen->Height),
                              .WA_InnerWidth = width_,
                              .WA_InnerHeight = height_,
                              .WA_Title = title,
                              .WA_IDCMP = IDCMP_CLOSEWINDOW | IDCMP_REFRESHWINDOW | IDCMP_MOUSEBUTTONS |
                                          IDCMP_VANILLAKEY | IDCMP_RAWKEY | IDCMP_INTUITICKS,
                              .WA_CustomScreen = parent_.WScreen,
                              .WA_DragBar = true,
                              .WA_DepthGadget = true,
                              .WA_CloseGadget = true,
                              .WA_AutoAdjust = true});
}

// --- what the user does ---

void tg_gui_dialog_window::handle(const tg_gui_event& event)
{
    // Escape is tested before the keys, or it would reach the derived dialog as an ordinary one.
    if (event.kind == IDCMP_CLOSEWINDOW || event.is_escape()) {
        answer_ = 0;
    } else if (event.kind == IDCMP_REFRESHWINDOW) {
        BeginRefresh(window_);
        paint();
        EndRefresh(window_, true);
    } else if (event.kind == IDCMP_INTUITICKS) {
        blink();
    } else if (event.kind == IDCMP_VANILLAKEY) {
        press_key(event);
    } else if (event.kind == IDCMP_RAWKEY) {
        press_raw_key(event);
    } else if (event.is_press()) {
        press_button(event);
    }
}

// Intuition sends these ticks about ten times a second, and only to the active window, so the
// caret changes about every half second and rests while the user is elsewhere.
void tg_gui_dialog_window::blink()
{
    constexpr int ticks_per_blink = 5;
    if (++ticks_ < ticks_per_blink)
        return;
    ticks_ = 0;
    has_caret_ = !has_caret_;
    const tg_gui_locked_layer locked(*window_);
    draw_typed_line();
}

bool tg_gui_dialog_window::edit(std::string& text, std::size_t longest, std::uint16_t code)
{
    // An emoji takes two bytes of display text and must go as a whole: five bytes that end in one
    // shrink to three, otherwise to four.
    if (code == vanilla_backspace && !text.empty()) {
        const std::size_t size = text.size();
        text.resize(size - (size > 1 && tg_is_emoji_code(text[size - 2], text[size - 1]) ? 2 : 1));
        return true;
    }
    // Backspace in an empty text ends here as well. The limit counts bytes, so an emoji uses up
    // two; false tells the caller that nothing has to be painted.
    if (code < ' ' || code == vanilla_delete || text.size() >= longest)
        return false;
    text += static_cast<char>(code);
    return true;
}

// --- how it looks ---

void tg_gui_dialog_window::paint()
{
    const tg_gui_locked_layer locked(*window_);
    backend_.fill_rect(tg_pen_page, {0, 0, width_, height_});
    draw();
}

void tg_gui_dialog_window::paint_anew()
{
    has_caret_ = true;
    paint();
}

void tg_gui_dialog_window::paint_typed_line()
{
    has_caret_ = true;
    const tg_gui_locked_layer locked(*window_);
    draw_typed_line();
}

void tg_gui_dialog_window::draw_field(std::int32_t x, std::int32_t y, std::int32_t width, std::string_view text,
                                      bool is_typed)
{
    const std::int32_t text_x = x + sized(4);
    const std::int32_t text_y = y + sized(3);
    // The end stays visible, where the user types. Whole units go from the front, so no emoji is
    // cut in half, and only the view shrinks, not the text. At a scale of 1, a field of 200 shows
    // at most 186 pixels of text, and the caret behind it ends at 193.
    while (!text.empty() && backend_.text_width(text) >= width - sized(13))
        text.remove_prefix(tg_gui_text_unit_len(text, 0));
    backend_.fill_rect(tg_pen_panel, {x, y, width, field_height()});
    backend_.draw_text(tg_pen_text, text_x, text_y + baseline(), text);
    if (is_typed && has_caret_)
        backend_.fill_rect(tg_pen_text, {text_x + 1 + backend_.text_width(text), text_y, sized(2), line_});
}

void tg_gui_dialog_window::draw_buttons(std::int32_t y, std::span<const char* const> labels,
                                        std::span<tg_gui_rect> places)
{
    // Laid out from the right edge, the last label first. In a width of 300 with margins of 10, a
    // last button 60 wide stands at 230, and one of 80 before it at 144. The places are noted for
    // the clicks, so there must be at least as many as labels.
    std::int32_t right = width_ - margin_;
    for (std::size_t i = labels.size(); i-- > 0;) {
        const std::string_view label = labels[i];
        const std::int32_t width = backend_.text_width(label) + 2 * margin_;
        places[i] = {right - width, y, width, button_height()};
        backend_.fill_rect(i == 0 ? tg_pen_accent : tg_pen_panel, places[i]);
        backend_.draw_text(i == 0 ? tg_pen_on_accent : tg_pen_text, places[i].x + margin_, y + sized(4) + baseline(),
                           label);
        right -= width + sized(6);
    }
}
