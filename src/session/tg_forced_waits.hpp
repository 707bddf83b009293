// Requests that Telegram doesn't want to hear again for a while. FLOOD_WAIT_X concerns a method with the chat that it
// was asked about, or else with all that it was asked for, so that others may go.
#pragma once

#include <cstdint>
#include <optional>
#include <type_traits>
#include <vector>

#include "tg_countdown.hpp"
#include "tg_peer.hpp"

// The chat among a request's arguments; nobody when there is none.
inline tg_peer tg_asked_chat()
{
    return {};
}
template <class first, class... others>
tg_peer tg_asked_chat(const first& argument, const others&... arguments)
{
    if constexpr (std::is_same_v<first, tg_input_peer>)
        return argument;
    else if constexpr (std::is_same_v<first, tg_input_channel>)
        return {tg_peer_kind::channel, argument.id};
    else
        return tg_asked_chat(arguments...);
}

class tg_forced_waits {
public:
    void note(tg_bytes_in request, const tg_peer& chat, std::uint32_t seconds);
    // For how many seconds more it would be refused; nothing when it may go.
    std::optional<std::int64_t> rest_of(tg_bytes_in request, const tg_peer& chat);

private:
    struct wait {
        std::uint32_t request = 0;  // its constructor, or without a chat a sum over all of it
        tg_peer chat;
        tg_countdown rest;
    };
    std::vector<wait> waits_;
};
