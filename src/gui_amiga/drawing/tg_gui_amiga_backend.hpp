// The painter's drawing, done by the system's graphics library: into a buffer of the window's size, and from
// there to the window in one copy, so that nobody sees a half-drawn one.
#pragma once

#include <optional>

#include "intuition.hpp"
#include "tg_gui_avatar_drawing.hpp"
#include "tg_gui_emoji_drawing.hpp"
#include "tg_gui_paint.hpp"
#include "tg_gui_pen_picture.hpp"

// Has the photos that the painter wants.
class tg_gui_photo_source {
public:
    // A whole paint begins.
    virtual void begin_paint() = 0;
    virtual bool draw(std::uint64_t photo_id, tg_image_size size, const tg_gui_rect& box, const tg_gui_rect& clip) = 0;

protected:
    ~tg_gui_photo_source() = default;
};

// What is drawn meanwhile is shown at its end.
class [[nodiscard]] tg_gui_locked_layer {
public:
    explicit tg_gui_locked_layer(const Window& window) : layer_(window.RPort->Layer)
    {
        if (layer_ != nullptr)
            LockLayerRom(layer_);
    }
    tg_gui_locked_layer(const tg_gui_locked_layer&) = delete;
    tg_gui_locked_layer& operator=(const tg_gui_locked_layer&) = delete;
    ~tg_gui_locked_layer()
    {
        if (layer_ != nullptr)
            UnlockLayerRom(layer_);
    }

private:
    Layer* layer_;
};

class tg_gui_amiga_backend final : public tg_gui_draw_ops {
public:
    explicit tg_gui_amiga_backend(tg_gui_state& state);
    tg_gui_amiga_backend(const tg_gui_amiga_backend&) = delete;
    tg_gui_amiga_backend& operator=(const tg_gui_amiga_backend&) = delete;
    ~tg_gui_amiga_backend();

    // The window's font, pens and buffer; all of them are given back by `close`, before the window closes.
    void open(Window* window);
    // For a window beside the chat window, whose pens it shares.
    void open_beside(const tg_gui_amiga_backend& chat_window, Window* window);
    void close();
    // Reads the window's size, for whoever paints next.
    void measure_geometry();
    // A buffer for that size.
    void buffer_alloc();

    std::int32_t width() override { return window_target_.width; }
    std::int32_t height() override { return window_target_.height; }
    std::int32_t line_height() override;
    std::int32_t text_width(std::string_view text) override;
    void fill_rect(std::int32_t pen, const tg_gui_rect& area) override;
    void avatar_fill(std::int32_t colour, const tg_gui_rect& area) override;
    void draw_text(std::int32_t pen, std::int32_t x, std::int32_t baseline, std::string_view text) override;
    void set_style(std::uint32_t style) override;
    std::int32_t font_height() override;
    std::int32_t font_ascent(std::int32_t unless_known) override;
    void fill_pill(std::int32_t pen, const tg_gui_rect& area) override;
    void popup_area(const tg_gui_rect& area) override;
    bool glyph_image(std::uint32_t sheet_index, std::int32_t x, std::int32_t y, std::int32_t size) override;
    bool avatar_image(std::uint64_t peer_id, const tg_gui_rect& area) override;
    bool photo_image(std::uint64_t photo_id, std::uint32_t width, std::uint32_t height, const tg_gui_rect& area,
                     const tg_gui_rect& clip) override;

    // A decoded photo in its own colours. False when it has to be drawn by pens.
    bool draw_true_colours(const tg_gui_shared_picture& picture, const tg_gui_rect& box, const tg_gui_rect& clip);
    bool has_true_colours() const { return true_colour_ && true_colour_->is_on(); }
    // The same by pens, which it has to have for all of its rows.
    bool draw_pens(tg_gui_pen_picture& picture, const tg_gui_rect& box, const tg_gui_rect& clip);
    // Only while it is open.
    tg_gui_pens& pens() { return *pens_; }
    std::int32_t dithering() const { return state_.options.dithering; }

    tg_gui_photo_source* photos = nullptr;
    bool resizing = false;  // photos aren't drawn meanwhile
    tg_gui_avatars avatars;

    // --- for the paints below ---

