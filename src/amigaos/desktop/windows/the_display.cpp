#include "display.hpp"

host::display* host::the_display()
{
    static display* const only = open_display();
    return only;
}
