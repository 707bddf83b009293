// What the program calls of the system's sockets: TCP over IPv4. Its names are the C
// library's too, so they have a namespace of their own. Calls give -1 when they fail, and
// `Errno` then tells why.
#pragma once

#include <cstdint>
#include <optional>

namespace bsdsocket {

// Every other call needs the open library. Here opening it can't fail.
enum class library { open, missing, without_interface };
library OpenLibrary(std::uint32_t version);
void CloseLibrary();

// The errors that somebody looks for. Their numbers are the library's own: they needn't be those of <cerrno>.
enum class error { in_progress, would_block, interrupted, other };
error Errno();

// The first address of a host, found by its name.
std::optional<std::uint32_t> gethostbyname(const char* name);

std::int32_t socket();
std::int32_t connect(std::int32_t socket, std::uint32_t address, std::uint16_t port);
std::int32_t send(std::int32_t socket, const void* data, std::uint32_t length);
// MSG_PEEK: the bytes stay where they are, for the next call.
enum class take { bytes, nothing };
std::int32_t recv(std::int32_t socket, void* buffer, std::uint32_t length, take what = take::bytes);
std::int32_t CloseSocket(std::int32_t socket);

// FIONBIO: whether calls on the socket return at once, also when they would have to wait.
std::int32_t IoctlSocket(std::int32_t socket, bool non_blocking);
// SO_ERROR: takes the error that waits at the socket, 0 when there is none.
std::int32_t getsockopt(std::int32_t socket, std::int32_t* waiting);
// TCP_NODELAY: a small piece leaves at once, also when the peer hasn't acknowledged the last.
std::int32_t setsockopt(std::int32_t socket, bool no_delay);

// Waits until the socket can be read (or written), or its peer has gone: 1; 0 when the time
// ran out. Ctrl-C fails with `interrupted`, but only where there was something to wait for.
enum class ready_for { reading, writing };
std::int32_t WaitSelect(std::int32_t socket, ready_for purpose, std::uint32_t seconds);

}  // namespace bsdsocket
