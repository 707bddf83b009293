// The bar with the title where the host draws none: on a screen of the program's own, and on a
// window that never takes the keyboard.
#include "open_window.hpp"
#include "system_pens.hpp"

int host::title_height()
{
    return screen_font() != nullptr ? screen_font()->tf_YSize + 3 : 0;
}

void host::paint_title(open_window& window, const std::string& title)
{
    constexpr std::int32_t margin = 8;
    const system_pens pens(window.WScreen->ViewPort.ColorMap);
    const int bottom = title_height() - 1;
    RastPort bar;
    InitRastPort(&bar);
    bar.BitMap = window.picture.get();
    SetAPen(&bar, pens[look::ground]);
    RectFill(&bar, 0, 0, window.Width - 1, bottom - 1);
    SetAPen(&bar, pens[look::shadow]);
    RectFill(&bar, 0, bottom, window.Width - 1, bottom);
    SetAPen(&bar, pens[look::text]);
    if (bar.Font != nullptr)
        Move(&bar, margin, bar.Font->tf_Baseline + 1);
    Text(&bar, title);
}
