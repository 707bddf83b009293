#include <chrono>
#include <string>
#include <string_view>
#include <vector>

#include "date_stamp.hpp"
#include "events.hpp"
#include "processes.hpp"
#include "signals.hpp"

namespace {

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
    *now = host::stamp_of(host::the_clock().date());
    return now;
}

void Delay(std::uint32_t ticks)
{
    host::wait_for(-1, 0, std::chrono::microseconds(ticks * host::microseconds_per_tick));
}

std::int32_t SystemTags(const char* command, BPTR /*input*/, BPTR /*output*/)
{
    return host::run_program(words_of(command));
}
