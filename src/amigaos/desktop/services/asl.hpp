// What the program calls of asl: asking the user for a file or a drawer. The library opens only
// where the desktop has such a dialog.
#pragma once

#include <string>

#include "intuition.hpp"

// To be given by name, in this order.
struct FileRequestTags {
    Window* ASLFR_Window = nullptr;
    const char* ASLFR_TitleText = "";
    const char* ASLFR_InitialDrawer = "";
    bool ASLFR_DrawersOnly = false;
};

// Names keep their bytes, whatever charset they are in.
struct FileRequester {
    FileRequestTags tags;
    std::string fr_Drawer;
    std::string fr_File;  // empty when a drawer was chosen
};

FileRequester* AllocAslRequest(const FileRequestTags& tags);
// Waits for the user. False when nothing was chosen.
bool AslRequest(FileRequester* request);
void FreeAslRequest(FileRequester* request);
