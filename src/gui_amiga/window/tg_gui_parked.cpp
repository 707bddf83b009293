#include "tg_gui_parked.hpp"

#include "tg_guard.hpp"
#include "tg_gui_library.hpp"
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

}  // namespace

bool tg_gui_window_iconify_wait(tg_gui_state&)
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
        const std::uint32_t signals = Wait(port->signal() | SIGBREAKF_CTRL_C);
        if ((signals & SIGBREAKF_CTRL_C) != 0)
            return false;
        if (take_clicks(port))
            return true;
    }
}
