#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <ctime>
#include <string>
#include <string_view>
#include <vector>

#include "dos.hpp"
#include "events.hpp"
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

// How the attendant tells that the program didn't start, as shells do.
constexpr int not_started = 127;
constexpr int ended_by_signal = 20;
constexpr unsigned patience_in_seconds = 3;

// Runs in a process of its own between Sorvane and the program. When its patience ends, the
// alarm ends it, and the program becomes a child of the system, which buries it one day.
[[noreturn]] void attend(const std::vector<char*>& words)
{
    // Out of reach of the terminal's Ctrl-C and without Sorvane's files and connections.
    setsid();
    const int nowhere = open("/dev/null", O_RDWR);
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        dup2(nowhere, stream);
    closefrom(STDERR_FILENO + 1);
    for (int signal = 1; signal < NSIG; ++signal)
        std::signal(signal, SIG_DFL);

    pid_t program = 0;
    if (posix_spawnp(&program, words[0], nullptr, nullptr, words.data(), environ) != 0)
        _exit(not_started);
    alarm(patience_in_seconds);
    int status = 0;
    waitpid(program, &status, 0);
    _exit(WIFEXITED(status) ? WEXITSTATUS(status) : ended_by_signal);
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

std::int32_t SystemTags(const char* command, BPTR /*input*/, BPTR /*output*/)
{
    std::vector<std::string> words = words_of(command);
    if (words.empty())
        return -1;
    std::vector<char*> pointers(words.size() + 1);
    std::transform(words.begin(), words.end(), pointers.begin(), [](std::string& word) { return word.data(); });

    const pid_t attendant = fork();
    if (attendant < 0)
        return -1;
    if (attendant == 0)
        attend(pointers);
    int status = 0;
    while (waitpid(attendant, &status, 0) < 0 && errno == EINTR) {
    }
    if (!WIFEXITED(status))
        return WTERMSIG(status) == SIGALRM ? 0 : -1;
    return WEXITSTATUS(status) == not_started ? -1 : WEXITSTATUS(status);
}
