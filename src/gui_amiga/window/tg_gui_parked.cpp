#include "tg_gui_parked.hpp"

#include "tg_guard.hpp"
#include "tg_gui_library.hpp"
#include "tg_gui_rexx.hpp"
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

enum class wish { none, reopen, quit };

// A script can ask for several things at once. One that wants the window counts more than one that
// wants the end.
wish take_lines(tg_gui_state& state, tg_gui_window_session& session)
{
    bool wants_window = false;
    bool wants_end = false;
    bool sent = false;
    while (const std::optional<tg_gui_rexx_line> line = tg_gui_rexx_get()) {
        if (tg_gui_rexx_common(state, session, *line, sent))
            continue;
        tg_gui_rexx_code code = tg_gui_rexx_code::done;
        if (line->command == tg_gui_command::show) {
            wants_window = true;
        } else if (line->command == tg_gui_command::quit) {
            wants_end = true;
        } else if (line->command == tg_gui_command::open) {
            const std::int32_t row = tg_gui_rexx_chat_to_open(state, session, line->argument);
            code = row != tg_gui_none ? tg_gui_rexx_code::done : tg_gui_rexx_code::refused;
            if (row != tg_gui_none)
                state.notifications.open_request = state.chats.rows()[static_cast<std::size_t>(row)].peer_id;
            wants_window = wants_window || row != tg_gui_none;
        } else if (line->command != tg_gui_command::hide) {
            code = tg_gui_rexx_code::malformed;
        }
        tg_gui_rexx_answer(*line, code);
    }
    if (wants_end)
        tg_gui_log("arexx: quit");
    return wants_window ? wish::reopen : wants_end ? wish::quit : wish::none;
}

}  // namespace

bool tg_gui_window_iconify_wait(tg_gui_state& state, tg_gui_window_session& session)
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
    while (true) {
        // Lines that came while the window closed have no signal any more.
        const wish wanted = take_lines(state, session);
        if (wanted != wish::none)
            return wanted == wish::reopen;
        const std::uint32_t signals = Wait(port->signal() | SIGBREAKF_CTRL_C | tg_gui_rexx_signal());
        if ((signals & SIGBREAKF_CTRL_C) != 0)
            return false;
        if (take_clicks(port))
            return true;
    }
}
