// Files dropped on a console window, and where a window got some.
#pragma once

#include <cstdint>

// For the console window that an icon start opened. How it went shows in
// tg_platform_console_drop_diag.
void tg_os4_drop_arm_console();

// Of the drop that was polled last, in the window with its border.
struct tg_drop_place {
    std::int32_t x = 0;
    std::int32_t y = 0;
};
tg_drop_place tg_platform_gui_drop_place();
