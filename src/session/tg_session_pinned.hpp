// The open chat's pinned messages, which the bar above its messages shows one by one.
#pragma once

#include <cstdint>
#include <vector>

#include "tg_text.hpp"

struct tg_pinned_message {
    std::uint32_t id = 0;
    tg_display_text<256> text = {};
};

struct tg_session_pinned {
    std::vector<tg_pinned_message> messages;  // the newest first, up to fifty
    std::size_t older = 0;                    // so many more are behind them
    std::size_t shown = 0;                    // its place among them

    // Telegram's search, which lists them, is late: what was pinned or unpinned since.
    tg_pinned_message wanted;
    std::uint32_t gone = 0;

    std::size_t count() const { return messages.size() + older; }
    // Behind the last one when it isn't among them.
    std::size_t place_of(std::uint32_t id) const;
    // It isn't pinned any more, or isn't there.
    void drop(std::uint32_t id);
};
