/*
 * Sends a timer request and remembers its time, until `take` finds it done or `stop` calls it
 * back.
 */
#include "tg_gui_timer.hpp"

void tg_gui_timer::stop()
{
    if (running_ == 0)
        return;
    AbortIO(&device_.request);
    // AbortIO only asks. The request may be used again once WaitIO has it back.
    WaitIO(&device_.request);
    running_ = 0;
}

void tg_gui_timer::set(std::uint32_t milliseconds)
{
    if (!device_.is_open || running_ == milliseconds)
        return;
    stop();
    device_.request.tv_secs = milliseconds / 1000;
    // 2500 becomes 2 seconds and 500000 microseconds.
    device_.request.tv_micro = milliseconds % 1000 * 1000;
    SendIO(&device_.request);
    running_ = milliseconds;
}

bool tg_gui_timer::take()
{
    if (running_ == 0 || !CheckIO(&device_.request))
        return false;
    WaitIO(&device_.request);
    running_ = 0;
    return true;
}
