// A place on the earth: as people type it, as the program shows it, and as doubles on the wire.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_text.hpp"

// In millionths of a degree, north and east being positive.
struct tg_location {
    std::int32_t latitude = 0;
    std::int32_t longitude = 0;

    // Latitudes go up to 90 degrees, longitudes up to 180.
    bool is_on_earth() const;
    bool operator==(const tg_location&) const = default;
};

// "52.5200, 13.4050", "52.52;13.405" or "52.52 13.405". Nothing for any other text.
std::optional<tg_location> tg_mtproto_parse_coordinates(std::string_view text);
// "52.52000, 13.40500"
tg_plain_text<24> tg_mtproto_format_coordinates(const tg_location& location);

// An angle and the bits of the double that stands for it. Bits that stand for none give 0.
std::uint64_t tg_mtproto_double_from_micro(std::int32_t micro_degrees);
std::int32_t tg_mtproto_double_to_micro(std::uint64_t bits);
