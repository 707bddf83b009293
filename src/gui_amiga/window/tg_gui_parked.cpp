#include "tg_gui_parked.hpp"

#include "tg_guard.hpp"
#include "tg_gui_library.hpp"
#include "tg_gui_notify.hpp"
#include "tg_gui_rexx.hpp"
#include "tg_gui_window_lifetime.hpp"
#include "tg_log.hpp"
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

// What was asked for while there is no window.
struct wishes {
    bool window = false;
    bool end = false;
    tg_peer chat = {};  // that it shows first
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
            all.chat = chat;
            return tg_gui_rexx_code::done;
        }
        default:
            return tg_gui_rexx_code::malformed;
    }
}

void take_lines(const tg_gui_state& state, tg_session& session, wishes& all)
{
    bool sent = false;
    // What comes behind a wish for the window is for the window.
    while (!all.window) {
        const std::optional<tg_gui_rexx_line> line = tg_gui_rexx_get();
        if (!line)
            break;
        if (!tg_gui_rexx_common(state, session, *line, sent))
            tg_gui_rexx_answer(*line, run(state, session, *line, all));
    }
    if (all.end)
        tg_gui_log("arexx: quit");
}

// Who comes back for the news wants to read them.
void show_first(const tg_gui_state& state, const tg_peer& wanted)
{
    const bool wants_news = !wanted && state.notifications.mode != tg_notify_mode::off;
    tg_gui_window_show_first(wants_news ? tg_gui_notify_pick(state) : wanted);
}

}  // namespace

bool tg_gui_window_iconify_wait(tg_gui_state& state, tg_session& session)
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
    AppIcon* const icon = AddAppIcon(0, "Sorvane", port, image);
    if (icon == nullptr)
        return false;
    const tg_at_scope_end remove([=] {
        RemoveAppIcon(icon);
        take_clicks(port);
    });
    wishes all;
    while (!all.window && !all.end) {
        // A script that wants the window counts more than one that wants the end.
        take_lines(state, session, all);
        if (all.window || all.end)
            break;
        const std::uint32_t signals = Wait(port->signal() | SIGBREAKF_CTRL_C | tg_gui_rexx_signal());
        all.end = (signals & SIGBREAKF_CTRL_C) != 0;
        all.window = !all.end && take_clicks(port);
    }
    if (all.window)
        show_first(state, all.chat);
    return all.window;
}
