#include "tg_gui_parked.hpp"

#include "tg_guard.hpp"
#include "tg_gui_library.hpp"
#include "tg_gui_news.hpp"
#include "tg_gui_rexx.hpp"
#include "tg_gui_timer.hpp"
#include "tg_gui_window_lifetime.hpp"
#include "tg_gui_window_poll.hpp"
#include "tg_gui_window_transfer.hpp"
#include "tg_log.hpp"
#include "tg_net.hpp"
#include "tg_platform.hpp"
#include "tg_session_life.hpp"
#include "tg_transfers.hpp"
#include "workbench_icons.hpp"

namespace {

DiskObject* program_icon()
{
    DiskObject* icon = GetDiskObject("PROGDIR:Sorvane");
    if (icon == nullptr)
        icon = GetDefDiskObject(WBTOOL);
    if (icon != nullptr)
        icon->do_CurrentX = icon->do_CurrentY = NO_ICON_POSITION;
    return icon;
}

// A double-click, or files dropped on the icon.
bool take_clicks(MsgPort* port)
{
    bool was_clicked = false;
    while (Message* const message = GetMsg(port)) {
        ReplyMsg(message);
        was_clicked = true;
    }
    return was_clicked;
}

// The program's icon, with a label that says how many news there are.
class shown_icon {
public:
    shown_icon(MsgPort* port, DiskObject* image) : port_(port), image_(image) {}
    shown_icon(const shown_icon&) = delete;
    shown_icon& operator=(const shown_icon&) = delete;
    ~shown_icon()
    {
        if (icon_ != nullptr)
            RemoveAppIcon(icon_);
        take_clicks(port_);
    }

    bool show(const tg_plain_text<64>& label)
    {
        label_ = label;
        icon_ = AddAppIcon(0, label_.c_str(), port_, image_);
        return icon_ != nullptr;
    }
    // An icon's label can't change, so that another one takes its place. False when the user wants the window: he may
    // just have clicked the old one.
    bool update(const tg_plain_text<64>& label)
    {
        if (label_ == label)
            return true;
        RemoveAppIcon(icon_);
        const bool is_shown = show(label);
        if (!is_shown)
            tg_gui_log("window: AppIcon label update failed, reopening");
        return !take_clicks(port_) && is_shown;
    }

private:
    MsgPort* port_;
    DiskObject* image_;
    AppIcon* icon_ = nullptr;
    tg_plain_text<64> label_;
};

// Whoever clicks one of these wants the window back, and no request should keep him.
std::uint32_t clickable = 0;

int is_clicked()
{
    return (SetSignal(0, 0) & clickable) != 0 ? 1 : 0;
}

// The session goes on while nobody looks, for the sake of the news.
class reader {
public:
    reader(tg_gui_state& state, tg_session& session) : state_(state), session_(session), told_(state)
    {
        session.wishes.messages = false;
        // Its ticks also tell a transfer when there is a link again.
        const bool is_needed = state.notifications.mode != tg_notify_mode::off || tg_gui_rexx_wants_news(state) ||
                               tg_gui_session_transfer_busy(session);
        is_on_ = is_needed && state.mode == tg_gui_mode::chat && tg_gui_goes_on(session) && libraries_ && timer_;
        if (!is_on_)
            return;
        state.notifications.away = true;
        timer_.set(interval);
        tg_gui_log("window: parked, reading on");
    }
    reader(const reader&) = delete;
    reader& operator=(const reader&) = delete;
    ~reader()
    {
        state_.notifications.away = false;
        session_.wishes.messages = true;
    }

    std::uint32_t timer_signal() const { return is_on_ ? timer_.signal() : 0; }
    std::uint32_t click_signal() const { return is_on_ ? tg_gui_notify_signal(told_) : 0; }
    tg_plain_text<64> label() const
    {
        if (!tg_gui_session_closed_reason().empty())
            return tg_plain_text<64>(tg_str(632, "Session closed"));
        return is_on_ ? tg_gui_notify_icon_label(state_) : tg_plain_text<64>("Sorvane");
    }
    tg_gui_told_place take_click() { return tg_gui_notify_clicked(told_); }

    // Nothing happens before it is time.
    void go_on()
    {
        constexpr std::int64_t between_ticks = 10'000;
        if (!is_on_ || !timer_.take())
            return;
        tg_gui_session_receive_pending(session_);
        tg_gui_tick_if_due(session_, between_ticks, last_tick_);
        tg_gui_notify_news(told_, state_, session_, nullptr);
        timer_.set(interval);
    }

private:
    static constexpr std::uint32_t interval = 2000;

