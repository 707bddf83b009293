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
    const system_pens pens(window.WScreen->ViewPort.ColorMap);
    const int bottom = title_height() - 1;
    RastPort bar;
    InitRastPort(&bar);
    bar.BitMap = window.picture.get();
    fill(bar, pens[look::ground], {0, 0, window.Width, bottom});
    fill(bar, pens[look::shadow], {0, bottom, window.Width, 1});
    write(bar, pens[look::text], sized(8), 0, title);
}
