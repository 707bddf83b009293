// The window's menu strip, and the commands behind its items. A key with the Amiga key does the same as the
// item that names it.
#pragma once

#include <cstdint>

#include "gadtools.hpp"
#include "tg_gui_chat_window.hpp"

enum class tg_gui_window_command : std::uint32_t {
    none = 0,
    about = 1,
    help = 2,
    quit = 3,
    remove_chat = 4,
    send_file = 5,
    iconify = 6,
    own_screen = 7,
    copy = 8,
    paste = 9,
    cut = 10,
    reload_chats = 11,
    send_photo = 13,
    clear_photos = 22,
    emoji = 23,
    support = 35,
    find_in_chat = 36,
    find_in_all = 37,
    archive = 38,
    settings = 39,
    create_poll = 40,
    new_topic = 43,
    log_out = 44,
    devices = 45,
    contacts = 46,
    profile = 47,
    next_folder = 50,
    previous_folder = 51,
};

void tg_gui_window_run_command(tg_gui_chat_window& window, tg_gui_window_command command);
// `none` for a key that no item has.
tg_gui_window_command tg_gui_window_shortcut(std::uint16_t character);
// All that the user picked in one go.
void tg_gui_window_menu_pick(tg_gui_chat_window& window, const tg_gui_event& event);

// The strip on a window, as long as this exists. Without gadtools.library there is none.
class tg_gui_menu_strip {
public:
    tg_gui_menu_strip(Window* window, const tg_gui_options& options);
    ~tg_gui_menu_strip();
    tg_gui_menu_strip(const tg_gui_menu_strip&) = delete;
    tg_gui_menu_strip& operator=(const tg_gui_menu_strip&) = delete;

private:
    Window* window_;
    VisualInfo* look_;
    Menu* menus_ = nullptr;
};
// Emoji can be inserted as long as they are shown. For a window with a strip.
void tg_gui_menu_set_emoji(Window* window, bool on);
