// The other end of a connection: a port of 127.0.0.1 that a test listens at, and what comes
// in there.
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

class test_peer {
public:
    explicit test_peer(int socket) : socket_(socket) {}
    test_peer(test_peer&& other) noexcept : socket_(std::exchange(other.socket_, -1)) {}
    test_peer& operator=(test_peer&&) = delete;
    ~test_peer() { close(); }

    int socket() const { return socket_; }
    void send(std::string_view text)
    {
        while (!text.empty()) {
            const ssize_t count = ::send(socket_, text.data(), text.size(), MSG_NOSIGNAL);
            if (count <= 0)
                return;
            text.remove_prefix(static_cast<std::size_t>(count));
        }
    }
    // All that comes up to and with the given end.
    std::string receive_to(std::string_view end)
    {
        std::string text;
        char byte;
        while (!text.ends_with(end) && recv(socket_, &byte, 1, 0) == 1)
            text += byte;
        return text;
    }
    void close()
    {
        if (socket_ >= 0)
            ::close(std::exchange(socket_, -1));
    }
    // The other side gets an error in place of an orderly end.
    void reset()
    {
        const linger at_once{1, 0};
        setsockopt(socket_, SOL_SOCKET, SO_LINGER, &at_once, sizeof at_once);
        close();
    }

private:
    int socket_;
};

class test_port {
public:
    explicit test_port(int backlog = 8) : socket_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
    {
        address_.sin_family = AF_INET;
        address_.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address_;
        if (bind(socket_, address(), size) != 0 || listen(socket_, backlog) != 0 ||
            getsockname(socket_, reinterpret_cast<sockaddr*>(&address_), &size) != 0)
            throw std::runtime_error("no port to listen at");
    }
    test_port(const test_port&) = delete;
    test_port& operator=(const test_port&) = delete;
    ~test_port() { ::close(socket_); }

    const sockaddr* address() const { return reinterpret_cast<const sockaddr*>(&address_); }
    std::string number() const { return std::to_string(ntohs(address_.sin_port)); }
    // Waits for the next connection.
    test_peer accept() const { return test_peer(::accept(socket_, nullptr, nullptr)); }

private:
    int socket_;
    sockaddr_in address_{};
};
