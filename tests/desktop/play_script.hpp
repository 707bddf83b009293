// Lets a script use the windows that a test opens.
#pragma once

#include <string_view>

// Before the test asks for a display. It has only one.
void play_script(std::string_view lines);
