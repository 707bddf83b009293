#include "public_port.hpp"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>

#include "names.hpp"

namespace host {
namespace {

// Each message is one packet, so that none needs a length.
constexpr int kind = SOCK_SEQPACKET | SOCK_CLOEXEC;
constexpr std::size_t longest = 65536;

// The drawer where the sockets are. A path through its descriptor is always short enough for an
// address, however long the drawer's own is.
class port_drawer {
public:
    port_drawer() : drawer_(open_drawer()) {}

    explicit operator bool() const { return static_cast<bool>(drawer_); }
    void lock() const { flock(drawer_.descriptor(), LOCK_EX); }

    // Nothing for a name that no file can have.
    std::optional<sockaddr_un> address_of(std::string_view name) const
    {
        sockaddr_un address{};
        address.sun_family = AF_UNIX;
        const std::string path = "/proc/self/fd/" + std::to_string(drawer_.descriptor()) + "/port-" + std::string(name);
        if (name.empty() || name.find_first_of(std::string_view("/\0", 2)) != std::string_view::npos ||
            path.size() >= sizeof address.sun_path)
            return std::nullopt;
        std::copy(path.begin(), path.end(), address.sun_path);
        return address;
    }

private:
    static int open_drawer()
    {
        const std::optional<std::string> path = path_of("T:");
        return path ? open(path->c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC) : -1;
    }

    open_file drawer_;
};

const sockaddr* general(const sockaddr_un& address)
{
    return reinterpret_cast<const sockaddr*>(&address);
}

bool is_alive(const sockaddr_un& address)
{
    const open_file caller(socket(AF_UNIX, kind, 0));
    return connect(caller.descriptor(), general(address), sizeof address) == 0;
}

std::optional<std::string> receive(const open_file& socket, int flags)
{
    std::string packet(longest, '\0');
    ssize_t length = 0;
    do
        length = recv(socket.descriptor(), packet.data(), packet.size(), flags);
    while (length < 0 && errno == EINTR);
    if (length < 0)
        return std::nullopt;
    packet.resize(static_cast<std::size_t>(length));
    return packet;
}

bool send_whole(const open_file& socket, std::string_view packet, int flags)
{
    return send(socket.descriptor(), packet.data(), packet.size(), MSG_NOSIGNAL | flags) ==
           static_cast<ssize_t>(packet.size());
}

}  // namespace

open_file::~open_file()
{
    if (descriptor_ >= 0)
        close(descriptor_);
}

open_file call_port(std::string_view name)
{
    const port_drawer drawer;
    const std::optional<sockaddr_un> address = drawer.address_of(name);
    open_file caller(socket(AF_UNIX, kind, 0));
    if (!drawer || !address || connect(caller.descriptor(), general(*address), sizeof *address) != 0)
        return open_file();
    return caller;
}

open_file listen_as(std::string_view name)
{
    const port_drawer drawer;
    const std::optional<sockaddr_un> address = drawer.address_of(name);
    if (!drawer || !address)
        return open_file();
    // Two programs may find the same socket of a dead one at the same moment.
    drawer.lock();
    if (is_alive(*address))
        return open_file();
    unlink(address->sun_path);
    open_file port(socket(AF_UNIX, kind | SOCK_NONBLOCK, 0));
    if (bind(port.descriptor(), general(*address), sizeof *address) != 0 || listen(port.descriptor(), SOMAXCONN) != 0)
        return open_file();
    return port;
}

void forget_port(std::string_view name)
{
    const port_drawer drawer;
    if (const std::optional<sockaddr_un> address = drawer.address_of(name))
        unlink(address->sun_path);
}

open_file accept_caller(const open_file& port)
{
    return open_file(accept4(port.descriptor(), nullptr, nullptr, SOCK_CLOEXEC));
}

// A question ends with a line end, an answer begins with its code: so neither is ever an empty
// packet, which would look like the end of the connection. A result follows behind a line end.

std::optional<port_answer> ask_port(const open_file& port, std::string_view line)
{
    return send_question(port, line) ? take_answer(port) : std::nullopt;
}

bool send_question(const open_file& port, std::string_view line)
{
    return send_whole(port, std::string(line) + '\n', 0);
}

std::optional<port_answer> take_answer(const open_file& port)
{
    const std::optional<std::string> packet = receive(port, 0);
    if (!packet || packet->empty())
        return std::nullopt;
    port_answer answer;
    const std::size_t end = std::min(packet->find('\n'), packet->size());
    std::from_chars(packet->data(), packet->data() + end, answer.code);
    if (end < packet->size())
        answer.result = packet->substr(end + 1);
    return answer;
}

call_state take_question(const open_file& caller, std::string& line)
{
    const std::optional<std::string> packet = receive(caller, MSG_DONTWAIT);
    if (!packet)
        return errno == EAGAIN ? call_state::waits : call_state::gone;
    if (packet->empty())
        return call_state::gone;
    line = packet->substr(0, packet->size() - 1);
    return call_state::asks;
}

void answer(const open_file& caller, const port_answer& text)
{
    // Somebody who only asks and never listens loses answers; the window doesn't wait for him.
    send_whole(caller, std::to_string(text.code) + (text.result ? '\n' + *text.result : ""), MSG_DONTWAIT);
}

}  // namespace host
