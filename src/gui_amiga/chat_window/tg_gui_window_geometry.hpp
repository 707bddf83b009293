// Where the chat window was, for its next start: "820 560 10 20 own".
#pragma once

#include <cstdint>
#include <optional>

struct tg_gui_window_geometry {
    struct place {
        std::int32_t left = 0;
        std::int32_t top = 0;
        bool operator==(const place&) const = default;
    };

    // Of what is inside the window's borders.
    std::int32_t width = 820;
    std::int32_t height = 560;
    std::optional<place> at = {};
    bool own_screen = false;

    bool operator==(const tg_gui_window_geometry&) const = default;
};

// The given ones in place of what is missing or makes no sense.
tg_gui_window_geometry tg_gui_window_load_geom(const tg_gui_window_geometry& unless_saved = {});
// Nothing is saved of a window that is too small to be used. False when the file stays as it was.
bool tg_gui_window_save_geom(const tg_gui_window_geometry& window);
