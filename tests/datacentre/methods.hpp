// What the data centre answers: a table from a method's name to the function that carries it
// out. To add a method, write its function and a line here.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "centre.hpp"
#include "session.hpp"

// Answers a call with an rpc_error.
struct refusal {
    int code;
    std::string text;
};

struct caller {
    centre& all;
    session& from;
    std::uint64_t message_id = 0;

    authorization& key() const { return from.key(); }
    // Throws a refusal when nobody is logged in.
    const person& user() const;
};

using method = tl::value (*)(caller& who, const tl::value& call);
struct method_entry {
    std::string_view name;
    method run;
};
using method_table = std::span<const method_entry>;

extern const method_table login_methods;
extern const method_table chat_methods;
extern const method_table file_methods;
extern const method_table service_methods;

// Throws a refusal.
tl::value carry_out(caller& who, const tl::value& call);

// What all methods do that write into a chat. The first throws a refusal when the caller may not.
void check_post(caller& who, const chat& where, const tl::value& call);
// Gives what the caller is told of the new message.
tl::value publish_for(caller& who, chat& where, const tl::value& call, const stored_file* file = nullptr);
