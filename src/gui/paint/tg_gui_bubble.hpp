// One message on the screen.
#pragma once

#include "tg_gui_layout.hpp"
#include "tg_gui_text.hpp"

// What is partly in view is painted as a whole, since the header and the composer come after it.
struct tg_gui_clip {
    std::int32_t top = 0;
    std::int32_t bottom = 0;

    bool shows(std::int32_t y, std::int32_t height) const { return y + height > top && y < bottom; }
};

struct tg_gui_painted_bubble {
    std::int32_t x = 0;
    tg_gui_rect picture;
};
tg_gui_painted_bubble tg_gui_paint_bubble(tg_gui_draw_ops& ops, const tg_gui_message_row& row,
                                          const tg_gui_column& column, const tg_gui_grouping& grouping, std::int32_t y,
                                          const tg_gui_clip& clip, const tg_gui_text_range& selection);

// A day, or what happened in the chat.
void tg_gui_paint_system_line(tg_gui_draw_ops& ops, std::string_view text, const tg_gui_column& column, std::int32_t y,
                              const tg_gui_clip& clip);
