// Whether a file can be sent as a photo: a whole JPEG or PNG, and a PNG of a fitting size. The
// service would say so too, but only after the upload.
#pragma once

#include <cstdio>
#include <string_view>

struct tg_photo_check {
    const char* refusal = nullptr;    // for the user; null for a good photo
    std::string_view extension = {};  // that of its format, with the dot
};
// The file is rewound afterwards.
tg_photo_check tg_check_photo(std::FILE* file);
