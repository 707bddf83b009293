// Another Sorvane that is open in the same drawer.
#pragma once

#include "intuition.hpp"

// Asks the user, over a window or without one, when there is such a one. False when he doesn't want to open this one
// beside it: he sees the other one then, or has changed his mind.
[[nodiscard]] bool tg_gui_may_open_beside_others(Window* window);
