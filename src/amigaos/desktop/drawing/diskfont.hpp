// What the program calls of diskfont: a font in another size.
#pragma once

#include "graphics.hpp"

// The font that comes nearest, null when the name has none. With FPF_DESIGNED only a size that
// the font was drawn for; here that is any from 8 to 24.
TextFont* OpenDiskFont(const TextAttr* wanted);
