// Dates as the system counts them.
#pragma once

#include <chrono>

#include "dos.hpp"

namespace host {

inline constexpr std::int64_t microseconds_per_tick = 1'000'000 / 50;

DateStamp_t stamp_of(std::chrono::system_clock::time_point date);

}  // namespace host
