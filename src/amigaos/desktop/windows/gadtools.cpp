#include "gadtools.hpp"

#include "labelled_menu.hpp"

Menu* CreateMenus(std::span<const NewMenu> table)
{
    Menu* first = nullptr;
    host::labelled_menu* menu = nullptr;
    for (const NewMenu& entry : table) {
        if (entry.nm_Type == NM_END)
            break;
        if (entry.nm_Type == NM_TITLE) {
            auto* const next = new host::labelled_menu(entry.nm_Label);
            (menu != nullptr ? menu->NextMenu : first) = next;
            menu = next;
        } else if (menu != nullptr) {
            menu->add(entry.nm_Label, entry.nm_CommKey, entry.nm_Flags, entry.nm_UserData);
        }
    }
    return first;
}

void FreeMenus(Menu* menus)
{
    while (menus != nullptr) {
        Menu* const next = menus->NextMenu;
        delete static_cast<host::labelled_menu*>(menus);
        menus = next;
    }
}

std::uint32_t GTMENUITEM_USERDATA(const MenuItem* item)
{
    return static_cast<const host::labelled_item*>(item)->user_data;
}

// A screen's pens and font are known whenever something is drawn there.
VisualInfo* GetVisualInfo(Screen* screen)
{
    return reinterpret_cast<VisualInfo*>(screen);
}

void FreeVisualInfo(VisualInfo* /*info*/) {}

// Menus are measured when they are shown: a window's size changes.
bool LayoutMenus(Menu* menus, VisualInfo* info)
{
    return menus != nullptr && info != nullptr;
}
