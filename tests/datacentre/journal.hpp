// What the clients did: for the test that asks, and for the person who watches.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "tl_value.hpp"

class journal {
public:
    bool is_printing = false;

    // The wrapped call is the same with everything around it.
    void call(int dc_id, const std::string& person, const tl::value& call, const tl::value& wrapped);
    void answer(int dc_id, const tl::value& answer);
    // Something that the protocol or the schema doesn't allow.
    void violation(int dc_id, const std::string& what);
    // What is neither a call nor wrong.
    void note(int dc_id, const std::string& what);

    // Since the last look.
    std::vector<std::string> take_calls() { return std::exchange(calls_, {}); }
    std::vector<std::string> take_wrapped_calls() { return std::exchange(wrapped_calls_, {}); }
    std::vector<std::string> take_violations() { return std::exchange(violations_, {}); }

private:
    // Nobody may ever ask.
    static void keep(std::vector<std::string>& lines, std::string next);
    void print(int dc_id, const char* mark, const std::string& text) const;

    std::vector<std::string> calls_;
    std::vector<std::string> wrapped_calls_;
    std::vector<std::string> violations_;
};
