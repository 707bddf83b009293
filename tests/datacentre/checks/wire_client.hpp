// A client for the data centre's own tests. It speaks the protocol from the other side, and
// does nothing that it isn't told.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "loop.hpp"
#include "message.hpp"
#include "tl_value.hpp"

class wire_client {
public:
    wire_client(const std::string& host, const std::string& port);

    // By a key exchange.
    void make_key(int dc_id);
    void use_key(std::string auth_key, std::uint64_t salt);

    // With the right numbers, and the wrappers around methods of the API. Gives the message id.
    std::uint64_t call(std::string_view text);
    std::uint64_t send(message next);
    void send_bytes(const std::string& bytes);
    // The answer to a call, its errors too. Whatever comes before it is passed over.
    tl::value answer_to(std::uint64_t id, std::string_view method);
    tl::value ask(std::string_view text);
    // The proof of a password, for a challenge that it asks for.
    tl::value check_password(std::string_view password);

    // One message with a key, all of a container's messages, or a packet; empty when the
    // connection has ended.
    message receive();
    std::vector<message> receive_all();
    std::string receive_packet();

    // The next message's numbers.
    message next;
    const std::string& auth_key() const { return auth_key_; }

private:
    tl::value exchange(const tl::value& request);

    descriptor socket_;
    std::string received_;
    std::string auth_key_;
    std::uint64_t last_id_ = 0;
};
