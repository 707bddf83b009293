// What this host needs before the program runs. `main` calls it first.
#pragma once

namespace host {

// From here on a Ctrl-C is noted instead of ending the program, output to a terminal is
// translated, and every way out leaves the terminal as it was.
void start();

// On AmigaOS a start from an icon reaches `main` with argc 0 and the start-up message in place
// of argv, in the program's drawer. Here SORVANE_ICON tells of it: it names the program's
// icon, and the arguments are the icons that were passed with it.
void start_from_icon(int& argc, char**& argv);

}  // namespace host
