/*
 * Puts time-outs and the user's break around the platform's TCP calls. A connect closes what the
 * connection held and hands the whole time-out down, while sends and receives are cut into short
 * waits, between which a break is looked for. A transfer on something not connected gives `closed`
 * without asking the platform. The time-out and the break check are shared by all connections, so
 * a change to them touches each later call.
 */
#include "tg_net.hpp"

#include <algorithm>
#include <array>
#include <charconv>

#include "tg_platform.hpp"
#include "tg_platform_tcp.hpp"
#include "tg_status_word.hpp"

namespace {

constexpr std::uint32_t longest_time_out = 3600;
constexpr std::uint32_t default_tries = 30;

tg_net_break_check break_check = nullptr;
std::uint32_t time_out = 0;

// 0 for what is no port. Letters behind the number don't matter.
std::uint16_t port_number(std::string_view text)
{
    // Stays 0 when the text doesn't begin with a digit or the number is above 65,535: "443/tcp"
    // gives 443, "70000" gives 0.
    std::uint16_t port = 0;
    std::from_chars(text.data(), text.data() + text.size(), port);
    return port;
}

// Short waits in a row, so that the user can end them: one of a second each, except that a
// time-out of one or two seconds is a single wait.
template <class function>
tg_net_status in_tries(tg_net_reason& reason, function transfer)
{
    const bool single = time_out == 1 || time_out == 2;
    // A time-out of 2 makes one wait of two seconds, 5 makes five of one second, and 0 makes
    // thirty.
    const std::uint32_t tries = single ? 1 : time_out == 0 ? default_tries : time_out;
    const std::uint32_t seconds = single ? time_out : 1;
    for (std::uint32_t done = 1;; ++done) {
        reason.clear();
        const tg_net_status status = transfer(seconds);
        if (status != tg_net_status::timeout || done == tries)
            return status;
        // Where more than one try is allowed, the first wait that times out is followed by a
        // second, break or not. After that a break ends the row, and the caller still sees
        // `timeout`.
        if (done > 1 && tg_net_break_requested())
            return status;
    }
}

}  // namespace

const char* tg_net_status_name(tg_net_status status)
{
    // In the order of tg_net_status; a new status needs its word at the same place.
    static constexpr std::array words{"ok",          "invalid-argument", "resolve-failed", "connect-failed",
                                      "send-failed", "recv-failed",      "closed",         "unsupported",
                                      "timeout"};
    return tg_status_word(std::span(words), status);
}

tg_net_connection::~tg_net_connection()
{
    tg_net_close(*this);
}

void tg_net_set_break_check(tg_net_break_check check)
{
    break_check = check;
}

bool tg_net_break_requested()
{
    return tg_platform_break_pending() || (break_check != nullptr && break_check() != 0);
}

std::uint32_t tg_net_set_connect_timeout_seconds(std::uint32_t seconds)
{
    // 5,000 becomes 3,600, and the caller gets back what is really in force.
    time_out = std::min(seconds, longest_time_out);
    return time_out;
}

std::uint32_t tg_net_connect_timeout_seconds()
{
    return time_out;
}

tg_net_status tg_net_connect(tg_net_connection& connection, std::string_view host, std::string_view port,
                             tg_net_reason& reason)
{
    reason.clear();
    if (host.empty() || port.empty())
        return tg_net_status::invalid_argument;
    // The old socket goes before the port is looked at, so a port such as "0" leaves the
    // connection closed.
    tg_net_close(connection);
    if (tg_net_break_requested()) {
        // The status is that of any failed connect; just the reason tells that it was the user.
        reason = "stopped by the user";
        return tg_net_status::connect_failed;
    }
    const std::uint16_t number = port_number(port);
    if (number == 0)
        return tg_net_status::invalid_argument;
    return tg_platform_tcp_connect(connection, host, number, time_out, reason);
}

tg_net_status tg_net_send(tg_net_connection& connection, tg_bytes_in data, std::uint32_t& sent, tg_net_reason& reason)
{
    sent = 0;
    reason.clear();
    if (data.empty())
        return tg_net_status::invalid_argument;
    if (!connection.connected)
        return tg_net_status::closed;
    return in_tries(
        reason, [&](std::uint32_t seconds) { return tg_platform_tcp_send(connection, data, sent, seconds, reason); });
}

tg_net_status tg_net_recv(tg_net_connection& connection, tg_bytes_out buffer, std::uint32_t& received,
                          tg_net_reason& reason)
{
    received = 0;
    reason.clear();
    if (buffer.empty())
        return tg_net_status::invalid_argument;
    if (!connection.connected)
        return tg_net_status::closed;
    return in_tries(reason, [&](std::uint32_t seconds) {
        const tg_net_status status = tg_platform_tcp_recv(connection, buffer, received, seconds, reason);
        // Counted in each try, so a row that a break cuts short has added just the seconds waited.
        // Anything but a time-out starts again at 0, an error or the peer's end too.
        connection.silence = status == tg_net_status::timeout ? connection.silence + seconds : 0;
        connection.received += received;
        return status;
    });
}

tg_net_readable tg_net_poll_readable(tg_net_connection& connection, tg_net_reason& reason, std::uint32_t seconds)
{
    reason.clear();
    const tg_net_readable found = tg_platform_tcp_poll_readable(connection, seconds, reason);
    // A poll without waiting adds 0. Finding something readable doesn't reset the count; that is
    // left to tg_net_recv.
    if (found == tg_net_readable::no)
        connection.silence += seconds;
    return found;
}

bool tg_net_has_ended(tg_net_connection& connection)
{
    tg_net_reason reason;
    const tg_net_readable readable = tg_net_poll_readable(connection, reason);
    // A closed peer counts as readable, so readable without a byte means the end. While bytes
    // still wait this is false, and the caller can fetch them first.
    return readable == tg_net_readable::failed ||
           (readable == tg_net_readable::yes && !tg_platform_tcp_has_bytes(connection));
}

void tg_net_close(tg_net_connection& connection)
{
    // Must stand a connection without a socket: tg_net_connect calls it for a fresh one, and the
    // destructor again after an explicit close.
    tg_platform_tcp_close(connection);
    connection.socket = -1;
}

tg_net_status tg_net_tcp_probe(std::string_view host, std::string_view port, tg_net_reason& reason)
{
    tg_net_connection connection;
    // The destructor closes the connection on return, whatever the status.
    return tg_net_connect(connection, host, port, reason);
}
