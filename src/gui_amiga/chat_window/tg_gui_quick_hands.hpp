// Quick clicks and keys at one place are one: whoever double-clicks, or presses Return twice, doesn't mean what the
// first one has brought there. Where a window has opened or closed in between, none is told of the second one at all
// (`intuition.hpp`).
#pragma once

#include <cstdlib>
#include <optional>

#include "tg_gui_event.hpp"

class tg_gui_quick_hands {
public:
    // Said by what closes, opens or sends something: that was all the user wanted of his last click or Return.
    void done() { is_done_ = true; }
    // Whether this one belongs to it, at most `slack` pixels beside it.
    bool drops(const tg_gui_event& event, std::int32_t slack)
    {
        if (is_done_ && last_ && is_repeated(event, slack))
            return true;
        if (event.is_key_or_press()) {
            last_ = event;
            is_done_ = false;
        }
        return false;
    }

private:
    bool is_repeated(const tg_gui_event& event, std::int32_t slack) const
    {
        const bool is_there = std::abs(event.x - last_->x) <= slack && std::abs(event.y - last_->y) <= slack;
        const bool is_click = event.is_press() && last_->is_press() && is_there;
        return (is_click || (event.is_return() && last_->is_return())) && last_->time.is_double_click(event.time);
    }

    std::optional<tg_gui_event> last_;
    bool is_done_ = false;
};
