// What happened to an account, or in a channel, in an order that its readers can go on from.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>

#include "tl_value.hpp"

struct chat;
struct post;
class view;

// Tells a person of something, as an update. Absent when there is nothing left to tell.
using telling = std::function<tl::value(const view&)>;

struct event {
    telling told;
    int count = 0;  // by how much it raises the service's pts; 0 for what they don't count
    int pts = 0;    // behind it
    std::int32_t date = 0;
};

// What a message is called in a log, and the pts that its news has there.
struct message_number {
    int id = 0;
    int pts = 0;
};

struct logbook {
    struct entry {
        chat* where;
        post* what;
    };
    // By id, without those that were deleted.
    std::map<int, entry> messages = {};
    std::deque<event> events = {};
    int last_id = 0;
    int pts = 0;

    // The next post's number. The event that tells of it must come next.
    message_number add(chat& where, post& what);
    const event& add(event next);
};
