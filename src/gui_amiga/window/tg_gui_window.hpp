// The chat window from its first opening until the user quits. In between it may close and open any number
// of times: as an icon on the Workbench, on another screen, or because the Workbench had to go.
#pragma once

#include <string_view>

#include "tg_gui_state.hpp"

// What the window asks of the chat session while it runs. One that is never open is fine: the
// demonstration window has no other.
class tg_gui_window_session {
public:
    virtual ~tg_gui_window_session() = default;

    virtual bool is_open() { return false; }
    // A forum's topics give way to the chat list again.
    virtual void leave_topics() {}
    // The chat list as it is now, in place of whatever the sidebar shows.
    virtual void refresh_chats() {}
    virtual bool send_to(const tg_peer& /*chat*/, std::string_view /*text*/) { return false; }

    // A file on its way. It goes on in steps, one for each pass of the window's loop.
    virtual bool transfer_busy() { return false; }
    virtual void transfer_step() {}
    virtual void transfer_cancel() {}
    // The window closes: nothing may be on its way any more, and the user is no longer there.
    virtual void leave() {}
};

// False when it can't open, and there is no icon either from which the user could try again.
[[nodiscard]] bool tg_gui_run_window(tg_gui_state& state, tg_gui_window_session& session);

// --- before the first opening ---

// Runs once, after the window has painted itself, and may take long.
using tg_gui_startup_task = void (*)(tg_gui_state& state);
void tg_gui_window_set_startup(tg_gui_startup_task task);
// For the task: how far it is. At any other time nothing happens.
void tg_gui_window_startup_status(std::string_view text);
// Starts as an icon, unless there is a login to go through.
void tg_gui_window_start_iconified(bool wanted);
