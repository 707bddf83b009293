/*
 * Opens TCP connections over bsdsocket.library, moves bytes through them and closes them. The
 * first connect opens the library, and `library_open` keeps that in mind for later connects and
 * for closing. Waiting for a socket goes through `wait`, which sorts the outcome into ready, in
 * vain or failed. Sockets block as a rule, and `without_blocking` suspends that around a timed
 * connect or a single transfer. A failure comes back as a status with its text in `reason`. A
 * connection must be made before it can send or receive.
 */
#include "tg_platform_tcp.hpp"

#include <algorithm>
#include <charconv>
#include <limits>
#include <optional>

#include "bsdsocket.hpp"
#include "tg_platform_release.hpp"

namespace {

// Shorter time-outs are raised to this: 5 becomes 15, while 40 stays 40. 0 is not raised, since it
// stands for no time-out.
constexpr std::uint32_t least_connect_seconds = 15;

// Set by `open_library` alone and cleared when the library is closed, so that a later connect
// opens it anew.
bool library_open = false;

tg_net_status failed(tg_net_status status, tg_net_reason& reason, std::string_view text)
{
    reason = text;
    return status;
}

// After a failure the flag stays false, so the next connect tries again.
bool open_library(tg_net_reason& reason)
{
    using bsdsocket::library;
    if (library_open)
        return true;
    const library opened = bsdsocket::OpenLibrary(4);
    if (opened == library::missing)
        reason = "could not open bsdsocket.library v4";
    if (opened == library::without_interface)
        reason = "could not get bsdsocket.library interface";
    library_open = opened == library::open;
    return library_open;
}

// Four numbers up to 255 with dots between them.
std::optional<std::uint32_t> dotted_quad(std::string_view host)
{
    std::uint32_t address = 0;
    for (int part = 0; part < 4; ++part) {
        std::uint8_t value = 0;
        const char* const end = host.data() + host.size();
        // The 8-bit target makes `from_chars` refuse 256 and more, and being unsigned it refuses a
        // minus sign too.
        const std::from_chars_result number = std::from_chars(host.data(), end, value);
        // A dot must follow each of the first three numbers and nothing the fourth, so "1.2.3" and
        // "1.2.3.4.5" both fail.
        const bool ends_right = part < 3 ? number.ptr != end && *number.ptr == '.' : number.ptr == end;
        if (number.ec != std::errc() || !ends_right)
            return std::nullopt;
        host.remove_prefix(static_cast<std::size_t>(number.ptr - host.data()) + (part < 3 ? 1 : 0));
        address = address << 8 | value;
    }
    return address;
}

// An address in digits needs no lookup. Any other name is copied to get a C string, and one that
// `append` refuses counts as not found.
std::optional<std::uint32_t> address_of(std::string_view host)
{
    if (const std::optional<std::uint32_t> address = dotted_quad(host))
        return address;
    tg_plain_text<256> name;
    return name.append(host) ? bsdsocket::gethostbyname(name.c_str()) : std::nullopt;
}

// As long as it lives, no call on the socket waits.
class without_blocking {
public:
    explicit without_blocking(std::int32_t socket) : socket_(socket), done_(bsdsocket::IoctlSocket(socket, true) == 0)
    {
    }
    // A copy would turn blocking on again at its own end, while the first guard still counts on it
    // being off.
    without_blocking(const without_blocking&) = delete;
    without_blocking& operator=(const without_blocking&) = delete;
    ~without_blocking()
    {
        // If the switch failed, there is nothing to undo.
        if (done_)
            bsdsocket::IoctlSocket(socket_, false);
    }

private:
    std::int32_t socket_;
    bool done_;
};

using bsdsocket::ready_for;
// `in_vain` stands for a wait that ran out as well as for one that was interrupted.
enum class waited { ready, in_vain, failed };

waited wait(std::int32_t socket, ready_for purpose, std::uint32_t seconds)
{
    const std::int32_t ready = bsdsocket::WaitSelect(socket, purpose, seconds);
    // Callers look for Ctrl-C themselves, so a wait that it cut short is one that found nothing.
    if (ready == 0 || (ready < 0 && bsdsocket::Errno() == bsdsocket::error::interrupted))
        return waited::in_vain;
    return ready > 0 ? waited::ready : waited::failed;
}

// Both give the reason of a failure, or an empty text.
std::string_view await_connection(std::int32_t socket, std::uint32_t tries)
{
    // Steps of a second let a break be noticed during a long wait. An interrupted step counts as a
    // whole one.
    for (std::uint32_t done = 1;; ++done) {
        const waited result = wait(socket, ready_for::writing, 1);
        std::int32_t error = 0;
        // Being writable only means that the attempt is over. The error read from the socket tells
        // whether it succeeded.
        if (result == waited::ready && bsdsocket::getsockopt(socket, &error) == 0 && error == 0)
            return "";
        if (result != waited::in_vain)
            return "socket connect failed";
        if (done == tries)
            return "socket connect timed out";
        // Not asked after the first step, so a break ends the attempt after the second one at the
        // earliest.
        if (done > 1 && tg_net_break_requested())
            return "socket connect stopped";
    }
}

std::string_view connect_socket(std::int32_t socket, std::uint32_t address, std::uint16_t port, std::uint32_t time_out)
{
    // Lives until the function returns, so it also covers `await_connection`. Without a time-out
    // it stays empty, and `connect` itself may block.
    std::optional<without_blocking> guard;
    if (time_out > 0)
        guard.emplace(socket);
    if (bsdsocket::connect(socket, address, port) == 0)
        return "";
    const bsdsocket::error reason = bsdsocket::Errno();
    // With blocking off, "in progress" is the usual answer. An interrupted attempt goes on by
    // itself as well, so both are waited for.
    if (reason != bsdsocket::error::in_progress && reason != bsdsocket::error::interrupted)
        return "socket connect failed";
    // As steps of a second this is some 136 years.
    constexpr std::uint32_t endless = std::numeric_limits<std::uint32_t>::max();
    return await_connection(socket, time_out > 0 ? std::max(time_out, least_connect_seconds) : endless);
}

struct transfer_result {
    // `count` has a meaning only if this is `ready`.
    waited wait;
    std::int32_t count = 0;  // negative when the transfer failed
};

// Waits for the socket and transfers once. A socket that turns out not to be ready after all
// is waited for again.
template <class function>
transfer_result transfer_when_ready(std::int32_t socket, ready_for purpose, std::uint32_t seconds, function transfer)
{
    while (true) {
        // `seconds` limits each wait, not their sum.
        const waited result = wait(socket, purpose, seconds);
        if (result != waited::ready)
            return {result};
        // Should the socket not be ready after all, the transfer returns with `would_block`
        // instead of hanging. The guard ends with each turn, before the next wait.
        const without_blocking guard(socket);
        const std::int32_t count = transfer();
        // `Errno` is asked while the guard still lives, since the guard's own call at its end
        // could change it.
        if (count >= 0 || bsdsocket::Errno() != bsdsocket::error::would_block)
            return {result, count};
    }
}

// As much as one call can count.
std::uint32_t call_length(std::size_t size)
{
    // The calls return a signed 32-bit count, so a longer buffer is cut to 2147483647 bytes.
    return static_cast<std::uint32_t>(std::min<std::size_t>(size, std::numeric_limits<std::int32_t>::max()));
}

}  // namespace

