// What the program's own dialogs have in common: a window over the chat window and in its look. As long as it is open,
// nothing else goes on.
#pragma once

#include <span>
#include <string>

#include "tg_gui_chat_window.hpp"

class tg_gui_dialog_window {
public:
    tg_gui_dialog_window(const tg_gui_dialog_window&) = delete;
    tg_gui_dialog_window& operator=(const tg_gui_dialog_window&) = delete;

protected:
    explicit tg_gui_dialog_window(tg_gui_chat_window& parent)
        : parent_(*parent.window),
          line_(parent.backend.line_height()),
          font_(parent.backend.font_height()),
          backend_(parent.state)
    {
    }
    ~tg_gui_dialog_window() = default;

    // Until there is an answer. Nothing when it couldn't open.
    std::optional<std::int32_t> ask(const char* title, std::int32_t width, std::int32_t height);

    // --- what a dialog does ---

    // The whole inside, on the cleared page.
    virtual void draw() = 0;
    // The line that is typed, with its caret; nothing when there is none at the moment.
    virtual void draw_typed_line() = 0;
    virtual void press_key(const tg_gui_event& event) = 0;
    virtual void press_raw_key(const tg_gui_event&) {}
    virtual void press_button(const tg_gui_event& event) = 0;

    // --- what they are made of ---

    // After a key or a press, when the caret is seen at once: all of it, or the typed line.
    void paint_anew();
    void paint_typed_line();
    std::int32_t baseline() { return backend_.font_ascent(line_ - 2); }
    std::int32_t sized(std::int32_t pixels) const { return tg_gui_sized(pixels, font_); }
    std::int32_t field_height() const { return line_ + 2 * sized(3); }
    std::int32_t button_height() const { return line_ + 2 * sized(4); }
    // Of a long text its end, where the caret is.
    void draw_field(std::int32_t x, std::int32_t y, std::int32_t width, std::string_view text, bool is_typed);
    // From the right to the left. The first one is what the dialog is for.
    void draw_buttons(std::int32_t y, std::span<const char* const> labels, std::span<tg_gui_rect> places);
    // False for a key that changes nothing.
    static bool edit(std::string& text, std::size_t longest, std::uint16_t code);

    const Window& parent_;
    const std::int32_t line_;  // how high one is
    const std::int32_t font_;  // of it, the letters
    const std::int32_t margin_ = sized(8);
    tg_gui_amiga_backend backend_;
    std::int32_t width_ = 0;
    std::int32_t height_ = 0;
    std::optional<std::int32_t> answer_;

private:
    Window* open(const char* title) const;
    void paint();
    void handle(const tg_gui_event& event);
    void blink();

    Window* window_ = nullptr;
    bool has_caret_ = true;
    int ticks_ = 0;
};
