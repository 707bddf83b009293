/*
 * Places the titles, panels and items of a window's menus, follows the pointer over them, keeps
 * what is picked and paints it all. The constructor has place_menus work out the rectangles once;
 * point_at then sets open_ and chosen_ to elements of menus_, which pick and paint read. Picks are
 * chained through the items themselves: NextSelect of one holds the code of the next, and
 * ItemAddress turns a code back into its item.
 */
#include "menu_strip.hpp"

#include <algorithm>
#include <utility>

#include "amiga_key.hpp"
#include "open_window.hpp"

namespace host {
namespace {

int margin()
{
    return sized(8);
}

// Of a line between items.
int line_height()
{
    return sized(7);
}

std::string shortcut(const labelled_item& item)
{
    return item.command != nullptr ? std::string(amiga_key_name) + "+" + item.command : std::string();
}

int item_height(const labelled_item& item)
{
    return item.label != nullptr ? screen_font()->tf_YSize + 2 : line_height();
}

// All columns of a panel share this width. A shortcut counts with a gap before it, as paint_item
// puts it at the right end.
int column_width(RastPort& port, const labelled_menu& menu)
{
    int width = 0;
    for (const labelled_item& item : menu.items)
        if (item.label != nullptr)
            width = std::max(width, TextLength(&port, item.label) +
                                        (item.command != nullptr ? sized(24) + TextLength(&port, shortcut(item)) : 0));
    return width + 2 * margin();
}

// With the panel's corner at y 10, items 10 high and bottom at 100, the eighth item goes to 81. A
// ninth at 91 would leave no row for the panel's lower edge, so it starts a new column at 11.
void place_items(placed_menu& menu, std::size_t number, int width, int bottom)
{
    int x = menu.panel.x + 1;
    int y = menu.panel.y + 1;
    for (std::size_t index = 0; index < menu.menu->items.size(); ++index) {
        auto& item = const_cast<labelled_item&>(menu.menu->items[index]);
        const int height = item_height(item);
        // An item at the top of a column stays there even when it is too high, as another column
        // would not help.
        if (y + height >= bottom && y > menu.panel.y + 1) {
            x += width;
            y = menu.panel.y + 1;
        }
        // Menu 1, item 2 gives 1 | 2 << 5 | 0x1F << 11, which is 0xF841.
        menu.items.push_back({&item, menu_code(number, index), {x, y, width, height}});
        menu.panel = menu.panel.around({x - 1, y - 1, width + 2, height + 2});
        y += height;
    }
}

}  // namespace

// Each menu must be a labelled_menu, since the cast doesn't check. Its number is its position in
// the chain, as ItemAddress counts it. Without a font nothing can be measured and the result is
// empty.
std::vector<placed_menu> place_menus(Menu* menus, int width, int height)
{
    RastPort port;
    InitRastPort(&port);
    std::vector<placed_menu> placed;
    if (port.Font == nullptr)
        return placed;
    int x = margin();
    for (const Menu* menu = menus; menu != nullptr; menu = menu->NextMenu) {
        const auto& labelled = static_cast<const labelled_menu&>(*menu);
        const int title = TextLength(&port, labelled.title) + 2 * margin();
        placed_menu& one = placed.emplace_back(
            placed_menu{&labelled, {x, 0, title, title_height() - 1}, {x, title_height() - 1, 1, 1}, {}});
        place_items(one, placed.size() - 1, column_width(port, labelled), height);
        // One at the right end moves back until it can be seen.
        const int beyond = std::min(std::max(one.panel.x + one.panel.width - width, 0), one.panel.x);
        // In a window 300 wide, a panel at 200 that is 150 wide moves back by 50. One at 40 that
        // is 400 wide moves by 40, not 140, or its left edge would be lost.
        one.panel.x -= beyond;
        for (placed_item& item : one.items)
            item.place.x -= beyond;
        x += title;
    }
    return placed;
}

menu_strip::menu_strip(open_window& window)
    : pens_(window.WScreen->ViewPort.ColorMap), menus_(place_menus(window.MenuStrip, window.Width, window.Height))
{
    // What was picked the last time doesn't count any more.
    for (const placed_menu& menu : menus_)
        for (const placed_item& item : menu.items)
            item.item->NextSelect = MENUNULL;
}

// A menu stays open when the pointer leaves its title, or its panel could not be reached; the
// chosen item is sought anew each time.
bool menu_strip::point_at(int x, int y)
{
    const placed_menu* const was_open = open_;
    const placed_item* const was_chosen = std::exchange(chosen_, nullptr);
    for (const placed_menu& menu : menus_)
        if (menu.title.contains(x, y))
            open_ = &menu;
    if (open_ != nullptr)
        for (const placed_item& item : open_->items)
            if (item.place.contains(x, y) && item.item->can_be_chosen())
                chosen_ = &item;
    return open_ != was_open || chosen_ != was_chosen;
}

// The last one picked still has MENUNULL in NextSelect, so it is compared by itself. After A and
// B, first_ is A's code and A holds B's.
void menu_strip::pick()
{
    // None twice, or the chain would have no end.
    const bool was_picked = chosen_ != nullptr && (chosen_->item == last_ || chosen_->item->NextSelect != MENUNULL);
    if (chosen_ == nullptr || was_picked)
        return;
    (last_ != nullptr ? last_->NextSelect : first_) = chosen_->code;
    last_ = chosen_->item;
}

void menu_strip::paint(BitMap& picture) const
{
    RastPort port;
    InitRastPort(&port);
    port.BitMap = &picture;
    fill(port, pens_[look::ground], {0, 0, picture.width(), title_height() - 1});
    fill(port, pens_[look::shadow], {0, title_height() - 1, picture.width(), 1});
    for (const placed_menu& menu : menus_) {
        const bool is_open = &menu == open_;
        if (is_open)
            fill(port, pens_[look::chosen], menu.title);
        write(port, pens_[is_open ? look::chosen_text : look::text], menu.title.x + margin(), 0, menu.menu->title);
    }
    if (open_ != nullptr)
        paint_panel(port, *open_);
}

void menu_strip::paint_panel(RastPort& port, const placed_menu& menu) const
{
    const area& panel = menu.panel;
    fill(port, pens_[look::shadow], panel);
    fill(port, pens_[look::ground], {panel.x + 1, panel.y + 1, panel.width - 2, panel.height - 2});
    for (const placed_item& item : menu.items)
        paint_item(port, item);
}

// The chosen item is known by its address, so this needs the element of menus_ itself, not a copy.
void menu_strip::paint_item(RastPort& port, const placed_item& placed) const
{
    const auto& [item, code, place] = placed;
    if (item->label == nullptr) {
        fill(port, pens_[look::shadow],
             {place.x + margin(), place.y + line_height() / 2, place.width - 2 * margin(), 1});
        return;
    }
    const bool is_chosen = &placed == chosen_;
    if (is_chosen)
        fill(port, pens_[look::chosen], place);
    const std::int32_t pen = pens_[is_chosen ? look::chosen_text : item->can_be_chosen() ? look::text : look::faint];
    if ((item->Flags & CHECKED) != 0) {
        const int side = sized(4);
        fill(port, pen, {place.x + side / 2, place.y + (place.height - side) / 2, side, side});
    }
    write(port, pen, place.x + margin(), place.y, item->label);
    const std::string keys = shortcut(*item);
    write(port, pen, place.x + place.width - margin() - TextLength(&port, keys), place.y, keys);
}

}  // namespace host

// --- what the program calls ---

bool SetMenuStrip(Window* window, Menu* menus)
{
    window->MenuStrip = menus;
    return true;
}

// The strip holds pointers to the menu items, so it is closed before the window gives them up.
void ClearMenuStrip(Window* window)
{
    host::close_menus(*static_cast<host::open_window*>(window));
    window->MenuStrip = nullptr;
}

// Undoes menu_code: 0xF841 goes one menu on, then two items on. The submenu bits are not read, and
// a number past the end of a chain gives null.
MenuItem* ItemAddress(const Menu* menus, std::uint16_t code)
{
    if (code == MENUNULL)
        return nullptr;
    for (std::uint16_t number = code & 0x1F; menus != nullptr && number > 0; --number)
        menus = menus->NextMenu;
    MenuItem* item = menus != nullptr ? menus->FirstItem : nullptr;
    for (int number = code >> 5 & 0x3F; item != nullptr && number > 0; --number)
        item = item->NextItem;
    return item;
}
