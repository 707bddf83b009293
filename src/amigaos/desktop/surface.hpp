// Pictures in memory. Everything is painted here first, whatever shows it in the end: so a
// window looks the same on a desktop and in a test without one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace host {

struct area {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    bool is_empty() const { return width < 1 || height < 1; }
    bool contains(int px, int py) const { return px >= x && px < x + width && py >= y && py < y + height; }
    // What two have in common, and the smallest one around both.
    area meeting(const area& other) const;
    area around(const area& other) const;
    bool operator==(const area&) const = default;
};

// A text that can be read in a picture, in the charset that it was drawn in.
struct written_text {
    area place;
    std::string text;
};

class surface {
public:
    surface(int width, int height);

    int width() const { return width_; }
    int height() const { return height_; }
    area whole() const { return {0, 0, width_, height_}; }

    // Pixels are 0xRRGGBB.
    std::span<std::uint32_t> row(int y) { return std::span(pixels_).subspan(start_of(y), columns()); }
    std::span<const std::uint32_t> row(int y) const { return std::span(pixels_).subspan(start_of(y), columns()); }

    // Whoever paints says where. Whoever shows the surface takes what has come together.
    void note_change(const area& painted);
    // As it stands, because something else was in front of it.
    void note_uncovered() { changed_ = whole(); }
    area take_change();

    // For tests, which can't read pixels: what is written where. Nothing is kept until somebody
    // asks for it.
    static void keep_texts() { keeps_texts = true; }
    const std::vector<written_text>& texts() const { return texts_; }
    // After its letters were painted.
    void note_text(const area& place, std::string_view text);
    // After the part was copied to that place.
    void note_copy(const surface& from, const area& part, int x, int y);

private:
    std::size_t columns() const { return static_cast<std::size_t>(width_); }
    std::size_t start_of(int y) const { return static_cast<std::size_t>(y) * columns(); }

    int width_;
    int height_;
    std::vector<std::uint32_t> pixels_;
    area changed_;

    inline static bool keeps_texts = false;
    std::vector<written_text> texts_;
};

}  // namespace host