tg_net_status tg_platform_tcp_connect(tg_net_connection& connection, std::string_view host, std::uint16_t port,
                                      std::uint32_t time_out, tg_net_reason& reason)
{
    if (!open_library(reason))
        return tg_net_status::connect_failed;
    const std::optional<std::uint32_t> address = address_of(host);
    if (!address)
        return failed(tg_net_status::resolve_failed, reason, "host lookup failed");
    const std::int32_t socket = bsdsocket::socket();
    if (socket < 0)
        return failed(tg_net_status::connect_failed, reason, "socket open failed");
    const std::string_view failure = connect_socket(socket, *address, port, time_out);
    if (!failure.empty()) {
        // `connection` doesn't know this socket yet, so nobody else could close it.
        bsdsocket::CloseSocket(socket);
        return failed(tg_net_status::connect_failed, reason, failure);
    }
    // An acknowledgement goes out right before the next request, which would have to wait for
    // the peer's delayed answer to it. Where this can't be had, things are only slower.
    bsdsocket::setsockopt(socket, true);
    // Filled in last: a failed connect leaves `connection` as it was.
    connection.socket = socket;
    connection.connected = true;
    return tg_net_status::ok;
}

// One call may send less than all of `data`. `sent` tells how much, and is set only when the
// status is ok; the rest is up to the caller.
tg_net_status tg_platform_tcp_send(tg_net_connection& connection, tg_bytes_in data, std::uint32_t& sent,
                                   std::uint32_t seconds, tg_net_reason& reason)
{
    const transfer_result result = transfer_when_ready(connection.socket, ready_for::writing, seconds, [&] {
        return bsdsocket::send(connection.socket, data.data(), call_length(data.size()));
    });
    if (result.wait == waited::in_vain)
        return failed(tg_net_status::timeout, reason, "socket send timed out");
    if (result.wait == waited::failed)
        return failed(tg_net_status::send_failed, reason, "socket send wait failed");
    if (result.count < 0)
        return failed(tg_net_status::send_failed, reason, "socket send failed");
    sent = static_cast<std::uint32_t>(result.count);
    return tg_net_status::ok;
}

