/*
 * Runs sockets, timers and idle actions in one thread around poll(). Each round of run() lists the
 * descriptors anew, waits as long as patience() allows, runs what is due, then accepts guests and
 * lets serve() read and write. send() only fills a buffer, which write() empties as the socket
 * takes it. A peer whose read() or write() gives false is told by ended() and dropped.
 */
#include "loop.hpp"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <stdexcept>
#include <utility>

descriptor::~descriptor()
{
    if (number_ >= 0)
        close(number_);
}

void connection::send(std::string_view bytes)
{
    output_ += bytes;
}

bool connection::read()
{
    char piece[65536];
    const ssize_t count = ::read(descriptor_, piece, sizeof piece);
    // Lets a client that sends small pieces go on at once. The system forgets it every time.
    const int yes = 1;
    setsockopt(descriptor_, IPPROTO_TCP, TCP_QUICKACK, &yes, sizeof yes);
    if (count < 0)
        return errno == EAGAIN || errno == EINTR;
    if (count > 0 && !closing_) {
        input_.append(piece, static_cast<std::size_t>(count));
        received(input_);
    }
    // A count of 0 is the end of the other side's stream.
    return count > 0;
}

bool connection::write()
{
    // Nothing may be left to send when only the shutdown of a closing connection is due.
    const ssize_t count = output_.empty() ? 0 : ::write(descriptor_, output_.data(), output_.size());
    if (count < 0)
        return errno == EAGAIN || errno == EINTR;
    output_.erase(0, static_cast<std::size_t>(count));
    // Ends the sending half alone, after the last byte. Reading goes on until the other side ends
    // too.
    if (closing_ && output_.empty())
        is_shut_ = shutdown(descriptor_, SHUT_WR) == 0;
    return true;
}

std::uint16_t loop::listen(const std::string& address, std::uint16_t port, greeter greet)
{
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(port);
    if (inet_pton(AF_INET, address.c_str(), &place.sin_addr) != 1 || !address.starts_with("127."))
        throw std::runtime_error("not a loopback address: " + address);
    descriptor socket(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    auto* generic = reinterpret_cast<sockaddr*>(&place);
    socklen_t length = sizeof place;
    // getsockname() writes the port that the system chose for a 0 back into `place`.
    if (bind(socket, generic, length) != 0 || ::listen(socket, SOMAXCONN) != 0 ||
        getsockname(socket, generic, &length) != 0)
        return 0;
    listeners_.push_back({std::move(socket), std::move(greet)});
    return ntohs(place.sin_port);
}

void loop::after(std::chrono::milliseconds delay, action what)
{
    later_.emplace(clock::now() + delay, std::move(what));
}

// Milliseconds to wait for something to arrive; -1 is for ever.
int loop::patience() const
{
    // An action waits for silence: one millisecond without news is enough.
    if (!patient_.empty())
        return 1;
    if (later_.empty())
        return -1;
    // Rounded up, since 0.4 ms cut down to 0 would make poll() return at once, over and over,
    // until the time has come.
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(later_.begin()->first - clock::now());
    constexpr std::int64_t a_day = 86400000;
    return static_cast<int>(std::clamp<std::int64_t>(left.count(), 0, a_day));
}

void loop::run_due()
{
    // Each action leaves the map before it runs, so it may add others. One added without delay
    // still runs in this loop.
    while (!later_.empty() && later_.begin()->first <= clock::now())
        later_.extract(later_.begin()).mapped()();
}

void loop::serve(connection& peer, short events)
{
    const bool has_news = (events & (POLLIN | POLLHUP | POLLERR)) != 0;
    if ((!has_news || peer.read()) && (!peer.wants_to_write() || peer.write()))
        return;
    peer.ended();
    // `peer` outlives this, because run() holds a copy of the pointers.
    std::erase_if(connections_, [&](const auto& one) { return one.get() == &peer; });
}

void loop::greet(const listener& door)
{
    descriptor guest(accept4(door.socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
    if (guest < 0)
        return;
    const int yes = 1;
    setsockopt(guest, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    add(door.greet(std::move(guest)));
}

void loop::run()
{
    while (running_) {
        std::vector<pollfd> waiting;
        for (const listener& door : listeners_)
            waiting.push_back({door.socket, POLLIN, 0});
        // Those who come or go meanwhile don't change whom this round is about.
        const auto connections = connections_;
        // poll() passes over a descriptor of -1 but keeps its place, so positions still match:
        // with 10 listeners, waiting[12] is connections[2].
        for (const auto& peer : connections)
            waiting.push_back({peer->is_on_dead_link() ? -1 : static_cast<int>(peer->descriptor_),
                               static_cast<short>(peer->wants_to_write() ? POLLIN | POLLOUT : POLLIN), 0});

        // Emptied before the calls, so that an action which asks for silence again waits for the
        // next one.
        if (poll(waiting.data(), waiting.size(), patience()) == 0)
            for (const action& what : std::exchange(patient_, {}))
                what();
        run_due();
        const std::size_t doors = listeners_.size();
        for (std::size_t i = 0; i < waiting.size(); ++i) {
            if (waiting[i].revents != 0 && i < doors)
                greet(listeners_[i]);
            else if (waiting[i].revents != 0)
                serve(*connections[i - doors], waiting[i].revents);
        }
    }
}
