// What the program calls of workbench and needs a desktop for: icons of its own there, and
// opening what others open.
#pragma once

#include <cstdint>
#include <functional>

#include "icon.hpp"
#include "workbench.hpp"

struct AppIcon;

// A small window with a label. A click on it, or files dropped there, arrive as an AppMessage. One
// that is removed and added again stays where it was. The label is copied.
AppIcon* AddAppIcon(std::uint32_t id, const char* label, MsgPort* port, const DiskObject* icon);
bool RemoveAppIcon(AppIcon* icon);

enum drawer_view { show_as_it_is, show_all = 2 };
struct OpenTags {
    drawer_view WBOPENA_Show = show_as_it_is;
};
// Opens a file with the program that the user has for its kind, starts a program, or shows a
// drawer: some desktops do that only when something in it is selected. The name is absolute. False
// when the desktop refuses.
bool OpenWorkbenchObject(const char* name, const OpenTags& tags = {});

// Asks for every icon of an open drawer what to do with it.
enum class icon_pick { unselect, select, leave };
using icon_hook = std::function<icon_pick(const char* name)>;
bool ChangeWorkbenchSelection(const char* drawer, const icon_hook& hook);