tg_net_status tg_platform_tcp_recv(tg_net_connection& connection, tg_bytes_out buffer, std::uint32_t& received,
                                   std::uint32_t seconds, tg_net_reason& reason)
{
    const transfer_result result = transfer_when_ready(connection.socket, ready_for::reading, seconds, [&] {
        return bsdsocket::recv(connection.socket, buffer.data(), call_length(buffer.size()));
    });
    if (result.wait == waited::in_vain)
        return failed(tg_net_status::timeout, reason, "socket receive timed out");
    if (result.wait == waited::failed || result.count < 0)
        return failed(tg_net_status::recv_failed, reason, "socket receive failed");
    received = static_cast<std::uint32_t>(result.count);
    // After a successful wait, 0 bytes mean that the peer has ended its side. An empty `buffer`
    // would look the same.
    return received > 0 ? tg_net_status::ok : tg_net_status::closed;
}

tg_net_readable tg_platform_tcp_poll_readable(const tg_net_connection& connection, std::uint32_t seconds,
                                              tg_net_reason& reason)
{
    // A closed connection still holds its old socket number, so only `connected` tells whether it
    // may be used.
    if (!connection.connected) {
        reason = "socket is not open";
        return tg_net_readable::failed;
    }
    const waited result = wait(connection.socket, ready_for::reading, seconds);
    if (result == waited::failed) {
        reason = "socket poll failed";
        return tg_net_readable::failed;
    }
    // A wait that Ctrl-C cut short also gives `no`.
    return result == waited::ready ? tg_net_readable::yes : tg_net_readable::no;
}

bool tg_platform_tcp_has_bytes(const tg_net_connection& connection)
{
    // The byte is only looked at and stays for the next receive. Ask after a poll that said `yes`,
    // as the socket blocks otherwise. The peer's end and an error both give false.
    std::uint8_t first = 0;
    return bsdsocket::recv(connection.socket, &first, 1, bsdsocket::take::nothing) > 0;
}

void tg_platform_tcp_close(tg_net_connection& connection)
{
    // Connections that live as long as the program come here after the library's end.
    if (connection.connected && library_open)
        bsdsocket::CloseSocket(connection.socket);
    // With this, a second close does nothing.
    connection.connected = false;
}

void tg_platform_sockets_close()
{
    if (library_open)
        bsdsocket::CloseLibrary();
    library_open = false;
}
