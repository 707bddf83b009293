// What can happen while the program waits: a key, a message of a script, a timer that runs out.
// Each place where such things come from is a source. `Wait`, `Delay`, the network's tries and
// the terminal's input all wait in `wait_for` (signals.hpp), which serves the sources.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

namespace host {

using moment = std::chrono::steady_clock::time_point;

// The clock that timers, ticks and time-outs go by. A script sets one of its own.
moment now();
void set_clock(moment (*clock)());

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

void add_source(event_source& source);
void remove_source(event_source& source);
// All of them, once.
void serve_sources();

// Raises signals of the program, as another task would.
void signal(std::uint32_t signals);

}  // namespace host
