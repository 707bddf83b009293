// A question to the user, as long as this exists. Whatever shows one has it.
//
// He can still click into the chat window beside it, and what he does there waits until the question has closed. A
// text that he types stays. But a Return that sends it, or a key that ends the program, is forgotten then: all that he
// saw was that nothing came of it.
#pragma once

#include <cstddef>

#include "intuition.hpp"
#include "tg_gui_state.hpp"

class [[nodiscard]] tg_gui_open_question {
public:
    tg_gui_open_question();
    tg_gui_open_question(const tg_gui_open_question&) = delete;
    tg_gui_open_question& operator=(const tg_gui_open_question&) = delete;
    ~tg_gui_open_question();

    // The chat window, as long as it is open, and what it shows.
    static inline struct {
        Window* window;
        tg_gui_state* state;
    } beside{};

private:
    std::size_t earlier_ = 0;  // messages in its port, which are none of the question's business
};
