/*
 * Builds the window's menu strip from one table of rows and looks up keyboard shortcuts in the
 * same table, so an item and its key can't lead to different commands. Each item carries its
 * command number as GadTools user data, and a pick walks the chain of chosen items and hands each
 * number to tg_gui_window_run_command. The strip object owns the menus and the visual info, while
 * picks and the emoji switch reach the menus through the window's MenuStrip field.
 */
#include "tg_gui_window_menu.hpp"

#include <algorithm>
#include <array>

#include "tg_gui_text.hpp"
#include "tg_log.hpp"

namespace {

using command = tg_gui_window_command;

// One entry of the strip. The command is none unless the row names one, as with titles and lines.
struct menu_row {
    menu_type type = NM_ITEM;
    std::uint32_t text = 0;         // of the catalog; 0 for a name, which stays as it is
    const char* english = nullptr;  // null for a line between items
    const char* key = nullptr;
    command runs = command::none;
};
// Text 0 skips the catalog, so the null label reaches CreateMenus unchanged.
constexpr menu_row bar;

// A title begins a menu, and the items after it belong to it until the next title. The numbers are
// catalog ids and not positions, so a row can move without changing its number. Keys must be upper
// case and unique, because the shortcut lookup compares upper case and takes the first match.
constexpr std::array menu_rows{
    menu_row{NM_TITLE, 0, "Sorvane"},
    menu_row{NM_ITEM, 1, "Iconify", "I", command::iconify},
    menu_row{NM_ITEM, 2, "Settings...", "T", command::settings},
    menu_row{NM_ITEM, 3, "About...", nullptr, command::about},
    menu_row{NM_ITEM, 4, "Help...", nullptr, command::help},
    menu_row{NM_ITEM, 5, "Support development...", nullptr, command::support},
    bar,
    menu_row{NM_ITEM, 25, "My profile...", nullptr, command::profile},
    menu_row{NM_ITEM, 23, "Devices...", nullptr, command::devices},
    menu_row{NM_ITEM, 6, "Log out...", nullptr, command::log_out},
    menu_row{NM_ITEM, 7, "Quit", "Q", command::quit},

    menu_row{NM_TITLE, 8, "Edit"},
    menu_row{NM_ITEM, 9, "Cut", "X", command::cut},
    menu_row{NM_ITEM, 10, "Copy", "C", command::copy},
    menu_row{NM_ITEM, 11, "Paste", "V", command::paste},
    bar,
    menu_row{NM_ITEM, 12, "Find in chat...", "S", command::find_in_chat},
    menu_row{NM_ITEM, 13, "Find in all chats...", "G", command::find_in_all},

    menu_row{NM_TITLE, 14, "Chats"},
    menu_row{NM_ITEM, 15, "Remove chat from list", "R", command::remove_chat},
    menu_row{NM_ITEM, 16, "Reload chat list", nullptr, command::reload_chats},
    menu_row{NM_ITEM, 17, "Archived chats", "A", command::archive},
    menu_row{NM_ITEM, 26, "Next folder", ".", command::next_folder},
    menu_row{NM_ITEM, 27, "Previous folder", ",", command::previous_folder},
    menu_row{NM_ITEM, 24, "Contacts...", nullptr, command::contacts},
    menu_row{NM_ITEM, 18, "New topic...", nullptr, command::new_topic},
    bar,
    menu_row{NM_ITEM, 19, "Send file...", "F", command::send_file},
    menu_row{NM_ITEM, 20, "Send photo...", "P", command::send_photo},
    menu_row{NM_ITEM, 21, "Create poll...", nullptr, command::create_poll},
    menu_row{NM_ITEM, 22, "Insert emoji...", "E", command::emoji},
};

Menu* make_menus()
{
    std::array<NewMenu, menu_rows.size() + 1> table;
    std::ranges::transform(menu_rows, table.begin(), [](const menu_row& row) {
        const char* const label = row.text != 0 ? tg_str(row.text, row.english) : row.english;
        return NewMenu{row.type, label, row.key, 0, static_cast<std::uint32_t>(row.runs)};
    });
    return CreateMenus(table);
}

// Reverses the cast of make_menus: the user data is the number of the command.
void run(tg_gui_chat_window& window, const MenuItem& item)
{
    tg_gui_window_run_command(window, static_cast<command>(GTMENUITEM_USERDATA(&item)));
}

}  // namespace

tg_gui_window_command tg_gui_window_shortcut(std::uint16_t character)
{
    // A 'q' becomes 'Q' and finds Quit. Characters from 0x80 up become '\0', which is no row's
    // key, so they end as none.
    const char key = character < 0x80 ? tg_gui_ascii_upper(static_cast<char>(character)) : '\0';
    const auto* const row = std::ranges::find_if(
        menu_rows, [key](const menu_row& each) { return each.key != nullptr && *each.key == key; });
    return row != menu_rows.end() ? row->runs : command::none;
}

void tg_gui_window_menu_pick(tg_gui_chat_window& window, const tg_gui_event& event)
{
    tg_gui_log("menu: pick");
    window.let_go();
    // The strip is taken once, and NextSelect is read after the command has run, so a command must
    // not free these menus while the chain is walked. ItemAddress gives null at the end of the
    // chain, or at once if nothing was picked.
    const Menu* const menus = window.window->MenuStrip;
    for (const MenuItem* item = ItemAddress(menus, event.code); item != nullptr;
         item = ItemAddress(menus, item->NextSelect))
        run(window, *item);
}

tg_gui_menu_strip::tg_gui_menu_strip(Window* window, const tg_gui_options& options)
    : window_(window), look_(GetVisualInfo(window->WScreen))
{
    if (look_ == nullptr)
        return;
    // Kept in the member before the layout is tried, so that the destructor frees the menus even
    // if they never reach the window.
    menus_ = make_menus();
    if (menus_ == nullptr || !LayoutMenus(menus_, look_))
        return;
    SetMenuStrip(window, menus_);
    tg_gui_menu_set_emoji(window, bool(options.emoji));
}

tg_gui_menu_strip::~tg_gui_menu_strip()
{
    // Intuition must let go of the strip before its memory is freed. The field is null if the
    // constructor gave up early.
    if (window_->MenuStrip != nullptr)
        ClearMenuStrip(window_);
    FreeMenus(menus_);
    FreeVisualInfo(look_);
}

void tg_gui_menu_set_emoji(Window* window, bool on)
{
    Menu* const menus = window->MenuStrip;
    if (menus == nullptr)
        return;
    // Items may not change while Intuition uses the strip, so it comes off, one flag is set or
    // cleared, and the same strip goes back on.
    ClearMenuStrip(window);
    for (const Menu* menu = menus; menu != nullptr; menu = menu->NextMenu)
        for (MenuItem* item = menu->FirstItem; item != nullptr; item = item->NextItem)
            if (GTMENUITEM_USERDATA(item) == static_cast<std::uint32_t>(command::emoji))
                item->Flags = static_cast<std::uint16_t>(on ? item->Flags | ITEMENABLED : item->Flags & ~ITEMENABLED);
    SetMenuStrip(window, menus);
}
