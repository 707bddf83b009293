// What stands behind intuition's screens.
#pragma once

#include <memory>

#include "bitmap.hpp"
#include "display.hpp"
#include "intuition.hpp"

namespace host {

struct open_window;

struct open_screen final : Screen {
    std::unique_ptr<::ColorMap> colours;
    std::unique_ptr<BitMap> kind;  // as deep as the screen, without pixels: nobody reads what is on a desktop
    TextAttr font;
    // The screen itself, where it is one of the program's own.
    std::unique_ptr<open_window> backdrop;
};

// The Workbench's. Null without a display.
open_screen* workbench_screen();

}  // namespace host
