// What lies under a point of the window, by where the last paint put things.
#pragma once

#include "tg_gui_editing.hpp"
#include "tg_gui_primitives.hpp"

struct tg_gui_hit {
    enum class place {
        nothing,
        chat,     // a row of the sidebar, by its index
        message,  // by its index
        photo,    // of the message with this index
        emoji,    // a cell of the picker, by its index
        popup,    // anywhere else in the picker, or in the list of people to mention
        search_box,
        folder_band,
        archive_band,
        composer,
        attach_button,
        emoji_button,
        send_button,
        reply_close,
        pick_forward,
        pick_delete,
        pick_cancel
    };

    place what = place::nothing;
    std::int32_t index = 0;

    bool operator==(const tg_gui_hit&) const = default;
};
tg_gui_hit tg_gui_hit_test(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);
// The sidebar's row that stood at this place of the list, where it is by now.
std::int32_t tg_gui_row_seen_at(const tg_gui_state& state, std::int32_t place);
// Whether the right button opens a menu there.
bool tg_gui_has_menu(const tg_gui_state& state, const tg_gui_hit& hit);

// Where a click puts the caret, between two characters; `tg_gui_none` outside of the text's place.
std::int32_t tg_gui_search_click_caret(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);
std::int32_t tg_gui_input_click_caret(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);
// Where it is a line further up or down; `tg_gui_none` when there is none.
std::int32_t tg_gui_input_caret_beside(const tg_gui_state& state, tg_gui_draw_ops& ops, tg_gui_side side);
