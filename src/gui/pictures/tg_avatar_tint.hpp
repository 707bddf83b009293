// Pictures on a screen with few colours: which of its colours come nearest to a picture's.
//
// Among many colours the nearest one is told by red, green and blue. Among few, the tint matters
// more than the brightness, or else a face turns green.
#pragma once

#include <array>
#include <optional>
#include <span>

#include "tg_image.hpp"

struct tg_avatar_match {
    std::size_t index;
    std::uint32_t distance;
};

// The first of the nearest ones; none for no colours.
std::optional<tg_avatar_match> tg_avatar_nearest(tg_rgb colour, std::span<const tg_rgb> palette);

std::uint32_t tg_avatar_tint_distance(tg_rgb one, tg_rgb other);

// With flags, only the colours whose flag is set are looked at.
std::optional<tg_avatar_match> tg_avatar_nearest_tint(tg_rgb colour, std::span<const tg_rgb> tints,
                                                      std::span<const bool> allowed = {});

struct tg_avatar_tint_pair {
    std::size_t first;
    std::size_t second;
    std::uint32_t distance;
};

// The two colours that come nearest to a colour when every other pixel has one of them. They are
// chosen from the `candidates` nearest ones, which are eight at most.
std::optional<tg_avatar_tint_pair> tg_avatar_best_tint_pair(tg_rgb colour, std::span<const tg_rgb> tints,
                                                            std::span<const bool> allowed, std::size_t candidates);

// A colour, and how many pixels have it.
struct tg_avatar_tint {
    tg_rgb colour;
    std::uint32_t weight = 0;
};

inline constexpr std::size_t tg_avatar_most_tints = 256;
inline constexpr std::size_t tg_avatar_most_groups = 64;

struct tg_avatar_tint_grouping {
    std::array<tg_avatar_tint, tg_avatar_most_groups> groups{};  // the heaviest first
    std::size_t count = 0;
    // The group of each colour; none for one without pixels.
    std::array<std::optional<std::uint8_t>, tg_avatar_most_tints> group_of{};
};

// Puts colours together whose distance is below the threshold, as long as there may be more groups.
tg_avatar_tint_grouping tg_avatar_tint_groups(std::span<const tg_avatar_tint> tints, std::uint32_t threshold,
                                              std::size_t most_groups);
