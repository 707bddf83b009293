// Menus with what gadtools knows of them.
#pragma once

#include <cstdint>
#include <deque>

#include "intuition.hpp"

namespace host {

struct labelled_item final : MenuItem {
    const char* label = nullptr;  // null for a line between items
    const char* command = nullptr;
    std::uint32_t user_data = 0;

    bool can_be_chosen() const { return label != nullptr && (Flags & ITEMENABLED) != 0; }
};

struct labelled_menu final : Menu {
    explicit labelled_menu(const char* text) : title(text) {}

    void add(const char* label, const char* command, std::uint16_t flags, std::uint32_t user_data)
    {
        labelled_item item;
        item.label = label;
        item.command = command;
        item.Flags = flags | ITEMENABLED;
        item.user_data = user_data;
        items.push_back(item);
        (items.size() > 1 ? items[items.size() - 2].NextItem : FirstItem) = &items.back();
    }

    const char* title;
    std::deque<labelled_item> items;  // its elements stay where they are
};

// What MENUPICK says of an item.
constexpr std::uint16_t menu_code(std::size_t menu, std::size_t item)
{
    constexpr std::size_t no_submenu = 0x1F;
    return static_cast<std::uint16_t>((menu & 0x1F) | (item & 0x3F) << 5 | no_submenu << 11);
}

}  // namespace host