    tg_gui_state& state_;
    tg_session& session_;
    tg_gui_core_libraries libraries_;  // for the pop-up
    tg_gui_timer timer_;
    tg_gui_told_news told_;
    std::int64_t last_tick_ = tg_platform_milliseconds();
    bool is_on_ = false;
};

// What needs no user: the news, and files on their way.
void go_on(tg_gui_program& program, reader& news, std::uint32_t clicks)
{
    clickable = clicks;
    tg_net_set_break_check(is_clicked);
    const tg_at_scope_end ask_no_more([] { tg_net_set_break_check(nullptr); });
    news.go_on();
    if (tg_gui_session_transfer_busy(program.session))
        tg_gui_continue_transfer(program);
}

// What was asked for while there is no window.
struct wishes {
    bool window = false;
    bool end = false;
    tg_gui_told_place first = {};  // what it shows first
};

tg_gui_rexx_code run(const tg_gui_state& state, tg_session& session, const tg_gui_rexx_line& line, wishes& all)
{
    switch (line.command) {
        case tg_gui_command::hide:
            return tg_gui_rexx_code::done;
        case tg_gui_command::quit:
            all.end = true;
            return tg_gui_rexx_code::done;
        case tg_gui_command::show:
            all.window = true;
            return tg_gui_rexx_code::done;
        case tg_gui_command::open: {
            const tg_peer chat = tg_gui_rexx_chat_to_open(state, session, line.argument);
            if (!chat)
                return tg_gui_rexx_code::refused;
            all.window = true;
            all.first = {chat};
            return tg_gui_rexx_code::done;
        }
        default:
            return tg_gui_rexx_code::malformed;
    }
}

void take_lines(const tg_gui_state& state, tg_session& session, wishes& all)
{
    // What comes behind a wish for the window is for the window.
    while (!all.window) {
        const std::optional<tg_gui_rexx_line> line = tg_gui_rexx_get();
        if (!line)
            break;
        if (!tg_gui_rexx_common(state, session, *line))
            tg_gui_rexx_answer(*line, run(state, session, *line, all));
    }
    if (all.end)
        tg_gui_log("arexx: quit");
}

// Who comes back for the news wants to read them.
void show_first(const tg_gui_state& state, tg_gui_told_place wanted)
{
    const tg_gui_notify_tally_entry* const news = tg_gui_notify_pick(state);
    if (!wanted.chat && news != nullptr && state.notifications.mode != tg_notify_mode::off)
        wanted = {news->peer, news->topic};
    tg_gui_window_show_first(wanted);
}

}  // namespace

bool tg_gui_window_iconify_wait(tg_gui_state& state, tg_session& session, tg_gui_transfer_notes& transfer)
{
    const tg_gui_library workbench("workbench.library", 36);
    const tg_gui_library icons("icon.library", 36);
    if (!workbench || !icons)
        return false;
    MsgPort* const port = CreateMsgPort();
    if (port == nullptr)
        return false;
    const tg_at_scope_end delete_port([port] { DeleteMsgPort(port); });
    DiskObject* const image = program_icon();
    if (image == nullptr)
        return false;
    const tg_at_scope_end free_image([image] { FreeDiskObject(image); });
    tg_gui_program program(state, session, transfer);
    tg_gui_give_keys(state, tg_gui_keys::nobody);
    // The chat list would wait until the user has picked something there.
    tg_gui_close_menu(state);
    reader news(state, session);
    shown_icon icon(port, image);
    if (!icon.show(news.label()))
        return false;
    wishes all;
    while (!all.window && !all.end) {
        // A script that wants the window counts more than one that wants the end.
        take_lines(state, session, all);
        if (all.window || all.end)
            break;
        tg_gui_rexx_tell_news(state);
        const std::uint32_t clicks = port->signal() | news.click_signal();
        const std::uint32_t awaited = clicks | news.timer_signal() | tg_gui_rexx_signal() | SIGBREAKF_CTRL_C;
        const std::uint32_t signals =
            tg_gui_session_transfer_busy(session) ? SetSignal(0, awaited) & awaited : Wait(awaited);
        all.end = (signals & SIGBREAKF_CTRL_C) != 0;
        if (all.end)
            break;
        all.window = take_clicks(port);
        if (const tg_gui_told_place place = news.take_click(); place.chat && !all.window) {
            all.window = true;
            all.first = place;
        }
        if (all.window)
            break;
        go_on(program, news, clicks);
        all.window = !icon.update(news.label());
    }
    if (all.window)
        show_first(state, all.first);
    return all.window;
}
