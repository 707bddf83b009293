// The whole window, drawn with whatever a back end offers. Nothing is kept from paint to paint but the
// last QR code, the heights of messages, and the places of things, which the state notes for the mouse.
#pragma once

#include "tg_gui_primitives.hpp"

void tg_gui_paint(tg_gui_state& state, tg_gui_draw_ops& ops);
// The first paint of a run tells the debug log how far it got. This ends that.
void tg_gui_paint_trail_off();

// A part alone, for a window that changed little: where it was painted, or nothing when it can't be
// painted without the rest.
using tg_gui_area_painter = std::optional<tg_gui_rect> (*)(tg_gui_state& state, tg_gui_draw_ops& ops);
std::optional<tg_gui_rect> tg_gui_paint_status_bar(tg_gui_state& state, tg_gui_draw_ops& ops);
std::optional<tg_gui_rect> tg_gui_paint_context_menu_area(tg_gui_state& state, tg_gui_draw_ops& ops);
std::optional<tg_gui_rect> tg_gui_paint_header_area(tg_gui_state& state, tg_gui_draw_ops& ops);
std::optional<tg_gui_rect> tg_gui_paint_sidebar_area(tg_gui_state& state, tg_gui_draw_ops& ops);
// Whatever shows the blinking caret.
void tg_gui_paint_caret(tg_gui_state& state, tg_gui_draw_ops& ops);

tg_gui_rect tg_gui_login_input_rect(tg_gui_draw_ops& ops);
