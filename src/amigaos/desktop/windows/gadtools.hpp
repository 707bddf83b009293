// What the program calls of gadtools: making menus from a table.
#pragma once

#include <cstdint>
#include <span>

#include "intuition.hpp"

enum menu_type : std::uint8_t { NM_TITLE, NM_ITEM, NM_END };

// A line between items.
inline constexpr const char* NM_BARLABEL = nullptr;

struct NewMenu {
    menu_type nm_Type = NM_END;
    const char* nm_Label = NM_BARLABEL;
    const char* nm_CommKey = nullptr;  // with the Amiga key
    std::uint16_t nm_Flags = 0;
    std::uint32_t nm_UserData = 0;
};

// The labels must last as long as the menus.
Menu* CreateMenus(std::span<const NewMenu> table);
void FreeMenus(Menu* menus);

std::uint32_t GTMENUITEM_USERDATA(const MenuItem* item);

struct VisualInfo;
VisualInfo* GetVisualInfo(Screen* screen);
void FreeVisualInfo(VisualInfo* info);
// Measures the menus for the screen, as GTMN_NewLookMenus asks. Before the strip is set.
bool LayoutMenus(Menu* menus, VisualInfo* info);
