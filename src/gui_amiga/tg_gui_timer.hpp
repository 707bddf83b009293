// Wakes the program after a while, when nothing else does.
#pragma once

#include "tg_gui_device.hpp"
#include "timer.hpp"

class tg_gui_timer {
public:
    // Without the system's timer it never rings.
    tg_gui_timer() = default;
    ~tg_gui_timer() { stop(); }
    tg_gui_timer(const tg_gui_timer&) = delete;
    tg_gui_timer& operator=(const tg_gui_timer&) = delete;

    explicit operator bool() const { return device_.is_open; }
    std::uint32_t signal() const { return device_.is_open ? device_.port->signal() : 0; }

    // One that was set to the same time and hasn't rung runs on.
    void set(std::uint32_t milliseconds);
    // Whether it has rung. Then it has to be set again.
    bool take();

private:
    void stop();

    tg_gui_device<timerequest> device_;
    std::uint32_t running_ = 0;  // the time that it was set to, 0 when it doesn't run
};
