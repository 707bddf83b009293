// What the user has begun to write and not sent, in any chat and on any device. Telegram keeps it; here is what it
// told last, and what the user typed since.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "tg_peer.hpp"

struct tg_draft {
    tg_peer chat;             // Saved Messages is `self`
    std::uint32_t topic = 0;  // of a forum; 0 also for its general one
    // As the front end lets it be typed: display text with markdown in a window, UTF-8 on a console.
    std::string text = {};
    std::uint32_t reply_to = 0;
    std::int64_t time = 0;    // by the service's clock
    bool is_unsaved = false;  // Telegram hasn't taken it

    bool says_the_same(const tg_draft& other) const { return text == other.text && reply_to == other.reply_to; }
};

// The general topic, whose first message has the id 1, is no topic of its own there.
constexpr std::uint32_t tg_draft_topic(std::uint32_t topic)
{
    return topic < 2 ? 0 : topic;
}

class tg_drafts {
public:
    // A draft without a text is as good as none: the user emptied it, and Telegram doesn't know yet.
    const tg_draft* find(const tg_peer& chat, std::uint32_t topic = 0) const;
    // Removes one without a text, unless it is unsaved. True when the user sees a difference.
    bool set(const tg_draft& draft);
    std::span<const tg_draft> all() const { return drafts_; }

    // Rows have to show other drafts now.
    bool have_changed = false;
    // The open chat's was written on another device, while the composer still showed the old one.
    bool composer_follows = false;
    // A message couldn't be sent: an empty composer doesn't delete the draft.
    bool is_kept = false;

private:
    std::vector<tg_draft> drafts_;
};
