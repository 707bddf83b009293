/*
 * Splits the host clock's time into seconds and microseconds, and judges by two such pairs whether
 * two clicks belong together.
 */
#include "events.hpp"
#include "intuition.hpp"

void CurrentTime(std::uint32_t* seconds, std::uint32_t* micros)
{
    using namespace std::chrono;
    const auto time = host::the_clock().date().time_since_epoch();
    const auto whole = floor<std::chrono::seconds>(time);
    *seconds = static_cast<std::uint32_t>(whole.count());
    *micros = static_cast<std::uint32_t>(duration_cast<microseconds>(time - whole).count());
}

bool DoubleClick(std::uint32_t first_seconds, std::uint32_t first_micros, std::uint32_t second_seconds,
                 std::uint32_t second_micros)
{
    constexpr std::int64_t million = 1'000'000;
    constexpr std::int64_t longest = million / 2;
    const std::int64_t first = first_seconds * million + first_micros;
    const std::int64_t second = second_seconds * million + second_micros;
    // From 10 s 900000 to 11 s 300000 it is 400000, a double click. Exactly 500000 still is one, a
    // second click before the first isn't.
    return second >= first && second - first <= longest;
}
