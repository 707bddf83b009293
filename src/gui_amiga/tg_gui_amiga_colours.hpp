// The window's colours as 0xRRGGBB. What they are for: `tg_gui_pen`.
#pragma once

#include <array>
#include <cstdint>

#include "tg_gui_draw_ops.hpp"

extern const std::array<std::uint32_t, 16> tg_gui_dark_pens;
extern const std::array<std::uint32_t, tg_gui_colours> tg_gui_avatar_rgb;
extern const std::array<std::uint32_t, tg_gui_colours> tg_gui_name_rgb;
