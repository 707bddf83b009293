// What the session does by itself from time to time, and what waits for it.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "tg_mtproto_session.hpp"
#include "tg_platform.hpp"
#include "tg_session_news.hpp"

class tg_countdown {
public:
    void start(std::int64_t seconds)
    {
        begin_ = tg_platform_milliseconds();
        length_ = seconds * 1000;
    }
    void stop() { begin_.reset(); }

    bool is_set() const { return begin_.has_value(); }
    // Time is left. A clock that is put back ends it.
    bool runs() const { return has_begun_within(length_); }
    bool began_within(std::int64_t seconds) const { return has_begun_within(seconds * 1000); }
    // In seconds, while it runs.
    std::int64_t left() const { return (begin_.value_or(0) + length_ - tg_platform_milliseconds() + 999) / 1000; }
    // It was started, and its time has come.
    bool is_due() const { return is_set() && !runs(); }

private:
    bool has_begun_within(std::int64_t milliseconds) const
    {
        const std::int64_t passed = tg_platform_milliseconds() - begin_.value_or(0);
        return is_set() && passed >= 0 && passed < milliseconds;
    }

    std::optional<std::int64_t> begin_;
    std::int64_t length_ = 0;
};

// Chats that wrote and aren't in the list.
struct tg_new_chats {
    tg_unheard_messages waiting;  // what they wrote
    // One that was asked for and isn't at the top of the list would be asked for again and again.
    std::vector<tg_peer> asked;
};

struct tg_session_schedule {
    std::uint32_t began = 0;  // by the service's clock
    std::uint32_t polls = 0;
    std::uint32_t read_mark_polls = 0;
    bool catches_up = true;                // a console's user can do without
    std::uint32_t difference_slice = 100;  // events in each answer; fewer where they were too large to read
    tg_countdown drafts_pause;             // before those are saved that Telegram didn't take
    tg_new_chats new_chats;
};
