// Which libraries `OpenLibrary` finds. Without a desktop there are none.
#pragma once

#include <cstdint>

namespace host {

// The name must last. 0 takes the library away again, as if this system never had it.
void set_library(const char* name, std::uint16_t version);

}  // namespace host
