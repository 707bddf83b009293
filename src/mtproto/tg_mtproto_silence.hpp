// How long no byte has arrived on any connection. Slow answers come in pieces, and as long as
// they do, somebody is there.
#pragma once

#include <cstdint>
#include <ctime>

#include "tg_mtproto_transport.hpp"

class tg_mtproto_silence {
public:
    explicit tg_mtproto_silence(std::int64_t now = std::time(nullptr)) : last_heard_(now) {}

    bool lasts(std::uint32_t seconds, std::int64_t now = std::time(nullptr))
    {
        // A clock that was put back would make the silence endless.
        if (progress_ != tg_mtproto_rx_progress || last_heard_ > now) {
            progress_ = tg_mtproto_rx_progress;
            last_heard_ = now;
        }
        return now - last_heard_ >= seconds;
    }

private:
    std::uint32_t progress_ = tg_mtproto_rx_progress;
    std::int64_t last_heard_;
};
