// Versions as people write them: "0.9", "1.2.3".
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_text.hpp"

struct tg_update_version {
    std::uint32_t major = 0;
    std::uint32_t minor = 0;
    std::uint32_t patch = 0;

    auto operator<=>(const tg_update_version&) const = default;
};

// A version at the beginning of a text, whatever follows it.
std::optional<tg_update_version> tg_update_parse(std::string_view text);
tg_plain_text<32> tg_update_format(const tg_update_version& version);

// Looks through an announcement for "Sorvane 0.9" or "Sorvane v0.9", Sorvane being the program's
// name. `newest` becomes what it finds, unless a higher version is there already.
void tg_update_scan(std::string_view text, std::string_view program, std::optional<tg_update_version>& newest);
