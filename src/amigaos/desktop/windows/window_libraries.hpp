// The libraries that windows bring along. `main` calls this, and the display is opened when
// somebody opens the first of them.
#pragma once

namespace host {

void add_window_libraries();

}  // namespace host
