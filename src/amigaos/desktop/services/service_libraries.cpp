/*
 * Registers the service libraries with their versions, and the command that refreshes the
 * datatypes. Those that need a desktop get a condition as well, given as a function, so that it
 * can be asked later than here.
 */
#include "service_libraries.hpp"

#include "commands.hpp"
#include "datatype.hpp"
#include "display.hpp"
#include "libraries.hpp"

void host::add_service_libraries()
{
    const auto has_display = [] { return the_display() != nullptr; };
    const auto has_file_dialog = [] { return the_display() != nullptr && the_display()->can_ask_for_file(); };
    // As in AmigaOS 4.1.
    set_library("asl.library", 53, has_file_dialog);
    set_library("workbench.library", 53, has_display);
    set_library("icon.library", 53, has_display);
    // The console chat has these, too.
    set_library("datatypes.library", 54);
    set_library("datatypes/picture.datatype", 54);
    set_library("rexxsyslib.library", 53);
    set_command("AddDataTypes REFRESH", refresh_datatypes);
}
