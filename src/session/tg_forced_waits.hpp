// Requests that Telegram doesn't want to hear again for a while. FLOOD_WAIT_X concerns a method with what it was asked
// for, so that all others may go.
#pragma once

#include <string_view>
#include <vector>

#include "tg_bytes.hpp"
#include "tg_session_schedule.hpp"

class tg_forced_waits {
public:
    // Any refusal; most of them ask for no pause.
    void note(tg_bytes_in request, std::string_view refusal);
    // Why it would be refused again; empty when its time is over.
    std::string_view reason_against(tg_bytes_in request);

private:
    struct wait {
        std::uint32_t request = 0;  // a sum over it
        tg_plain_text<32> reason;
        tg_countdown rest;
    };
    std::vector<wait> waits_;
};
