#include "control_client.hpp"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdint>
#include <stdexcept>

control_client::~control_client()
{
    close(socket_);
}

int control_client::connect(const std::string& port)
{
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(static_cast<std::uint16_t>(std::stoi(port)));
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (::connect(connection, reinterpret_cast<const sockaddr*>(&place), sizeof place) != 0) {
        close(connection);
        throw std::runtime_error("no data centre has its control port at " + port);
    }
    const int yes = 1;
    setsockopt(connection, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    return connection;
}

std::vector<std::string> control_client::command(std::string_view line)
{
    const std::string bytes = std::string(line) + '\n';
    for (std::size_t sent = 0; sent < bytes.size();) {
        const ssize_t count = send(socket_, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
        if (count <= 0)
            break;
        sent += static_cast<std::size_t>(count);
    }
    std::vector<std::string> answer;
    for (;;) {
        const std::size_t end = received_.find('\n');
        if (end != received_.npos) {
            const std::string next = received_.substr(0, end);
            received_.erase(0, end + 1);
            if (next == "ok")
                return answer;
            if (next.starts_with("error: "))
                throw std::runtime_error(std::string(line) + ": " + next);
            answer.push_back(next);
            continue;
        }
        char piece[4096];
        const ssize_t count = read(socket_, piece, sizeof piece);
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            throw std::runtime_error("the test data centre is gone");
        received_.append(piece, static_cast<std::size_t>(count));
    }
}
