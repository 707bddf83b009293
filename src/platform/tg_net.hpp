// TCP connections with time-outs and a user's break, one call at a time.
#pragma once

#include <cstdint>
#include <string_view>

#include "tg_bytes.hpp"
#include "tg_text.hpp"

enum class tg_net_status {
    ok,
    invalid_argument,
    resolve_failed,
    connect_failed,
    send_failed,
    recv_failed,
    closed,
    unsupported,
    timeout
};

const char* tg_net_status_name(tg_net_status status);

// A short English reason for a failure; empty when there is none to tell.
using tg_net_reason = tg_plain_text<160>;

// Closes itself when it goes.
struct tg_net_connection {
    std::int32_t socket = -1;
    bool connected = false;
    std::uint32_t received = 0;  // bytes so far; it wraps
    // For how many seconds in a row somebody waited here and no byte came. No clock is asked, since users set theirs.
    std::uint32_t silence = 0;

    tg_net_connection() = default;
    tg_net_connection(const tg_net_connection&) = delete;
    tg_net_connection& operator=(const tg_net_connection&) = delete;
    ~tg_net_connection();
};

// Asked between the seconds of a long wait. Non-zero ends it. It must not use the network.
using tg_net_break_check = int (*)();

void tg_net_set_break_check(tg_net_break_check check);
bool tg_net_break_requested();

// How long a connect, send or receive may wait; 0 stands for the default. At most 3,600.
std::uint32_t tg_net_set_connect_timeout_seconds(std::uint32_t seconds);
std::uint32_t tg_net_connect_timeout_seconds();
// Another time-out until the scope ends.
class [[nodiscard]] tg_net_patience {
public:
    explicit tg_net_patience(std::uint32_t seconds) : before_(tg_net_connect_timeout_seconds())
    {
        tg_net_set_connect_timeout_seconds(seconds);
    }
    tg_net_patience(const tg_net_patience&) = delete;
    tg_net_patience& operator=(const tg_net_patience&) = delete;
    ~tg_net_patience() { tg_net_set_connect_timeout_seconds(before_); }

private:
    std::uint32_t before_;
};

[[nodiscard]] tg_net_status tg_net_connect(tg_net_connection& connection, std::string_view host, std::string_view port,
                                           tg_net_reason& reason);
// One transfer of up to the given bytes; callers repeat it for exact lengths. No failure, and
// not even the peer's end (`closed`), closes the connection: that is the caller's to do.
[[nodiscard]] tg_net_status tg_net_send(tg_net_connection& connection, tg_bytes_in data, std::uint32_t& sent,
                                        tg_net_reason& reason);
[[nodiscard]] tg_net_status tg_net_recv(tg_net_connection& connection, tg_bytes_out buffer, std::uint32_t& received,
                                        tg_net_reason& reason);
// Without waiting, or after so many seconds at most. A peer that closed counts as readable.
enum class tg_net_readable { failed = -1, no, yes };
tg_net_readable tg_net_poll_readable(tg_net_connection& connection, tg_net_reason& reason, std::uint32_t seconds = 0);
// Whether the peer has closed it, and everything that it sent before was received.
bool tg_net_has_ended(tg_net_connection& connection);
void tg_net_close(tg_net_connection& connection);

// Connects and closes again at once.
[[nodiscard]] tg_net_status tg_net_tcp_probe(std::string_view host, std::string_view port, tg_net_reason& reason);
