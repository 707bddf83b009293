#include "display.hpp"
#include "typeface.hpp"

host::display* host::the_display()
{
    static display* const only = open_display();
    // A host can have no font at all. Nobody could read its windows.
    static const bool is_readable = only != nullptr && find_typeface("sans-serif") != nullptr;
    return is_readable ? only : nullptr;
}
