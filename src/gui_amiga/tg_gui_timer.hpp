// Wakes the program after a while, when nothing else does.
#pragma once

#include <memory>

#include "timer.hpp"

class tg_gui_timer {
public:
    // Without the system's timer it never rings.
    tg_gui_timer();
    ~tg_gui_timer();
    tg_gui_timer(const tg_gui_timer&) = delete;
    tg_gui_timer& operator=(const tg_gui_timer&) = delete;

    explicit operator bool() const { return is_open_; }
    std::uint32_t signal() const { return is_open_ ? port_->signal() : 0; }

    // Runs already when it was set to the same time and hasn't rung.
    void set(std::uint32_t milliseconds);
    // Whether it has rung. Then it has to be set again.
    bool take();

private:
    void stop();

    MsgPort* port_;
    std::unique_ptr<timerequest> request_;
    bool is_open_ = false;
    std::uint32_t running_ = 0;  // the time that it was set to, 0 when it doesn't run
};
