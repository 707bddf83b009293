// Numbers that people type.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// Decimal digits and nothing else, up to 4,294,967,295.
std::optional<std::uint32_t> tg_parse_decimal_ulong(std::string_view text);
