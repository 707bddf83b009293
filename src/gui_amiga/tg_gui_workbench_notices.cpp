/*
 * Watches the Workbench's screen for the GUI window through a message port at which the system
 * announces that it closes or has opened. One notice of closing can be held back unanswered, which
 * keeps the Workbench waiting until the window is gone and `let_close` replies.
 * `wait_for_workbench` then polls the same port until things have calmed down. `start` comes
 * first; the destructor answers what is held before it ends the notices and deletes the port.
 */
#include "tg_gui_workbench_notices.hpp"

#include <utility>

#include "dos.hpp"
#include "tg_guard.hpp"
#include "tg_log.hpp"

namespace {

constexpr std::uint32_t reset_warning = 0x8000;

// Of the wait for the Workbench: a round is a quarter of a second.
constexpr std::uint32_t round_ticks = 12;
// 1200 rounds of 12 ticks, at 50 ticks a second, are 288 seconds: the longest wait.
constexpr int most_rounds = 1200;
// Counted in rounds without news: 12 are about 2.9 seconds, 80 about 19.
constexpr int quiet_rounds = 12;         // when it is open again: others may still close and open it
constexpr int quiet_rounds_closed = 80;  // when nobody says that it is

bool take_break()
{
    // Reads and clears the signal in one step, so one Ctrl-C is reported once.
    return (SetSignal(0, SIGBREAKF_CTRL_C) & SIGBREAKF_CTRL_C) != 0;
}

bool has_window(const Task* task)
{
    // Intuition's lists may change at any moment without this lock.
    const std::uint32_t lock = LockIBase(0);
    const tg_at_scope_end unlock([lock] { UnlockIBase(lock); });
    for (const Screen* screen = IntuitionBase->FirstScreen; screen != nullptr; screen = screen->NextScreen)
        for (const Window* window = screen->FirstWindow; window != nullptr; window = window->NextWindow)
            if (window->UserPort != nullptr && window->UserPort->mp_SigTask == task)
                return true;
    return false;
}

// The system's preferences, which change the Workbench's screen, ask for other programs' windows to be closed. One that
// opens meanwhile would be in their way.
bool do_preferences_wait()
{
    const Task* preferences = FindTask("\xAB IPrefs \xBB");
    if (preferences == nullptr)
        preferences = FindTask("IPrefs");
    return preferences != nullptr && has_window(preferences);
}

}  // namespace

void tg_gui_workbench_notices::start()
{
    port_ = CreateMsgPort();
    if (port_ == nullptr)
        return;
    notices_ = StartScreenNotifyTagList(
        {.SNA_Notify = workbench_opened | workbench_closes | reset_warning, .SNA_MsgPort = port_, .SNA_Priority = 0});
    if (notices_ != nullptr)
        tg_gui_log("window: Workbench reset warning armed");
    else
        DeleteMsgPort(std::exchange(port_, nullptr));
}

tg_gui_workbench_notices::~tg_gui_workbench_notices()
{
    // A notice that is still held has no reply yet, and the notices can't end before all are
    // answered.
    let_close();
    if (port_ == nullptr)
        return;
    if (!end_notices()) {
        // The system may still write to the port.
        tg_gui_log("window: Workbench notices still busy, port left open");
        return;
    }
    take_news();
    DeleteMsgPort(port_);
}

bool tg_gui_workbench_notices::end_notices()
{
    // 500 tries with 2 ticks after each are 20 seconds at most. Each try answers new arrivals
    // first, as one without a reply makes `EndScreenNotify` fail.
    constexpr int most_tries = 500;
    constexpr std::uint32_t ticks_between = 2;
    for (int i = 0; i < most_tries; ++i) {
        take_news();
        if (EndScreenNotify(notices_))
            return true;
        Delay(ticks_between);
    }
    return false;
}

bool tg_gui_workbench_notices::take(bool wait_for_window)
{
    while (port_ != nullptr) {
        auto* const notice = GetMsg<ScreenNotifyMessage>(port_);
        if (notice == nullptr)
            break;
        // Only the first notice of closing is kept; a second one is answered at once. One held
        // since an earlier call still makes the result true.
        if (wait_for_window && held_ == nullptr && notice->snm_Class == workbench_closes)
            held_ = notice;
        else
            ReplyMsg(notice);
    }
    return held_ != nullptr;
}

void tg_gui_workbench_notices::let_close()
{
    if (held_ != nullptr)
        ReplyMsg(std::exchange(held_, nullptr));
}

tg_gui_workbench_notices::news tg_gui_workbench_notices::take_news()
{
    news found;
    while (auto* const notice = GetMsg<ScreenNotifyMessage>(port_)) {
        found.is_open = found.is_open || notice->snm_Class == workbench_opened;
        // A reset warning is answered but is no news, so it doesn't start the quiet time again.
        found.any = found.any || found.is_open || notice->snm_Class == workbench_closes;
        ReplyMsg(notice);
    }
    return found;
}

bool tg_gui_workbench_notices::wait_for_workbench()
{
    const char* ending = "window: Workbench reset still pending, reopening anyway";
    bool is_open = false;
    bool has_told = false;
    int quiet = 0;
    for (int i = 0; i < most_rounds; ++i) {
        Delay(round_ticks);
        const news heard = take_news();
        is_open = is_open || heard.is_open;
        if (take_break()) {
            tg_gui_log("window: Ctrl-C while the Workbench was away");
            return false;
        }
        const bool waits = !heard.any && do_preferences_wait();
        if (waits && !std::exchange(has_told, true))
            tg_gui_log("window: IPrefs asks to close other windows, waiting");
        // News or a waiting IPrefs starts the count again. With an opening heard in round 5 and
        // silence after it, the count reaches 12 in round 17 and the wait ends.
        quiet = heard.any || waits ? 0 : quiet + 1;
        if (quiet >= (is_open ? quiet_rounds : quiet_rounds_closed)) {
            ending = is_open ? "window: Workbench open again" : "window: no Workbench reopen notice, reopening anyway";
            break;
        }
    }
    tg_gui_log(ending);
    return true;
}
