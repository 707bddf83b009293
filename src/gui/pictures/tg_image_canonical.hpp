// Decoded pictures in files (".pgc"), so that a photo is decoded only once.
#pragma once

#include <cstdio>

#include "tg_image.hpp"

// Sides of up to 4,096 pixels. An old file is replaced whole or not at all.
[[nodiscard]] bool tg_image_canonical_cache_write(const char* path, tg_image_in image);

// Whether the open file is whole and holds a picture of this size. It is then at the first pixel.
[[nodiscard]] bool tg_image_canonical_cache_prepare(std::FILE* file, tg_image_size size);
// False for a picture of another size too.
[[nodiscard]] bool tg_image_canonical_cache_read(const char* path, tg_image_out image);
