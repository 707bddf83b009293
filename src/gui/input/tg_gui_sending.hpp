// A poll before it is sent.
#pragma once

#include "tg_gui_state.hpp"

struct tg_gui_poll_draft {
    tg_display_text<256> question;
    std::array<tg_display_text<101>, 10> options;
    bool several_answers = false;
    bool public_votes = false;
    bool quiz = false;
    std::int32_t right_answer = 0;  // of a quiz
    tg_display_text<201> explanation;
};
enum class tg_gui_poll_check { ok, no_question, too_few_answers, no_right_answer };
// Closes the gaps between the answers, of which there are `count` then.
tg_gui_poll_check tg_gui_poll_draft_tidy(tg_gui_poll_draft& draft, std::size_t& count);

// How many seconds the chat list waits for its next avatar, after one that took so long.
std::int32_t tg_gui_avatar_prefetch_gap(std::int64_t milliseconds);
