/*
 * Runs command lines and serves the clock and delays of dos. SystemTags first looks for a function
 * that set_command has put under exactly this line, and only otherwise splits the line into words
 * and starts a program.
 */
#include <chrono>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "commands.hpp"
#include "date_stamp.hpp"
#include "events.hpp"
#include "processes.hpp"
#include "signals.hpp"

namespace {

std::map<std::string, std::function<std::int32_t()>, std::less<>>& own_commands()
{
    // Never destroyed, so it can still be used while other static objects are torn down.
    static auto& all = *new std::map<std::string, std::function<std::int32_t()>, std::less<>>;
    return all;
}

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
        // Quotes are dropped but keep blanks inside a word: a "b c"d gives the words a and b cd. A
        // pair of quotes with nothing between them gives an empty word.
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

std::int32_t SystemTags(const char* command, BPTR input, BPTR output, const CommandTags& tags)
{
    if (const auto own = own_commands().find(std::string_view(command)); own != own_commands().end())
        return own->second();
    if (!tags.SYS_Asynch)
        return host::run_program(words_of(command));
    const std::int32_t result = host::run_program(words_of(command), 0);
    // The streams pass to the command only when it has started. After a failure they are still
    // open and the caller's to close.
    if (result >= 0) {
        Close(input);
        Close(output);
    }
    return result;
}

void host::set_command(const std::string& line, std::function<std::int32_t()> run)
{
    // Setting the same line again replaces its function.
    own_commands()[line] = std::move(run);
}
