// What the program calls of icon. Here an icon is a text file: "NAME.info"
// beside the thing that it stands for, with one tooltype a line.
#pragma once

#include <cstdint>

inline constexpr std::uint8_t WBDRAWER = 2;
inline constexpr std::uint8_t WBTOOL = 3;
inline constexpr std::int32_t NO_ICON_POSITION = INT32_MIN;

struct DiskObject {
    const char* const* do_ToolTypes;  // ends with a null
    std::int32_t do_CurrentX;         // nothing here shows icons, so that no file keeps these
    std::int32_t do_CurrentY;
};

// Null when the thing has no icon.
DiskObject* GetDiskObject(const char* name);
DiskObject* GetDefDiskObject(std::uint8_t type);
bool PutDiskObject(const char* name, const DiskObject* icon);
void FreeDiskObject(DiskObject* icon);

// What stands behind "NAME=": empty for a tooltype that is only a name, null without one.
// Case doesn't count, here and below.
const char* FindToolType(const char* const* tooltypes, const char* name);
// Whether the value, a list parted by "|", has the word in it.
bool MatchToolValue(const char* value, const char* word);
