// What a window is told: what its user does, and what the system wants of it.
#pragma once

#include <cstdint>

#include "intuition.hpp"

struct tg_gui_press_time {
    std::uint32_t seconds = 0;
    std::uint32_t micros = 0;

    static tg_gui_press_time now();
    // With a later one.
    bool is_double_click(const tg_gui_press_time& second) const
    {
        return DoubleClick(seconds, micros, second.seconds, second.micros);
    }
    std::int64_t microseconds() const { return std::int64_t{seconds} * 1'000'000 + micros; }
    // Something has changed by itself at that time, in microseconds, and whoever presses can't have seen it yet: he
    // means what stood there before.
    bool is_too_soon_after(std::int64_t change) const;
};

// A message of the window, also when that was replied already. Positions are those of the painter.
struct tg_gui_event {
    explicit tg_gui_event(const IntuiMessage& message);

    std::uint32_t kind;  // IDCMP_..., or 0 for what does nothing
    std::uint16_t code;
    char32_t letter;  // `IntuiMessage::Letter`
    std::uint16_t qualifier;
    std::int32_t x;
    std::int32_t y;
    tg_gui_press_time time;
    std::int32_t wheel;  // notches, below 0 away from the user

    bool has(std::uint16_t keys) const { return (qualifier & keys) != 0; }
    // A key that stands for an item of the menu.
    bool is_command() const { return kind == IDCMP_VANILLAKEY && has(IEQUALIFIER_AMIGA); }
    bool is_return() const { return kind == IDCMP_VANILLAKEY && (code == vanilla_return || code == vanilla_enter); }
    // In a text, which Return without Shift sends.
    bool is_line_break() const { return is_return() && has(IEQUALIFIER_SHIFT); }
    bool is_function_key() const { return kind == IDCMP_RAWKEY && code >= raw_f1 && code <= raw_f10; }
    // Typed into a text, and no key for the window.
    bool is_letter() const
    {
        return kind == IDCMP_VANILLAKEY && !is_command() && code >= ' ' && code != vanilla_delete;
    }
    bool is_escape() const { return kind == IDCMP_VANILLAKEY && code == vanilla_escape; }
    // That gadget's messages are of the close gadget's kind.
    bool is_iconify_gadget() const { return kind == IDCMP_CLOSEWINDOW && code == 1; }
    bool is_press() const { return kind == IDCMP_MOUSEBUTTONS && code == SELECTDOWN; }
    // A button that went down before may come up.
    bool is_key_or_press() const
    {
        return is_press() || (kind == IDCMP_MOUSEBUTTONS && code == MENUDOWN) || kind == IDCMP_VANILLAKEY ||
               kind == IDCMP_RAWKEY || kind == IDCMP_MENUPICK;
    }
    // Also what that key gives on a Russian, a Ukrainian and a Greek keyboard.
    bool is_s() const;
};
