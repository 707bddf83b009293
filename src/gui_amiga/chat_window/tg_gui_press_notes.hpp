// What the left button has begun in the window, and what the next press may belong to.
#pragma once

#include <optional>

#include "tg_gui_event.hpp"
#include "tg_gui_links.hpp"
#include "tg_gui_state.hpp"

struct tg_gui_press_notes {
    // The user holds the thumb of a scroll bar, so many pixels below its top.
    struct {
        tg_gui_scrollbar* bar = nullptr;
        std::int32_t grip = 0;
    } scrolling{};
    std::int32_t chat_press_y = 0;  // where a row was pressed, which may become a drag
    // The button went down in the composer's text, and may select some of it.
    bool selects_typed = false;
    // Where it went down on a message, and which one was clicked last.
    struct {
        std::int32_t x = 0;
        std::int32_t y = 0;
        std::int32_t character = tg_gui_none;
        std::optional<tg_gui_link> link;  // there, which its sender may change before the button comes up
    } message_press{};
    struct {
        std::uint32_t message_id = 0;
        tg_gui_press_time time{};
    } last_click{};
};
