// Discs, and rectangles with round ends. Where the screen has the colours, their edges are mixed with what
// lies under them.
#pragma once

#include "tg_gui_pens.hpp"

struct tg_gui_round_shape {
    tg_gui_rect area;  // of the RastPort
    std::int32_t pen = 0;
    std::uint32_t colour = 0;  // of the pen, as 0xRRGGBB
    std::uint32_t ground = 0;
};
void tg_gui_draw_round(RastPort* port, tg_gui_pens& pens, const tg_gui_round_shape& shape);
