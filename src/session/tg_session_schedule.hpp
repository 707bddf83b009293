// What the session does by itself from time to time, and what waits for it.
#pragma once

#include <cstdint>
#include <vector>

#include "tg_countdown.hpp"
#include "tg_session_news.hpp"

// Chats that wrote and aren't in the list.
struct tg_new_chats {
    tg_unheard_messages waiting;  // what they wrote
    // One that was asked for and isn't at the top of the list would be asked for again and again.
    std::vector<tg_peer> asked;
    // People whom the user has looked up stand at the list's end until they answer, which is like a stranger's first
    // message.
    std::vector<tg_peer> awaited;
};

struct tg_session_schedule {
    std::uint32_t began = 0;  // by the service's clock
    std::uint32_t polls = 0;
    std::uint32_t read_mark_polls = 0;
    bool catches_up = true;                // a console's user can do without
    std::uint32_t difference_slice = 100;  // events in each answer; fewer where they were too large to read
    tg_countdown unread_pause;             // before the file of known chats is written for its numbers
    tg_new_chats new_chats;
    bool folders_were_late = false;  // for the session's beginning, and have just been told
    // On a console the user types a chat's number, and only he changes it. What would change others waits.
    std::vector<tg_peer> to_lift;  // to the list's top, for the next window
    tg_news_of<tg_peer> gone;      // at Telegram, while the user may still need their rows
};
