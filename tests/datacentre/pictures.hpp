// Pictures as the service keeps them: JPEG files in several sizes.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "files.hpp"

struct image {
    int width = 0;
    int height = 0;
    std::string pixels = {};  // three bytes each
};

// A view of the sea. Each number has colours of its own.
image paint(int number, int width, int height);
// Nothing when it isn't one.
std::optional<image> read_jpeg(const std::string& file);
std::optional<image> read_png(const std::string& file);

// All sizes of a photo, the smallest first: one without a header, and those that fit into the
// service's boxes up to the original's. A progressive one is the largest alone.
std::vector<picture> photo_sizes(const image& original, bool only_progressive = false);
// The two squares of a profile photo, and the one without a header.
std::vector<picture> profile_sizes(const image& original);
