// What can happen while the program waits: a key, a message of a script, a timer that runs out.
// Each place where such things come from is a source. `Wait` and `WaitIO` wait in `wait_until`;
// `Delay`, the network's tries and the terminal's input wait in `wait_for` (signals.hpp). Both serve
// the sources.
#pragma once

#include <poll.h>

#include <chrono>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>

namespace host {

using moment = std::chrono::steady_clock::time_point;

class event_source {
public:
    // Puts what has happened into the ports that it is for, and shows what was painted. It
    // doesn't wait. It may be called from inside any call of the system, but not from itself.
    virtual void serve() = 0;
    // Becomes readable when something happens; -1 when only asking tells.
    virtual int descriptor() const { return -1; }
    // When it wants to be served next, whatever happens.
    virtual std::optional<moment> next() const { return {}; }

protected:
    ~event_source() = default;
};

// They are served in the order in which they came: one that reads what another has put into a port
// comes after it.
void add_source(event_source& source);
void remove_source(event_source& source);
// All of them, once.
void serve_sources();

// Waits until the condition holds. The sources are served before each look at it.
void wait_until(const std::function<bool()>& holds);

// Raises signals of the program, as another task would. Any thread may call it.
void signal(std::uint32_t signals);

// --- time ---

// One sleep of the waiting program.
struct nap {
    // The first is what the program waits for, with -1 when that is only time or a message. The
    // others are the sources'.
    std::span<pollfd> watched;
    std::optional<moment> limit;  // when the program goes on in any case
    std::optional<moment> next;   // when a source wants to be served
};

// The clock that timers, ticks and time-outs go by, and how it passes. This one is the host's. A
// script has another one, where a minute takes no time.
class clock {
public:
    virtual ~clock() = default;

    virtual moment now() { return std::chrono::steady_clock::now(); }
    virtual std::chrono::system_clock::time_point date();
    // Ends when something watched is ready, at one of the two moments, or sooner.
    virtual void sleep(const nap& wanted);
};

clock& the_clock();
// It must last. Until somebody calls this, it is the host's.
void set_clock(clock& another);

inline moment now()
{
    return the_clock().now();
}

}  // namespace host
