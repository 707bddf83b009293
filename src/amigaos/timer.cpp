/*
 * Keeps a list of running requests with the moments at which they end, and offers itself as an
 * event source. `begin` adds a request, `serve` replies to those whose end has come, and `abort`
 * takes one out before that. Opening and closing have nothing to do here.
 */
#include "timer.hpp"

#include <algorithm>
#include <vector>

#include "events.hpp"

namespace {

constexpr std::int8_t aborted = -2;

struct running {
    host::moment end;
    timerequest* request;
};

class timers final : public host::event_source {
public:
    timers() { host::add_source(*this); }

    void start(timerequest* request)
    {
        const auto time = std::chrono::seconds(request->tv_secs) + std::chrono::microseconds(request->tv_micro);
        running_.push_back({host::now() + time, request});
    }
    void stop(timerequest* request)
    {
        // A request that was already answered is no longer in the list, so stopping it gives no
        // second reply and leaves its `io_Error` alone.
        const auto is_meant = [request](const running& one) { return one.request == request; };
        if (std::erase_if(running_, is_meant) == 0)
            return;
        request->io_Error = aborted;
        request->reply();
    }

    void serve() override
    {
        const host::moment now = host::now();
        std::erase_if(running_, [now](const running& one) {
            const bool has_ended = one.end <= now;
            if (has_ended)
                one.request->reply();
            return has_ended;
        });
    }
    // The earliest end, found by search because the list is in order of starting; nothing when no
    // request runs.
    std::optional<host::moment> next() const override
    {
        const auto first =
            std::min_element(running_.begin(), running_.end(),
                             [](const running& one, const running& other) { return one.end < other.end; });
        return first != running_.end() ? std::optional(first->end) : std::nullopt;
    }

private:
    std::vector<running> running_;
};

timers& device()
{
    // Never destroyed, so that requests can still be stopped while the program's static objects
    // go.
    static auto& only = *new timers;
    return only;
}

}  // namespace

void timerequest::begin()
{
    device().start(this);
}

void timerequest::abort()
{
    device().stop(this);
}

bool OpenDevice(timerequest* /*request*/)
{
    return true;
}

bool OpenTimerDevice()
{
    return true;
}

void CloseTimerDevice() {}

std::uint32_t ReadEClock(EClockVal* now)
{
    const std::chrono::nanoseconds time = host::now().time_since_epoch();
    // Ticks are nanoseconds. Five seconds are 5000000000, which gives 1 in `ev_hi` and 705032704
    // in `ev_lo`.
    const auto ticks = static_cast<std::uint64_t>(time.count());
    now->ev_hi = static_cast<std::uint32_t>(ticks >> 32);
    now->ev_lo = static_cast<std::uint32_t>(ticks);
    return std::chrono::nanoseconds(std::chrono::seconds(1)).count();
}
