#include "tg_number.hpp"

#include <charconv>

std::optional<std::uint32_t> tg_parse_decimal_ulong(std::string_view text)
{
    std::uint32_t value = 0;
    const char* const end = text.data() + text.size();
    const std::from_chars_result result = std::from_chars(text.data(), end, value);
    return result.ec == std::errc() && result.ptr == end ? std::optional(value) : std::nullopt;
}
