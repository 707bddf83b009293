// A pause, or how long something holds.
//
//   pause.start(30);
//   if (!pause.runs())
//       ask(session);
#pragma once

#include <cstdint>
#include <optional>

#include "tg_platform.hpp"

class tg_countdown {
public:
    tg_countdown() = default;
    explicit tg_countdown(std::int64_t seconds) { start(seconds); }

    void start(std::int64_t seconds)
    {
        begin_ = tg_platform_milliseconds();
        length_ = seconds;
    }
    void stop() { begin_.reset(); }

    bool is_set() const { return begin_.has_value(); }
    // Time is left. A clock that is put back ends it.
    bool runs() const { return began_within(length_); }
    bool began_within(std::int64_t seconds) const
    {
        const std::int64_t passed = tg_platform_milliseconds() - begin_.value_or(0);
        return is_set() && passed >= 0 && passed < seconds * 1000;
    }
    // In seconds, while it runs.
    std::int64_t left() const
    {
        return (begin_.value_or(0) + length_ * 1000 - tg_platform_milliseconds() + 999) / 1000;
    }
    // It was started, and its time has come.
    bool is_due() const { return is_set() && !runs(); }

private:
    std::optional<std::int64_t> begin_;
    std::int64_t length_ = 0;
};
