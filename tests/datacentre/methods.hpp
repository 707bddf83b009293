// What the data centre answers: a table from a method's name to the function that carries it
// out. To add a method, write its function and a line here.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "centre.hpp"
#include "objects.hpp"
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
    person& user() const;
    view sees() const { return {all.people, user()}; }
};

using method = tl::value (*)(caller& who, const tl::value& call);
struct method_entry {
    std::string_view name;
    method run;
};
using method_table = std::span<const method_entry>;

extern const method_table login_methods;
extern const method_table people_methods;
extern const method_table dialog_methods;
extern const method_table history_methods;
extern const method_table file_methods;
extern const method_table service_methods;
extern const method_table update_methods;
extern const method_table writing_methods;

// Throws a refusal.
tl::value carry_out(caller& who, const tl::value& call);

// How many entries a page of a list has.
std::int64_t page_size(const tl::value& call);

// The chats of somebody, the latest first.
std::vector<const chat*> chats_of(const view& seen, world& all);

// What the caller's account has gone through.
tl::object state_of(caller& who);

// What all methods share that write into a chat. The message is refused when it can't stand
// there; when it came before, the first one is the answer.
tl::value write_message(caller& who, const tl::value& call, const std::function<const stored_file*()>& file = {});
