#include <chrono>
#include <ctime>
#include <string>
#include <string_view>
#include <vector>

#include "dos.hpp"
#include "processes.hpp"
#include "signals.hpp"

namespace {

constexpr std::int64_t seconds_from_1970_to_1978 = 252460800;
constexpr std::int64_t ticks_per_second = 50;
constexpr std::int64_t microseconds_per_tick = 1'000'000 / ticks_per_second;

std::vector<std::string> words_of(std::string_view command)
{
    std::vector<std::string> words;
    bool quoted = false;
    bool inside = false;
    for (const char letter : command) {
        if (letter == ' ' && !quoted) {
            inside = false;
            continue;
        }
        if (!inside)
            words.emplace_back();
        inside = true;
        if (letter == '"')
            quoted = !quoted;
        else
            words.back() += letter;
    }
    return words;
}

}  // namespace

DateStamp_t* DateStamp(DateStamp_t* now)
{
    constexpr std::int64_t day = 86400;
    // The clock of `time`. The precise one is a few milliseconds ahead of it, sometimes in the next second.
    timespec utc{};
    clock_gettime(CLOCK_REALTIME_COARSE, &utc);
    tm local{};
    localtime_r(&utc.tv_sec, &local);
    const std::int64_t seconds = utc.tv_sec + local.tm_gmtoff - seconds_from_1970_to_1978;
    now->ds_Days = static_cast<std::int32_t>(seconds / day);
    now->ds_Minute = static_cast<std::int32_t>(seconds % day / 60);
    now->ds_Tick =
        static_cast<std::int32_t>(seconds % 60 * ticks_per_second + utc.tv_nsec / 1000 / microseconds_per_tick);
    return now;
}

void Delay(std::uint32_t ticks)
{
    host::wait_for(-1, 0, std::chrono::microseconds(ticks * microseconds_per_tick));
}

std::int32_t SystemTags(const char* command, BPTR /*input*/, BPTR /*output*/)
{
    return host::run_program(words_of(command));
}
