// Paths and names of files as the window shows them, whichever charset the disk has.
#pragma once

#include "tg_display.hpp"
#include "tg_gui_text.hpp"
#include "tg_path.hpp"

inline tg_display_text<256> tg_gui_shown_path(std::string_view path)
{
    tg_display_text<256> shown(path);
    if (tg_mtproto_is_utf8(path))
        tg_gui_driver_line_from_utf8(shown, path);
    return shown;
}

// Without its drawer.
inline tg_display_text<256> tg_gui_shown_name(std::string_view path)
{
    return tg_gui_shown_path(tg_name_in(path));
}
