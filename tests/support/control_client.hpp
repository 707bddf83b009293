// Talks to a running data centre, in the lines that it takes at its control port.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class control_client {
public:
    // The other end of an open connection, which it closes.
    explicit control_client(int socket) : socket_(socket) {}
    control_client(const control_client&) = delete;
    control_client& operator=(const control_client&) = delete;
    ~control_client();

    // To a port of this machine. Throws std::runtime_error when nobody listens there.
    static int connect(const std::string& port);

    // The lines of its answer. Throws std::runtime_error when the data centre refuses or is gone.
    std::vector<std::string> command(std::string_view line);

private:
    int socket_;
    std::string received_;
};
