#include "timer.hpp"

#include <ctime>

bool OpenTimerDevice()
{
    return true;
}

void CloseTimerDevice() {}

void ReadEClock(EClockVal* now)
{
    timespec time{};
    clock_gettime(CLOCK_MONOTONIC, &time);
    const std::uint64_t ticks =
        static_cast<std::uint64_t>(time.tv_sec) * 1'000'000'000 + static_cast<std::uint64_t>(time.tv_nsec);
    now->ev_hi = static_cast<std::uint32_t>(ticks >> 32);
    now->ev_lo = static_cast<std::uint32_t>(ticks);
}
