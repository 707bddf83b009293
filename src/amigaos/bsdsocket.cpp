/*
 * Carries the program's socket calls over to the POSIX ones, with addresses and ports in the
 * host's byte order on the caller's side. A socket is a plain file descriptor, which goes from
 * `socket` into the other calls. Failures stay in errno until `Errno` turns them into the few that
 * callers tell apart, so it has to be asked before another call changes errno. Waiting goes
 * through host::wait_for, so that Ctrl-C can end it.
 */
#include "bsdsocket.hpp"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "signals.hpp"

namespace bsdsocket {

library OpenLibrary(std::uint32_t)
{
    return library::open;
}

void CloseLibrary() {}

error Errno()
{
    switch (errno) {
        case EINPROGRESS:
            return error::in_progress;
        case EWOULDBLOCK:
            return error::would_block;
        case EINTR:
            return error::interrupted;
        default:
            return error::other;
    }
}

std::optional<std::uint32_t> gethostbyname(const char* name)
{
    const hostent* const host = ::gethostbyname(name);
    if (host == nullptr || host->h_addrtype != AF_INET || host->h_addr_list[0] == nullptr)
        return std::nullopt;
    std::uint32_t address;
    std::memcpy(&address, host->h_addr_list[0], sizeof address);
    return ntohl(address);
}

std::int32_t socket()
{
    return ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
}

std::int32_t connect(std::int32_t socket, std::uint32_t address, std::uint16_t port)
{
    sockaddr_in to{};
    to.sin_family = AF_INET;
    to.sin_port = htons(port);
    to.sin_addr.s_addr = htonl(address);
    return ::connect(socket, reinterpret_cast<const sockaddr*>(&to), sizeof to);
}

std::int32_t send(std::int32_t socket, const void* data, std::uint32_t length)
{
    // AmigaOS knows no signal for a peer that has gone.
    return static_cast<std::int32_t>(::send(socket, data, length, MSG_NOSIGNAL));
}

std::int32_t recv(std::int32_t socket, void* buffer, std::uint32_t length, take what)
{
    return static_cast<std::int32_t>(::recv(socket, buffer, length, what == take::nothing ? MSG_PEEK : 0));
}

std::int32_t CloseSocket(std::int32_t socket)
{
    return close(socket);
}

std::int32_t IoctlSocket(std::int32_t socket, bool non_blocking)
{
    const int flags = fcntl(socket, F_GETFL);
    // The other flags are read first and kept, since F_SETFL replaces them together.
    return flags < 0 ? -1 : fcntl(socket, F_SETFL, non_blocking ? flags | O_NONBLOCK : flags & ~O_NONBLOCK);
}

std::int32_t getsockopt(std::int32_t socket, std::int32_t* waiting)
{
    socklen_t size = sizeof *waiting;
    return ::getsockopt(socket, SOL_SOCKET, SO_ERROR, waiting, &size);
}

std::int32_t setsockopt(std::int32_t socket, bool no_delay)
{
    const int value = no_delay ? 1 : 0;
    return ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &value, sizeof value);
}

std::int32_t WaitSelect(std::int32_t socket, ready_for purpose, std::uint32_t seconds)
{
    const short events = purpose == ready_for::reading ? POLLIN : POLLOUT;
    pollfd now{socket, events, 0};
    // A look without waiting comes first, so that a socket that is ready already gives 1 even if
    // Ctrl-C was pressed. poll also reports errors and a peer that hung up, without being asked
    // for them.
    if (poll(&now, 1, 0) > 0)
        return 1;
    const host::wait_end end = host::wait_for(socket, events, std::chrono::seconds(seconds));
    if (end == host::wait_end::ctrl_c)
        errno = EINTR;
    return end == host::wait_end::ready ? 1 : end == host::wait_end::time_out ? 0 : -1;
}

}  // namespace bsdsocket
