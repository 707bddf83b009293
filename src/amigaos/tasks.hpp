// Tasks beside the program's own, by the names under which it looks for them.
#pragma once

#include <map>
#include <string>

#include "exec.hpp"

namespace host {

std::map<std::string, Task*>& other_tasks();

}  // namespace host
