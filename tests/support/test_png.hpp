// Pictures that a person can look at.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

// Three bytes for a pixel: red, green, blue.
std::string png_of(std::size_t width, std::size_t height, std::span<const std::uint8_t> rgb);
