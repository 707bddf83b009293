// Which libraries `OpenLibrary` finds: only those that were set here.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace host {

// 0 takes the library away, as if this system never had it, whoever else
// says later that it is there. The condition is looked at whenever somebody opens the library.
void set_library(const std::string& name, std::uint16_t version, std::function<bool()> can_open = nullptr);

}  // namespace host
