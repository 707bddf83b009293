// What the user calls the key for commands: the Amiga key, which no other keyboard has.
#pragma once

#include <string_view>

inline constexpr std::string_view amiga_key_name = "Ctrl";
