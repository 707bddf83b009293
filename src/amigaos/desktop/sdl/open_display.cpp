// Nothing else may stand here: a program with a display of its own leaves this file out.
#include "sdl.hpp"

host::display* host::open_display()
{
    return open_sdl_display();
}
