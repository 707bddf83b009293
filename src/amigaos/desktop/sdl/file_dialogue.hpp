// The desktop's own dialogue for a file, which is a program: yad.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "display.hpp"

namespace host {

bool has_file_dialogue();

// `on_window` gets the dialogue's number on the X server.
std::vector<std::string> ask_with_dialogue(const file_question& question,
                                           const std::function<void(unsigned long)>& on_window);

}  // namespace host
