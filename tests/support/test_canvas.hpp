// Two windows for the painter: one writes down what is drawn, the other draws it into a picture.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "tg_gui_draw_ops.hpp"

// A byte is 8 pixels wide, an emoji 16. Lines are 18 high, letters 16, 13 of them above the baseline, unless they are
// so many times as large.
class test_window : public tg_gui_draw_ops {
public:
    test_window(std::int32_t width, std::int32_t height, std::int32_t times = 1)
        : width_(width), height_(height), times_(times)
    {
    }

    std::int32_t width() override { return width_; }
    std::int32_t height() override { return height_; }
    std::int32_t line_height() override { return 18 * times_; }
    std::int32_t font_height() override { return 16 * times_; }
    std::int32_t font_ascent(std::int32_t) override { return 13 * times_; }
    std::int32_t text_width(std::string_view text) override;

protected:
    ~test_window() = default;

private:
    std::int32_t width_;
    std::int32_t height_;
    std::int32_t times_;
};

// "text 2 10,13 Hello", "fill 1 0,0 20x10": pen, place and what.
class recorder final : public test_window {
public:
    using test_window::test_window;

    void fill_rect(std::int32_t pen, const tg_gui_rect& area) override;
    void avatar_fill(std::int32_t colour, const tg_gui_rect& area) override;
    void fill_pill(std::int32_t pen, const tg_gui_rect& area) override;
    void draw_text(std::int32_t pen, std::int32_t x, std::int32_t baseline, std::string_view text) override;
    void set_style(std::uint32_t style) override;

    // Since the last time.
    std::vector<std::string> take() { return std::exchange(calls_, {}); }
    // The texts alone, with a space between them.
    std::string take_texts();
    // How often a text was measured.
    int measured() const { return measured_; }
    std::int32_t text_width(std::string_view text) override;

private:
    std::vector<std::string> calls_;
    int measured_ = 0;
};

class bitmap final : public test_window {
public:
    bitmap(std::int32_t width, std::int32_t height);

    void fill_rect(std::int32_t pen, const tg_gui_rect& area) override;
    void avatar_fill(std::int32_t colour, const tg_gui_rect& area) override;
    void draw_text(std::int32_t pen, std::int32_t x, std::int32_t baseline, std::string_view text) override;
    void set_style(std::uint32_t style) override { style_ = style; }
    bool glyph_image(std::uint32_t index, std::int32_t x, std::int32_t y, std::int32_t size) override;
    bool photo_image(std::uint64_t id, std::uint32_t width, std::uint32_t height, const tg_gui_rect& area,
                     const tg_gui_rect& clip) override;

    const std::vector<std::uint8_t>& rgb() const { return rgb_; }
    std::string png() const;

private:
    void put(std::int32_t x, std::int32_t y, std::uint32_t colour);

    std::uint32_t style_ = 0;
    std::vector<std::uint8_t> rgb_;
};
