// What this host has gathered of true randomness. AmigaOS gathers none, so this call
// gives nothing there, and callers must not need it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace host {

// Gives the number of bytes that it filled: all or none.
std::size_t entropy(std::span<std::uint8_t> buffer);

}  // namespace host
