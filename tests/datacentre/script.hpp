// What the data centre does with a call when a test wants it otherwise. The steps are written
// as tests/support/test_datacentre.hpp tells.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tl_value.hpp"

// How a packet differs from what it should be.
struct disguise {
    bool is_packed = false;   // all of it in gzip_packed
    bool is_foreign = false;  // under another session's id
    bool is_garbled = false;  // with a wrong msg_key
    bool is_late = false;     // with a message id of two minutes ago
};

struct script_part {
    enum class kind { answer, object, body, ack, bad_msg, bad_salt };
    kind what = kind::answer;
    tl::value content;       // an object, or what takes the answer's place
    std::string bytes = {};  // of a body
    int code = 0;            // of a notice
    bool is_packed = false;
};

struct script_step {
    enum class kind { send, hold, repeat, wait, announce, transport, close };
    kind what = kind::send;
    std::vector<script_part> parts = {};
    disguise how = {};
    std::uint32_t number = 0;  // milliseconds, bytes, or an error of the transport
};

using script = std::deque<script_step>;

// Throws a tl::error when the text can't be understood.
script read_script(std::string_view text);

class script_book {
public:
    void add(const std::string& method, script steps) { pages_[method].push_back(std::move(steps)); }
    // The steps for a call, if there are any.
    std::optional<script> take(const std::string& method);

private:
    std::map<std::string, std::deque<script>> pages_;
};
