// A device of the system with a request for it, open as long as this exists.
#pragma once

#include "exec.hpp"

template <class request_type>
struct tg_gui_device {
    tg_gui_device() : port(CreateMsgPort()), request(port), is_open(port != nullptr && OpenDevice(&request)) {}
    tg_gui_device(const tg_gui_device&) = delete;
    tg_gui_device& operator=(const tg_gui_device&) = delete;
    ~tg_gui_device()
    {
        if (is_open)
            CloseDevice(&request);
        if (port != nullptr)
            DeleteMsgPort(port);
    }

    MsgPort* const port;
    request_type request;
    const bool is_open;
};
