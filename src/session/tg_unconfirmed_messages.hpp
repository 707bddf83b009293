// Messages that stand in no composer, such as those of scripts and commands and forwarded ones, while nobody can say
// whether they arrived. Whoever sends the same again within a minute means the same message.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "tg_ask.hpp"
#include "tg_countdown.hpp"
#include "tg_peer.hpp"

struct tg_meant_message {
    tg_peer chat;
    std::uint32_t topic = 0;
    std::string text;  // in UTF-8, with all else that tells two messages apart

    bool operator==(const tg_meant_message&) const = default;
};

class tg_unconfirmed_messages {
public:
    // `send` is given the number by which Telegram knows it.
    template <class function>
    tg_outcome send(const tg_meant_message& message, const function& send)
    {
        std::erase_if(sent_, [](const sent_message& each) { return each.rest.is_due(); });
        const auto found = std::ranges::find(sent_, message, &sent_message::message);
        const bool is_retry = found != sent_.end();
        const std::uint64_t random_id = is_retry ? found->random_id : tg_random_id();
        const tg_outcome outcome = is_retry ? tg_end_of_retry(send(random_id)) : send(random_id);
        // It says nothing of the first try.
        if (outcome == tg_outcome::refused)
            return outcome;
        std::erase_if(sent_, [&message](const sent_message& each) { return each.message == message; });
        if (outcome == tg_outcome::no_answer)
            sent_.push_back({message, random_id, tg_countdown(60)});
        return outcome;
    }

private:
    struct sent_message {
        tg_meant_message message;
        std::uint64_t random_id = 0;
        tg_countdown rest;
    };
    std::vector<sent_message> sent_;
};
