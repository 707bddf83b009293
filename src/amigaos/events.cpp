#include "events.hpp"

#include <algorithm>
#include <array>
#include <csignal>
#include <ctime>
#include <vector>

#include "signals.hpp"

namespace host {
namespace {

std::vector<event_source*>& sources()
{
    static auto& all = *new std::vector<event_source*>;
    return all;
}

clock*& chosen_clock()
{
    static clock& of_the_host = *new clock;
    static clock* chosen = &of_the_host;
    return chosen;
}

timespec rest_until(moment end)
{
    using namespace std::chrono;
    const auto rest = std::max(duration_cast<nanoseconds>(end - now()), nanoseconds::zero());
    const auto whole = duration_cast<seconds>(rest);
    timespec time{};
    time.tv_sec = static_cast<std::time_t>(whole.count());
    time.tv_nsec = static_cast<decltype(time.tv_nsec)>((rest - whole).count());
    return time;
}

std::optional<moment> sooner(std::optional<moment> one, std::optional<moment> other)
{
    return one && other ? std::min(*one, *other) : one ? one : other;
}

// The signals that tell the waiting program something: Ctrl-C, and what happens to its terminal.
constexpr std::array telling{SIGINT, SIGHUP, SIGWINCH, SIGCONT};

// Keeps them back while it exists. `clock::sleep` lets them in, so that none slips in between a
// test and the sleep.
class held_signals {
public:
    held_signals()
    {
        sigset_t held;
        sigemptyset(&held);
        for (const int signal : telling)
            sigaddset(&held, signal);
        sigprocmask(SIG_BLOCK, &held, &before_);
    }
    held_signals(const held_signals&) = delete;
    held_signals& operator=(const held_signals&) = delete;
    ~held_signals() { sigprocmask(SIG_SETMASK, &before_, nullptr); }

private:
    sigset_t before_{};
};

// True when the descriptor is ready.
bool sleep_once(int descriptor, short events, std::optional<moment> limit)
{
    std::vector<pollfd> watched{{descriptor, events, 0}};
    std::optional<moment> next;
    for (const event_source* const source : sources()) {
        if (source->descriptor() >= 0)
            watched.push_back({source->descriptor(), POLLIN, 0});
        next = sooner(next, source->next());
    }
    the_clock().sleep({watched, limit, next});
    return watched.front().revents != 0;
}

}  // namespace

void add_source(event_source& source)
{
    sources().push_back(&source);
}

void remove_source(event_source& source)
{
    std::erase(sources(), &source);
}

void serve_sources()
{
    static bool is_serving = false;
    if (is_serving)
        return;
    is_serving = true;
    for (std::size_t index = 0; index < sources().size();) {
        event_source* const source = sources()[index];
        source->serve();
        // It may have added some or removed some, itself too. The next one has its place then.
        if (index < sources().size() && sources()[index] == source)
            ++index;
    }
    is_serving = false;
}

void wait_until(const std::function<bool()>& holds)
{
    const held_signals held;
    for (serve_sources(); !holds(); serve_sources())
        sleep_once(-1, 0, std::nullopt);
}

wait_end wait_for(int descriptor, short events, std::optional<std::chrono::microseconds> limit, bool (*told)())
{
    const std::optional<moment> end = limit ? std::optional(now() + *limit) : std::nullopt;
    const held_signals held;
    while (!break_pending()) {
        serve_sources();
        if ((told != nullptr && told()) || sleep_once(descriptor, events, end))
            return wait_end::ready;
        if (end && now() >= *end)
            return wait_end::time_out;
    }
    return wait_end::ctrl_c;
}

std::chrono::system_clock::time_point clock::date()
{
    // The clock of `time`. The precise one is a few milliseconds ahead of it, sometimes in the next second.
    timespec utc{};
    clock_gettime(CLOCK_REALTIME_COARSE, &utc);
    const auto since_1970 = std::chrono::seconds(utc.tv_sec) + std::chrono::nanoseconds(utc.tv_nsec);
    return std::chrono::time_point_cast<std::chrono::system_clock::duration>(
        std::chrono::sys_time<std::chrono::nanoseconds>(since_1970));
}

void clock::sleep(const nap& wanted)
{
    sigset_t open;
    sigprocmask(SIG_BLOCK, nullptr, &open);
    for (const int signal : telling)
        sigdelset(&open, signal);
    const std::optional<moment> end = sooner(wanted.limit, wanted.next);
    const timespec rest = end ? rest_until(*end) : timespec{};
    if (ppoll(wanted.watched.data(), wanted.watched.size(), end ? &rest : nullptr, &open) > 0)
        return;
    // What it says after a signal isn't to be believed.
    for (pollfd& one : wanted.watched)
        one.revents = 0;
}

clock& the_clock()
{
    return *chosen_clock();
}

void set_clock(clock& another)
{
    chosen_clock() = &another;
}

}  // namespace host
