// Letters of the host's outline fonts, as pictures.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace host {

struct glyph {
    int advance = 0;  // to the next letter
    // From the position to the picture's left edge, and from the row that letters stand on to
    // its first row.
    int left = 0;
    int top = 0;
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> coverage;  // 0 to 255 for each pixel
};

struct letter_look {
    bool is_bold = false;
    bool is_italic = false;
};

// One family of fonts. Letters that it lacks come from the user's other fonts.
class typeface {
public:
    virtual ~typeface() = default;

    // As the host calls it.
    virtual const std::string& family() const = 0;
    // The largest size whose letters, accents and all, stay in lines of this height; and how
    // many rows of a line are above the one that letters stand on.
    struct size {
        int em = 0;
        int baseline = 0;
    };
    virtual size size_of(int line_height) = 0;
    virtual int line_height_of(int em) = 0;
    virtual glyph draw(char32_t character, int em, letter_look look) = 0;
};

// Null when the host has no font at all.
std::shared_ptr<typeface> find_typeface(const std::string& family);

// What the user has set for letters on the desktop, in pixels; 0 for nothing.
int desktop_letter_size();

}  // namespace host
