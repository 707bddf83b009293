/*
 * Registers the libraries that need a display, each with its version and a test that is handed
 * over uncalled, so that registering alone doesn't open the display.
 */
#include "window_libraries.hpp"

#include "display.hpp"
#include "libraries.hpp"

void host::add_window_libraries()
{
    const auto has_display = [] { return the_display() != nullptr; };
    const auto has_deep_screen = [] { return the_display() != nullptr && the_display()->screen().is_cybergraphics; };
    // As in AmigaOS 4.1.
    set_library("intuition.library", 54, has_display);
    set_library("graphics.library", 54, has_display);
    set_library("gadtools.library", 53, has_display);
    set_library("diskfont.library", 52, has_display);
    set_library("cybergraphics.library", 43, has_deep_screen);
}
