// What stands before a JPEG picture's own data: its size, its parts, and the tables to read it by.
#pragma once

#include <optional>

#include "tg_image.hpp"
#include "tg_jpeg_code.hpp"

// Its numbers go into the log.
enum class tg_jpeg_status {
    ok = 0,
    no_memory = 3,
    invalid_argument = 5,  // or a picture that is too large
    damaged = 6,
    unsupported = 7,
    scaling_failed = 8,
};

// The brightness, or one of the two colours, which may have fewer samples.
struct tg_jpeg_component {
    std::uint8_t id = 0;
    // How many blocks of 8 x 8 samples come at a time.
    int across = 1;
    int down = 1;
    // Which tables it uses.
    std::uint8_t steps = 0;
    std::uint8_t first_code = 0;
    std::uint8_t other_code = 0;
};

// What programs leave in a file that tells which colours its components are.
struct tg_jpeg_marks {
    bool is_jfif = false;
    std::optional<std::uint8_t> adobe_colours{};
};

struct tg_jpeg_headers {
    tg_jpeg_marks marks;
    tg_image_size size;
    std::array<tg_jpeg_component, 3> components;
    std::size_t component_count = 0;  // 1 for a grey picture, or else 3
    int restart_interval = 0;         // 0 for none
    // The size of each frequency's steps, in the file's order. All 0 where the file lacks a table.
    std::array<std::array<std::uint8_t, 64>, 4> steps{};
    // For each block's first frequency, and for the others.
    std::array<tg_jpeg_code, 2> first_codes;
    std::array<tg_jpeg_code, 2> other_codes;
    tg_bytes_in data;
};

// Reads up to the picture's data. Only baseline pictures with all components in one scan are
// known, grey or in colour.
[[nodiscard]] tg_jpeg_status tg_jpeg_read_headers(tg_bytes_in file, tg_jpeg_headers& headers);
