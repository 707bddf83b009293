// How long no byte has arrived. Slow answers come in pieces, and as long as they do, somebody is
// there.
#pragma once

#include <cstdint>
#include <ctime>

#include "tg_mtproto_transport.hpp"

class tg_mtproto_silence {
public:
    // On all connections, or by another count of bytes, which has to outlast this.
    explicit tg_mtproto_silence(std::int64_t now = std::time(nullptr),
                                const std::uint32_t& received = tg_mtproto_rx_progress)
        : received_(&received), before_(received), last_heard_(now)
    {
    }

    bool lasts(std::uint32_t seconds, std::int64_t now = std::time(nullptr))
    {
        // A clock that was put back would make the silence endless.
        if (before_ != *received_ || last_heard_ > now) {
            before_ = *received_;
            last_heard_ = now;
        }
        return now - last_heard_ >= seconds;
    }

private:
    const std::uint32_t* received_;
    std::uint32_t before_;
    std::int64_t last_heard_;
};
