// The painter's drawing, done by the system's graphics library: into a buffer of the window's size, and from
// there to the window in one copy.
#pragma once

#include "intuition.hpp"
#include "tg_gui_paint.hpp"

// What the window's own code uses of it.
class tg_gui_amiga_backend final : public tg_gui_draw_ops {
public:
    explicit tg_gui_amiga_backend(tg_gui_state& state);
    ~tg_gui_amiga_backend();

    // The window's font, pens and buffer; all of them are given back by `close`, before the window closes.
    void open(Window* window);
    void close();
    // Reads the window's size, for whoever paints next.
    void measure_geometry();
    // A buffer for that size.
    void buffer_alloc();

    std::int32_t width() override;
    std::int32_t height() override;
    std::int32_t line_height() override;
    std::int32_t text_width(std::string_view text) override;
    void fill_rect(std::int32_t pen, const tg_gui_rect& area) override;
    void avatar_fill(std::int32_t colour, const tg_gui_rect& area) override;
    void draw_text(std::int32_t pen, std::int32_t x, std::int32_t baseline, std::string_view text) override;

    bool resizing = false;  // photos aren't drawn meanwhile
};

// Whole, a part, or whatever shows the blinking caret.
void tg_gui_window_paint(tg_gui_state& state, tg_gui_amiga_backend& backend);
void tg_gui_window_paint_area(tg_gui_state& state, tg_gui_amiga_backend& backend, tg_gui_area_painter painter);
void tg_gui_window_paint_caret(tg_gui_state& state, tg_gui_amiga_backend& backend);
// Answers a REFRESHWINDOW: the buffer once more, or a new paint when it has another size than the window.
void tg_gui_window_refresh(tg_gui_state& state, tg_gui_amiga_backend& backend);
// Over a chat or a message the right button opens the program's own menu, elsewhere the window's.
void tg_gui_window_track_rmbtrap(tg_gui_state& state, tg_gui_amiga_backend& backend, std::int32_t x, std::int32_t y);
