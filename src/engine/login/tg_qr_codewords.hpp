// What a QR code says, as the row of bytes that its modules are drawn from: the text in its
// frame, and behind it what repairs it when a part can't be read.
#pragma once

#include <array>
#include <cstddef>
#include <optional>

#include "tg_bytes.hpp"

// How a version divides its codewords at error-correction level M.
struct tg_qr_division {
    std::size_t total;   // codewords of all blocks
    std::size_t blocks;  // each is repaired by itself
    std::size_t repair;  // codewords that each block has for that

    constexpr std::size_t data() const { return total - blocks * repair; }
};

inline constexpr int tg_qr_largest_version = 10;

// Indexed by the version, from 1.
inline constexpr std::array<tg_qr_division, tg_qr_largest_version + 1> tg_qr_divisions{{
    {0, 0, 0},
    {26, 1, 10},
    {44, 1, 16},
    {70, 1, 26},
    {100, 2, 18},
    {134, 2, 24},
    {172, 4, 16},
    {196, 4, 18},
    {242, 4, 22},
    {292, 5, 22},
    {346, 5, 26},
}};

constexpr const tg_qr_division& tg_qr_division_of(int version)
{
    return tg_qr_divisions[static_cast<std::size_t>(version)];
}

using tg_qr_codewords = std::array<std::uint8_t, tg_qr_divisions.back().total>;

// The smallest version that holds so many bytes.
std::optional<int> tg_qr_version_for(std::size_t length);

// As many codewords as the version has, in the order in which they are drawn.
tg_qr_codewords tg_qr_codewords_of(tg_bytes_in data, int version);
