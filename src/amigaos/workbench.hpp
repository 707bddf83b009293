// What the program calls of workbench, and the message of a start from an icon.
#pragma once

#include <cstdint>

#include "dos.hpp"

struct WBArg {
    BPTR wa_Lock;  // the drawer that the name is in
    const char* wa_Name;
};

struct WBStartup {
    std::int32_t sm_NumArgs;
    const WBArg* sm_ArgList;  // the program's own icon comes first
};

struct AppWindow;
struct Window;

// Files dropped on the window are told to the program. Null: no desktop here does it yet.
AppWindow* AddAppWindow(std::uint32_t id, Window* window);
