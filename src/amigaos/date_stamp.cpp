/*
 * Turns a point in time into days, minutes and ticks since 1978, in local time.
 */
#include "date_stamp.hpp"

#include <ctime>

DateStamp_t host::stamp_of(std::chrono::system_clock::time_point date)
{
    using namespace std::chrono;
    constexpr std::int64_t seconds_from_1970_to_1978 = 252460800;
    constexpr std::int64_t day = 86400;
    const auto whole = floor<seconds>(date);
    const std::time_t utc = whole.time_since_epoch().count();
    tm local{};
    localtime_r(&utc, &local);
    // The zone's offset goes in before the division, so that days change at local midnight.
    const std::int64_t seconds_here = utc + local.tm_gmtoff - seconds_from_1970_to_1978;
    // Since `whole` is rounded down, the rest is never negative: half a second gives 500000 /
    // 20000 = 25 ticks.
    const std::int64_t ticks = duration_cast<microseconds>(date - whole).count() / microseconds_per_tick;
    return {static_cast<std::int32_t>(seconds_here / day), static_cast<std::int32_t>(seconds_here % day / 60),
            static_cast<std::int32_t>(seconds_here % 60 * (1'000'000 / microseconds_per_tick) + ticks)};
}
