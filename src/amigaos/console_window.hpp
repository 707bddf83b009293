// A console window for a program that was started without a terminal.
#pragma once

#include <span>
#include <string_view>

namespace host {

// How the program was started from its icon, for the window: with the icons that were passed.
void remember_start(std::string_view icon, std::span<char* const> passed);

// Starts the program once more, in the terminal of an xterm that looks as "x/y/width/height/title/..."
// says, in pixels. The xterm takes the place of this one, which goes on only when there is none.
void move_to_console_window(std::string_view description);

}  // namespace host
