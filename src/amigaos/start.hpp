// What this host needs before the program runs. `main` calls it first.
#pragma once

namespace host {

// From here on a Ctrl-C is noted instead of ending the program, output to a terminal is
// translated, and every way out leaves the terminal as it was.
void start();

}  // namespace host
