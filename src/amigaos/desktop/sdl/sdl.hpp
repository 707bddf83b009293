// The host's desktop as a display.
#pragma once

#include "display.hpp"

namespace host {

// Null without a desktop, or without SDL.
display* open_sdl_display();

}  // namespace host
