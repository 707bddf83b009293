// A console window for a program that was started without a terminal.
#pragma once

#include <string_view>

namespace host {

// Opens an xterm as "x/y/width/height/title/..." says, in pixels, and makes its terminal the
// program's controlling one. Gives the open terminal, -1 when there is no such window.
int open_console_window(std::string_view description);

}  // namespace host
