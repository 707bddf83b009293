// What scripts sent while nobody can say whether it arrived. Whoever sends the same text again within a minute means
// the same message.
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
    std::string text;  // in UTF-8

    bool operator==(const tg_script_text&) const = default;
};

class tg_unconfirmed_script_texts {
public:
    std::uint64_t random_id_of(const tg_script_text& text)
    {
        std::erase_if(sent_, [](const sent_text& each) { return each.rest.is_due(); });
        const auto found = std::ranges::find(sent_, text, &sent_text::text);
        return found != sent_.end() ? found->random_id : tg_random_id();
    }

    // A refusal says nothing of the first try.
    void note_end(const tg_script_text& text, std::uint64_t random_id, tg_outcome outcome)
    {
        if (outcome != tg_outcome::answered && outcome != tg_outcome::no_answer)
            return;
        std::erase_if(sent_, [&text](const sent_text& each) { return each.text == text; });
        if (outcome == tg_outcome::no_answer) {
            sent_.push_back({text, random_id, {}});
            sent_.back().rest.start(60);
        }
    }

private:
    struct sent_text {
        tg_script_text text;
        std::uint64_t random_id = 0;
        tg_countdown rest;
    };
    std::vector<sent_text> sent_;
};
