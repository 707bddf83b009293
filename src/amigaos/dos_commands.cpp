#include <chrono>
#include <ctime>
#include <string>
#include <string_view>
#include <vector>

#include "dos.hpp"
#include "events.hpp"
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
    using namespace std::chrono;
    constexpr std::int64_t day = 86400;
    const auto since_1970 = host::the_clock().date().time_since_epoch();
    const auto whole = floor<seconds>(since_1970);
    const std::time_t utc = whole.count();
    tm local{};
    localtime_r(&utc, &local);
    const std::int64_t seconds_here = utc + local.tm_gmtoff - seconds_from_1970_to_1978;
    now->ds_Days = static_cast<std::int32_t>(seconds_here / day);
    now->ds_Minute = static_cast<std::int32_t>(seconds_here % day / 60);
    now->ds_Tick =
        static_cast<std::int32_t>(seconds_here % 60 * ticks_per_second +
                                  duration_cast<microseconds>(since_1970 - whole).count() / microseconds_per_tick);
    return now;
}

void Delay(std::uint32_t ticks)
{
    host::wait_for(-1, 0, std::chrono::microseconds(ticks * microseconds_per_tick));
}

std::int32_t SystemTags(const char* command, BPTR input, BPTR output, const CommandTags& tags)
{
    if (!tags.SYS_Asynch)
        return host::run_program(words_of(command));
    const std::int32_t result = host::run_program(words_of(command), 0);
    if (result >= 0) {
        Close(input);
        Close(output);
    }
    return result;
}
