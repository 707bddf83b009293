// Nothing else may stand here: a program with a display of its own leaves this file out.
#include "display.hpp"

std::unique_ptr<host::display> host::open_display()
{
    return nullptr;
}
