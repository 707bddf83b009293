#include "tg_gui_timer.hpp"

tg_gui_timer::tg_gui_timer() : port_(CreateMsgPort())
{
    if (port_ == nullptr)
        return;
    request_ = std::make_unique<timerequest>(port_);
    is_open_ = OpenDevice(request_.get());
}

tg_gui_timer::~tg_gui_timer()
{
    if (is_open_) {
        stop();
        CloseDevice(request_.get());
    }
    request_.reset();
    if (port_ != nullptr)
        DeleteMsgPort(port_);
}

void tg_gui_timer::stop()
{
    if (running_ == 0)
        return;
    AbortIO(request_.get());
    WaitIO(request_.get());
    running_ = 0;
}

void tg_gui_timer::set(std::uint32_t milliseconds)
{
    if (!is_open_ || running_ == milliseconds)
        return;
    stop();
    request_->tv_secs = milliseconds / 1000;
    request_->tv_micro = milliseconds % 1000 * 1000;
    SendIO(request_.get());
    running_ = milliseconds;
}

bool tg_gui_timer::take()
{
    if (running_ == 0 || !CheckIO(request_.get()))
        return false;
    WaitIO(request_.get());
    running_ = 0;
    return true;
}
