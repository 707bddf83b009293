// The Workbench can close only when no window is left on it, for another screen mode for instance. It says
// so first and waits for the answer; the window goes, and comes back when the Workbench does.
#pragma once

#include <cstdint>

#include "intuition.hpp"

class tg_gui_workbench_notices {
public:
    tg_gui_workbench_notices() = default;
    ~tg_gui_workbench_notices();
    tg_gui_workbench_notices(const tg_gui_workbench_notices&) = delete;
    tg_gui_workbench_notices& operator=(const tg_gui_workbench_notices&) = delete;

    // Without them the Workbench can't close as long as the window is open.
    void start();
    std::uint32_t signal() const { return port_ != nullptr ? port_->signal() : 0; }
    bool has_some() const { return port_ != nullptr && !port_->mp_MsgList.empty(); }

    // Answers them all, except for one that says the Workbench closes, if `wait_for_window`. True then.
    bool take(bool wait_for_window);
    // Answers that one: the window has gone.
    void let_close();
    // Until the Workbench is open again, or long enough. False when the user pressed Ctrl-C.
    [[nodiscard]] bool wait_for_workbench();

private:
    struct news {
        bool any = false;
        bool is_open = false;
    };
    news take_news();
    bool end_notices();

    MsgPort* port_ = nullptr;
    ScreenNotify* notices_ = nullptr;
    ScreenNotifyMessage* held_ = nullptr;
};
