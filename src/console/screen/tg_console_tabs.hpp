// The bar of chats that the function keys open.
#pragma once

#include <cstddef>
#include <span>
#include <string>

struct tg_console_tab {
    std::string name;
    bool is_open = false;
    bool has_news = false;
};

// As many of the tabs as fit, the first one on F1. More of them are worth more than longer names.
std::size_t tg_console_tabs_fitting(std::span<const tg_console_tab> tabs, std::size_t width);
std::string tg_console_tabs_bar(std::span<const tg_console_tab> tabs, std::size_t width);
