// The bar with the title where the host draws none: on a screen of the program's own, and on a
// window that never takes the keyboard.
#include "display_charset.hpp"
#include "open_window.hpp"

int host::paint_title(open_window& window, const std::string& title)
{
    constexpr std::int32_t margin = 8;
    constexpr std::uint32_t full = 0xFFFFFFFF;
    RastPort bar;
    InitRastPort(&bar);
    bar.BitMap = window.picture.get();
    if (bar.Font == nullptr)
        return 0;
    ColorMap* const colours = window.WScreen->ViewPort.ColorMap;
    const std::int32_t light = ObtainBestPen(colours, full, full, full);
    const std::int32_t dark = ObtainBestPen(colours, 0, 0, 0);
    const std::int32_t height = bar.Font->tf_YSize + 3;
    SetAPen(&bar, light);
    RectFill(&bar, 0, 0, window.Width - 1, height - 2);
    SetAPen(&bar, dark);
    RectFill(&bar, 0, height - 1, window.Width - 1, height - 1);
    Move(&bar, margin, bar.Font->tf_Baseline + 1);
    Text(&bar, title);
    ReleasePen(colours, light);
    ReleasePen(colours, dark);
    return height;
}
