// What the program calls of asl: asking the user for files, for a drawer, or for a name to save
// something under. The library opens only where the desktop has such a dialog.
#pragma once

#include <string>
#include <vector>

#include "intuition.hpp"

// To be given by name, in this order.
struct FileRequestTags {
    Window* ASLFR_Window = nullptr;
    const char* ASLFR_TitleText = "";
    const char* ASLFR_InitialDrawer = "";
    const char* ASLFR_InitialFile = "";     // only for saving
    const char* ASLFR_InitialPattern = "";  // "#?" is any text, and "(a|b)" one of two
    bool ASLFR_DoPatterns = false;
    bool ASLFR_DrawersOnly = false;
    bool ASLFR_DoMultiSelect = false;
    bool ASLFR_DoSaveMode = false;
};

// Names keep their bytes, whatever charset they are in.
struct FileRequester {
    FileRequestTags tags;
    std::string fr_Drawer;
    std::string fr_File;                  // empty when a drawer was chosen
    std::vector<std::string> fr_ArgList;  // all that were chosen, when it may be several
};

FileRequester* AllocAslRequest(const FileRequestTags& tags);
// Waits for the user. The window that has asked is active then. False when nothing was chosen.
bool AslRequest(FileRequester* request);
void FreeAslRequest(FileRequester* request);
