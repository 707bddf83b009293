// What scripts and commands sent while nobody can say whether it arrived. Whoever sends the same again within a minute
// means the same message.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "tg_ask.hpp"
#include "tg_peer.hpp"
#include "tg_session_schedule.hpp"

struct tg_script_text {
    tg_peer chat;
    std::uint32_t topic = 0;
    std::string text;  // in UTF-8, with all else that tells two messages apart

    bool operator==(const tg_script_text&) const = default;
};

class tg_unconfirmed_script_texts {
public:
    // `send` is given the number by which Telegram knows it.
    template <class function>
    tg_outcome send(const tg_script_text& text, const function& send)
    {
        std::erase_if(sent_, [](const sent_text& each) { return each.rest.is_due(); });
        const auto found = std::ranges::find(sent_, text, &sent_text::text);
        const bool is_retry = found != sent_.end();
        const std::uint64_t random_id = is_retry ? found->random_id : tg_random_id();
        const tg_outcome outcome = is_retry ? tg_end_of_retry(send(random_id)) : send(random_id);
        // It says nothing of the first try.
        if (outcome == tg_outcome::refused)
            return outcome;
        std::erase_if(sent_, [&text](const sent_text& each) { return each.text == text; });
        if (outcome == tg_outcome::no_answer) {
            sent_.push_back({text, random_id, {}});
            sent_.back().rest.start(60);
        }
        return outcome;
    }

private:
    struct sent_text {
        tg_script_text text;
        std::uint64_t random_id = 0;
        tg_countdown rest;
    };
    std::vector<sent_text> sent_;
};