    Window* window() const { return window_; }
    tg_gui_rect whole() const { return window_target_.whole(); }
    // False while the window has another size than the buffer, or there is none: all is drawn on the
    // window itself then.
    bool has_buffer() const;
    // As long as it exists, all is drawn into the buffer, or else on the locked window.
    class [[nodiscard]] painting {
    public:
        explicit painting(tg_gui_amiga_backend& backend);
        painting(const painting&) = delete;
        painting& operator=(const painting&) = delete;
        ~painting() { backend_.target_ = &backend_.window_target_; }

    private:
        tg_gui_amiga_backend& backend_;
        std::optional<tg_gui_locked_layer> locked_;
    };
    // From the buffer to the window, with the photos that only the window takes.
    void copy(const tg_gui_rect& area);
    void forget_popups() { popup_count_ = 0; }
    // What a whole paint finds out anew.
    void forget_photos();
    // Tells the log what drawing on the window found out.
    void report() { true_colour_ ? true_colour_->report() : void(); }

    // Texts since a paint began, for the log of slow ones.
    struct text_counts {
        std::uint32_t measured = 0;
        std::uint32_t measured_characters = 0;
        std::uint32_t drawn = 0;
        std::uint32_t drawn_characters = 0;
    } texts;

private:
    void begin(Window* window);
    bool draws_on_window() const { return target_ == &window_target_; }
    std::int32_t emoji_size();
    std::int32_t plain_width(std::string_view text);
    std::int32_t draw_plain(std::int32_t pen, std::int32_t x, std::int32_t baseline, std::string_view text);
    void draw_lines(std::int32_t pen, std::int32_t from, std::int32_t to, std::int32_t baseline);
    void draw_round(std::int32_t pen, std::uint32_t colour, const tg_gui_rect& area);
    void buffer_free();
    void copy_to_window(const tg_gui_rect& area);
    void restore_popups();

    tg_gui_state& state_;
    Window* window_ = nullptr;
    tg_gui_target window_target_;
    tg_gui_target buffer_target_;
    tg_gui_target* target_ = &window_target_;  // what is drawn into now
    BitMap* buffer_ = nullptr;
    RastPort buffer_port_;

    std::shared_ptr<tg_gui_pens> pens_;
    std::optional<tg_gui_emoji_pens> emoji_pens_;  // from `open` where colours are few, else from the first emoji
    std::optional<tg_gui_true_colour> true_colour_;

    std::array<tg_gui_rect, 3> popups_{};
    std::size_t popup_count_ = 0;
    bool strike_ = false;
    bool spoiler_ = false;
};

// Whole, a part, or whatever shows the blinking caret.
void tg_gui_window_paint(tg_gui_state& state, tg_gui_amiga_backend& backend);
void tg_gui_window_paint_area(tg_gui_state& state, tg_gui_amiga_backend& backend, tg_gui_area_painter painter);
// For whoever has painted a part that shows all that was unseen. A whole paint does it by itself.
void tg_gui_window_note_seen(tg_gui_state& state, const tg_gui_amiga_backend& backend);
void tg_gui_window_paint_caret(tg_gui_state& state, tg_gui_amiga_backend& backend);
// After an edit of the composer's text: only its row, as long as that is as high as it was before
// (`tg_gui_input_layout_height`) and nothing else has changed.
void tg_gui_window_paint_composer_edit(tg_gui_state& state, tg_gui_amiga_backend& backend, std::int32_t height_before,
                                       bool layout_changed);
// Answers a REFRESHWINDOW: the buffer once more, or a new paint when it has another size than the window.
void tg_gui_window_refresh(tg_gui_state& state, tg_gui_amiga_backend& backend);
// Over a chat or a message the right button opens the program's own menu, elsewhere the window's.
void tg_gui_window_track_rmbtrap(tg_gui_state& state, tg_gui_amiga_backend& backend, std::int32_t x, std::int32_t y);
void tg_gui_amiga_set_rmbtrap(Window* window, bool trapped);

// While a run's first paint is under way, its primitives are told to the log one by one: graphics drivers
// differ most there.
void tg_gui_prim_log(std::string_view name, const tg_gui_rect& area);
void tg_gui_prim_trail(bool on);
