// The pop-up menus. What one holds is decided when it opens, and stays as it is under the pointer whatever news come.
#pragma once

#include "tg_gui_primitives.hpp"

// Gives the open menu its items, and the width that they need.
void tg_gui_context_menu_fill(tg_gui_state& state, tg_gui_draw_ops& ops);

// Of the open menu, in a window of the back end's size.
tg_gui_rect tg_gui_context_box(const tg_gui_state& state, tg_gui_draw_ops& ops);
// The item under a point, by its place; `tg_gui_none` for none.
std::int32_t tg_gui_context_menu_index(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);
// The item itself; one that does nothing beside them all.
tg_gui_context_item tg_gui_context_menu_hit(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x,
                                            std::int32_t y);
void tg_gui_paint_context_menu(const tg_gui_state& state, tg_gui_draw_ops& ops);

// --- opening and following ---

void tg_gui_attach_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);
// Lists that the session has filled. Nothing opens when they are empty.
void tg_gui_scheduled_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops);
void tg_gui_media_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops, tg_gui_menu_kind kind);
void tg_gui_folder_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops);
// After the rows have changed. False when the message is gone, and the menu with it.
bool tg_gui_context_follow(tg_gui_state& state);
// Who can be written to from the menu.
void tg_gui_context_sender_label(tg_gui_state& state);

// --- reactions ---

enum class tg_gui_react_result { offered, none_allowed, none_drawable };
// What the chat allows, as far as the emoji sheet has it; null stands for all of them.
tg_gui_react_result tg_gui_react_set_choices(tg_gui_state& state, const tg_allowed_reactions* allowed);
// 0 for the cell that shows more, and outside of the grid.
char32_t tg_gui_react_choice_at(const tg_gui_state& state, std::int32_t cell);

// A name for a requester's text, whose marks it must not hold.
tg_display_text<96> tg_gui_requester_name(std::string_view name, std::size_t room = 96);
