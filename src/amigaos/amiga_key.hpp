// What stands on the key for commands here: no other keyboard has an Amiga key.
#pragma once

#include <string_view>

inline constexpr std::string_view amiga_key_name = "Ctrl";
