// Pens of the program's own on a screen that others share.
#pragma once

#include <cstdint>

#include "graphics.hpp"

// `ObtainBestPen` for 0xRRGGBB.
std::int32_t tg_gui_amiga_obtain_rgb(ColorMap* colours, std::uint32_t rgb, const BestPenTags& tags = {});

// A colour's pen, as long as this exists, or the other one where the screen has none for it.
class tg_gui_own_pen {
public:
    tg_gui_own_pen(ColorMap* colours, std::uint32_t rgb, const BestPenTags& tags, std::int32_t otherwise)
        : colours_(colours), own_(tg_gui_amiga_obtain_rgb(colours, rgb, tags)), otherwise_(otherwise)
    {
    }
    tg_gui_own_pen(const tg_gui_own_pen&) = delete;
    tg_gui_own_pen& operator=(const tg_gui_own_pen&) = delete;
    ~tg_gui_own_pen()
    {
        if (own_ >= 0)
            ReleasePen(colours_, own_);
    }

    std::int32_t number() const { return own_ >= 0 ? own_ : otherwise_; }

private:
    ColorMap* colours_;
    std::int32_t own_;
    std::int32_t otherwise_;
};
