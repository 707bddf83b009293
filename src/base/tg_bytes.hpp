// Numbers in bytes, with the byte order written out: the program runs on a big-endian
// processor and talks to a little-endian service.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

using tg_bytes_in = std::span<const std::uint8_t>;
using tg_bytes_out = std::span<std::uint8_t>;

template <class number>
constexpr number tg_load_big(const std::uint8_t* from)
{
    number value = 0;
    for (std::size_t i = 0; i < sizeof(number); ++i)
        value = static_cast<number>((static_cast<std::uint64_t>(value) << 8) | from[i]);
    return value;
}

template <class number>
constexpr number tg_load_little(const std::uint8_t* from)
{
    number value = 0;
    for (std::size_t i = sizeof(number); i-- > 0;)
        value = static_cast<number>((static_cast<std::uint64_t>(value) << 8) | from[i]);
    return value;
}

template <class number>
constexpr void tg_store_big(std::uint8_t* to, number value)
{
    for (std::size_t i = 0; i < sizeof(number); ++i)
        to[i] = static_cast<std::uint8_t>(static_cast<std::uint64_t>(value) >> (8 * (sizeof(number) - 1 - i)));
}

template <class number>
constexpr void tg_store_little(std::uint8_t* to, number value)
{
    for (std::size_t i = 0; i < sizeof(number); ++i)
        to[i] = static_cast<std::uint8_t>(static_cast<std::uint64_t>(value) >> (8 * i));
}

inline tg_bytes_in tg_bytes_of(std::string_view text)
{
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

inline std::string_view tg_text_of(tg_bytes_in bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
