// One session of a client: whether its messages are numbered as they must be, and the
// numbers of those that it gets.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "centre.hpp"
#include "message.hpp"

// Codes of the service's notices.
inline constexpr int time_too_low = 16;
inline constexpr int time_too_high = 17;
inline constexpr int wrong_low_bits = 18;
inline constexpr int seqno_too_low = 32;
inline constexpr int seqno_too_high = 33;
inline constexpr int seqno_not_even = 34;
inline constexpr int seqno_not_odd = 35;
inline constexpr int wrong_salt = 48;

struct outgoing {
    std::string body;
    bool is_answer = false;
    bool needs_ack = true;
};

class session {
public:
    session(centre& all, authorization& key, std::uint64_t id) : all_(all), key_(key), id_(id) {}

    authorization& key() const { return key_; }
    std::uint64_t id() const { return id_; }
    // Since its first call without invokeWithoutUpdates.
    bool wants_updates = false;
    // Rises with every call that any session makes.
    std::uint64_t last_use = 0;
    // Where the client was heard last.
    std::weak_ptr<connection> line;

    // 0 when the message's numbers are right, else the code of the notice that it deserves.
    int check(const message& received, bool needs_ack);
    // The client was told to correct its seqno; so it may jump once.
    void expect_another_seqno() { seqno_is_open_ = true; }
    void forget_time() { last_received_ = 0; }

    // Several messages share a container. False when the client isn't there.
    bool send(std::vector<outgoing> messages, disguise how = {});
    // The last packet once more, to the letter.
    void repeat();
    // These leave in one container with the next answer that has no script.
    void hold(std::vector<outgoing> messages);
    std::vector<outgoing> take_held() { return std::exchange(held_, {}); }

    void acknowledge(std::uint64_t message_id);
    // What the client should have acknowledged.
    std::vector<std::string> unacknowledged() const;

private:
    void fault(const std::string& what) { all_.log.violation(key_.dc_id, what); }
    int check_seqno(const message& received, bool needs_ack);
    message number(const outgoing& next);

    centre& all_;
    authorization& key_;
    std::uint64_t id_;

    std::uint64_t last_received_ = 0;
    std::uint32_t received_ = 0;  // that need an acknowledgement, refused ones too
    bool seqno_is_open_ = false;

    struct sent_message {
        std::string name;
        bool needs_ack;
    };
    std::uint64_t last_sent_ = 0;
    std::string last_packet_;
    std::uint32_t sent_count_ = 0;
    std::map<std::uint64_t, sent_message> sent_;
    std::vector<outgoing> held_;
};
