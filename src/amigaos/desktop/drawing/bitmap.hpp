// What stands behind graphics' bitmaps, colours and fonts, for those who make screens and
// windows of them.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "display.hpp"
#include "graphics.hpp"
#include "surface.hpp"

// Its pixels are colours on every screen: a pen becomes its colour when it draws.
struct BitMap : host::surface {
    BitMap(int width, int height, std::uint32_t bits, const ColorMap* pens, bool rgb)
        : surface(width, height), depth(bits), colours(pens), is_cybergraphics(rgb)
    {
    }

    std::uint32_t depth;
    const ColorMap* colours;
    bool is_cybergraphics;
};

namespace host {

// With a palette its colours stay; without one, pens are made as they are asked for.
std::unique_ptr<ColorMap> make_colours(const screen_kind& screen);

// The font of screens, windows, menus and requesters: the user's own choice for the desktop,
// unless a test has chosen before it was used for the first time. Before that, it can also be made
// larger or smaller for a screen with more or fewer dots than usual.
TextFont* screen_font();
void choose_screen_font(const std::string& family, std::uint16_t height);
void fit_screen_font(double dots_per_inch);
// What stands around its letters, in pixels for the usual ones: larger where those are.
int sized(int pixels);

}  // namespace host
