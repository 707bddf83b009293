#include "graphics.hpp"

void SetAPen(RastPort* port, std::int32_t pen)
{
    port->FgPen = pen;
}

void SetBPen(RastPort* port, std::int32_t pen)
{
    port->BgPen = pen;
}

void SetDrMd(RastPort* port, draw_mode mode)
{
    port->DrawMode = mode;
}

void Move(RastPort* port, std::int32_t x, std::int32_t y)
{
    port->cp_x = x;
    port->cp_y = y;
}
