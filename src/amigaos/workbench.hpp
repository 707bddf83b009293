// The message of a start from an icon, and files dropped on windows. What else the program calls
// of workbench needs a desktop: desktop/services/workbench_icons.hpp.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "dos.hpp"
#include "exec.hpp"

struct WBArg {
    BPTR wa_Lock;  // the drawer that the name is in
    const char* wa_Name;
};

struct WBStartup {
    std::int32_t sm_NumArgs;
    const WBArg* sm_ArgList;  // the program's own icon comes first
};

struct Window;
struct AppWindow;

// Files dropped on an AppWindow or an AppIcon, all that were dropped together. A double-click on
// an AppIcon is one without files.
struct AppMessage : Message {
    std::uint32_t am_ID = 0;
    std::int32_t am_NumArgs = 0;
    const WBArg* am_ArgList = nullptr;
    std::int16_t am_MouseX = 0;  // in the window, with its border
    std::int16_t am_MouseY = 0;
};

// From here on the port gets what is dropped on the window. Null without a window: no desktop
// tells what is dropped on a terminal.
AppWindow* AddAppWindow(std::uint32_t id, Window* window, MsgPort* port);
void RemoveAppWindow(AppWindow* window);

namespace host {

// What the desktop tells. The paths are absolute.
void drop_files(const Window* window, const std::vector<std::string>& paths, int x, int y);

}  // namespace host
