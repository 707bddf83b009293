// Where the system's file names lead on this host. Every opening, removal, renaming, drawer
// and scan asks here.
#pragma once

#include <optional>
#include <string>

namespace host {

// Nothing for a name that leads nowhere: an empty one, or "T:" when no safe place for
// temporary files exists. "NIL:" is /dev/null, "*" the controlling terminal; "PROGDIR:",
// "RAM:" and "T:" begin a path, and so do "SYS:" and "DEVS:", two drawers
// beside the program, which has no business in this host's own; any other name is a path of this host. A name that
// isn't there may also be one in the display charset.
std::optional<std::string> path_of(const char* name);

// The drawer that "PROGDIR:" means: that of the program file, unless told otherwise.
const std::string& program_drawer();
void set_program_drawer(std::string path);

}  // namespace host
