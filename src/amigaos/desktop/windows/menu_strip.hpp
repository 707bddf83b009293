// The menu strip of a window while the user holds the menu button. As on the Amiga it is seen
// only then: an item is picked by letting go, and one more by the select button.
#pragma once

#include <vector>

#include "labelled_menu.hpp"
#include "surface.hpp"
#include "system_pens.hpp"

namespace host {

struct open_window;

struct placed_item {
    labelled_item* item;
    std::uint16_t code;
    area place;
};

struct placed_menu {
    const labelled_menu* menu;
    area title;
    area panel;
    std::vector<placed_item> items;
};

// Where everything is in a window of that size. A panel that is too high gets more columns.
std::vector<placed_menu> place_menus(Menu* menus, int width, int height);

class menu_strip {
public:
    explicit menu_strip(open_window& window);

    // True when something else is to be seen now.
    bool point_at(int x, int y);
    void pick();
    // The first of those that were picked; each knows the next one.
    std::uint16_t picked() const { return first_; }

    // Over the window's picture.
    void paint(BitMap& picture) const;

private:
    void paint_panel(RastPort& port, const placed_menu& menu) const;
    void paint_item(RastPort& port, const placed_item& item) const;

    system_pens pens_;
    std::vector<placed_menu> menus_;
    const placed_menu* open_ = nullptr;
    const placed_item* chosen_ = nullptr;
    std::uint16_t first_ = MENUNULL;
    MenuItem* last_ = nullptr;
};

}  // namespace host
