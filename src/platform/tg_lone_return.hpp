// Return alone, which cancels a question or gives its default. Pressed twice, or held, it was meant for
// what stood there before.
//
//   tg_lone_return lone_return;
//   do
//       line = read_line();
//   while (line.empty() && !lone_return.is_meant());
#pragma once

#include <cstdint>

#include "tg_platform.hpp"

class tg_lone_return {
public:
    // In milliseconds. The keys of one that is held follow each other faster.
    static constexpr std::int64_t held = 200;
    static constexpr std::int64_t pressed_twice = 500;

    // Made when the user can see what he would answer.
    explicit tg_lone_return(std::int64_t pause = pressed_twice) : pause_(pause) {}

    // For each that comes. Where nobody types, an empty line always is.
    bool is_meant();

private:
    std::int64_t since_ = tg_platform_milliseconds();
    std::int64_t pause_;
};
