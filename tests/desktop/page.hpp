// What a window says, for a user who reads it.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "surface.hpp"

// The texts of a picture as lines from the top, in UTF-8.
std::vector<std::string> lines_of(const host::surface& picture);

// Where a text stands: one that was drawn as a whole, the last one of several; else the first
// that has it somewhere.
std::optional<host::area> find_text(const host::surface& picture, std::string_view text);

// The whole of it, as a file.
std::string png_of(const host::surface& picture);
