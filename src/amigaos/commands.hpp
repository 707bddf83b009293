// Commands that the program runs and this host doesn't have: `SystemTags` looks here first.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace host {

// Known by its name and its arguments. Gives its return code.
void set_command(const std::string& line, std::function<std::int32_t()> run);

}  // namespace host
