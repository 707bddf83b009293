// Tells whether bytes are still the same (FNV-1a). Nothing that somebody may want to forge.
#pragma once

#include "tg_bytes.hpp"

class tg_checksum {
public:
    constexpr void add(tg_bytes_in bytes)
    {
        for (const std::uint8_t byte : bytes)
            value_ = (value_ ^ byte) * 0x01000193;
    }
    constexpr std::uint32_t value() const { return value_; }

private:
    std::uint32_t value_ = 0x811C9DC5;
};

constexpr std::uint32_t tg_checksum_of(tg_bytes_in bytes)
{
    tg_checksum sum;
    sum.add(bytes);
    return sum.value();
}
