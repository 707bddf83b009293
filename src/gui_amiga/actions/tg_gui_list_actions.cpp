/*
 * Switches the chat list between the chats, the archive and the folders, reloads it, and moves
 * chats that the user drags. The session does the work; the functions here choose the call, reset
 * the scroll position or the cursor, and tell the user how it ended. Session calls can change the
 * rows, so chats are counted after such a call, and a drop copies the peers it needs before one.
 * Choosing a folder leads back from the archive first.
 */
#include "tg_gui_list_actions.hpp"

#include <algorithm>

#include "tg_chat_archive.hpp"
#include "tg_chat_folders.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_pins.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_gui_text.hpp"
#include "tg_session_life.hpp"

namespace {

// --- the archive ---

constexpr tg_wording reading_archive{199, "Reading the archive..."};
constexpr tg_wording archive_not_read{201, "Could not read the archive (network?)"};

// Without the rows that only lead to others.
std::size_t listed_chats(const tg_gui_state& state)
{
    const auto is_chat = [](const tg_gui_chat_row& row) { return static_cast<bool>(row.peer); };
    return static_cast<std::size_t>(std::ranges::count_if(state.chats.rows(), is_chat));
}

void say_number(tg_gui_chat_window& window, std::size_t chats, const tg_wording& one, const tg_wording& several)
{
    window.say_with(chats == 1 ? one : several, chats);
}

void read_pages(tg_gui_chat_window& window, tg_archive_from from, tg_gui_list which)
{
    window.announce(reading_archive);
    // No value means that the request failed, zero that there is nothing further. In both cases
    // the keys, the search text and the scroll position stay as they were.
    const std::optional chats = tg_gui_session_archive_more(window.session, from, which);
    if (chats.value_or(0) == 0) {
        window.say(chats ? tg_wording{202, "No more archived chats"} : archive_not_read);
        return;
    }
    tg_gui_give_keys(window.state, tg_gui_keys::search_box);
    window.state.search = {};
    window.state.chats.top = 0;
    window.drop_typed_ahead();
    say_number(window, *chats, {443, "Archive: %d chat - click one, ESC goes back"},
               {444, "Archive: %d chats - click one, ESC goes back"});
}

void enter_archive(tg_gui_chat_window& window)
{
    constexpr std::size_t few = 7;
    tg_session& session = window.session;
    window.announce(reading_archive);
    const bool refreshed = tg_gui_session_archive_refresh(session) == tg_outcome::answered;
    // After a failed refresh these are the entries known from before, which can still be shown
    // offline. With none at all the view is switched off, so the user doesn't end up in an empty
    // archive.
    const std::size_t archived = session.chats.archived.entries().size();
    tg_gui_session_set_archive_view(session, archived > 0);
    // Counted after the view was switched, because it counts the rows now in the list. With 20
    // archived chats and 5 rows, pages are read from Telegram at once; with 50 rows of 200 the
    // user is told that these are the newest.
    const std::size_t listed = listed_chats(window.state);
    if (archived == 0)
        window.say(refreshed ? tg_wording{200, "The archive is empty"} : archive_not_read);
    else if (!refreshed)
        say_number(window, listed, {439, "Archive (offline): %d chat - ESC goes back"},
                   {440, "Archive (offline): %d chats - ESC goes back"});
    else if (listed < archived && listed <= few)
        read_pages(window, tg_archive_from::beginning, tg_gui_list::archive_pages);
    else if (listed < archived || session.chats.archive_is_partial)
        window.say_with({404, "Archive: newest %d chats - ESC goes back"}, listed);
    else
        say_number(window, listed, {441, "Archive: %d chat - ESC goes back"},
                   {442, "Archive: %d chats - ESC goes back"});
}

// --- folders ---

tg_display_text<56> folder_label(const tg_session& session, std::size_t tab)
{
    tg_display_text<54> title;
    tg_gui_driver_text_from_utf8(title, tg_gui_session_folder_title(session, tab));
    // The mark takes two characters, so the label has room for two more than the title. A label
    // therefore also changes when another folder becomes the current one.
    tg_display_text<56> label(tab == tg_gui_session_folder_current(session) ? "> " : "  ");
    label.append(title.empty() ? std::string_view(tg_str(1472, "All chats")) : title.view());
    return label;
}

// --- a chat's place ---

// Pinned chats have an order of their own, which Telegram keeps.
void move_pin(tg_gui_chat_window& window, const tg_peer& chat, const tg_peer& to)
{
    if (!tg_gui_session_move_pin(window.session, chat, to))
        return;
    window.announce({315, "Moving the pin..."});
    if (tg_gui_session_send_pins(window.session) == tg_outcome::answered)
        window.say_ready();
    else
        window.say(316, "Could not move the pin");
}

}  // namespace

void tg_gui_window_show_archive(tg_gui_chat_window& window, bool is_shown)
{
    tg_gui_state& state = window.state;
    // While a chat is picked for forwarding, the list has to keep its targets, so the switch is
    // ignored.
    if (!window.shows_chats() || !window.session.is_open || state.sidebar.shows == tg_gui_list::forward_targets)
        return;
    // Escape leads back from there.
    tg_gui_give_keys(state, tg_gui_keys::nobody);
    state.chats.cursor.reset();
    if (is_shown) {
        enter_archive(window);
    } else {
        tg_gui_session_set_archive_view(window.session, false);
        window.say_ready();
    }
}

void tg_gui_window_show_more_archived(tg_gui_chat_window& window)
{
    const tg_gui_list shown = window.state.sidebar.shows;
    // In these two lists reading goes on behind the last page, and the kind of list stays. From
    // another list it starts at the beginning, and the result is shown as found chats.
    if (shown == tg_gui_list::archive_pages || shown == tg_gui_list::found_chats)
        read_pages(window, tg_archive_from::last_page, shown);
    else
        read_pages(window, tg_archive_from::beginning, tg_gui_list::found_chats);
}

void tg_gui_window_folder_pick(tg_gui_chat_window& window, std::int32_t tab)
{
    const tg_gui_sidebar& sidebar = window.state.sidebar;
    if (!window.session.is_open || !window.shows_chats() || sidebar.lists_found())
        return;
    const auto tabs = static_cast<std::int32_t>(tg_gui_session_folder_count(window.session));
    if (tabs == 0) {
        window.say(566, "This account has no chat folders");
        return;
    }
    // Neither the archive nor a forum's topics have folders.
    if (sidebar.shows != tg_gui_list::chats)
        tg_gui_window_show_archive(window, false);
    // Wraps around in both directions, since % keeps the sign of its left side. With 4 tabs, -1
    // gives -1 + 4 = 3, the last tab, and 4 gives 0.
    tg_gui_session_folder_select(window.session, static_cast<std::size_t>((tab % tabs + tabs) % tabs));
    // It begins at its top, wherever the open chat stands in it.
    window.state.chats.top = 0;
    window.state.chats.bring_into_view = false;
    // Asked for when the folder shows no chat at all, to explain why it looks empty.
    const std::size_t older = listed_chats(window.state) == 0 ? tg_gui_folder_older_chats(window.session) : 0;
    if (sidebar.folder.empty())
        window.say(1472, "All chats");
    else if (older > 0)
        window.say_with({2942, "Folder: %s - older chats (%d): find them by name"}, sidebar.folder, older);
    else
        window.say_with({1471, "Folder: %s"}, sidebar.folder);
}

void tg_gui_window_change_folder(tg_gui_chat_window& window, std::int32_t tabs)
{
    const auto current = static_cast<std::int32_t>(tg_gui_session_folder_current(window.session));
    tg_gui_window_folder_pick(window, current + tabs);
}

void tg_gui_window_open_folder_menu(tg_gui_chat_window& window)
{
    tg_gui_menu& menu = window.state.menu;
    // Folders beyond the menu's room are left out; tg_gui_window_change_folder still reaches them.
    const std::size_t count = std::min(tg_gui_session_folder_count(window.session), menu.list.size());
    for (std::size_t tab = 0; tab < count; ++tab)
        menu.list[tab] = folder_label(window.session, tab);
    menu.list_count = static_cast<std::int32_t>(count);
    tg_gui_folder_menu_open(window.state, window.backend);
    window.state.unpainted.all = true;
}

void tg_gui_window_pick_in_folder_menu(tg_gui_chat_window& window, const tg_gui_context_item& item)
{
    const tg_gui_menu& menu = window.state.menu;
    const auto place = static_cast<std::size_t>(item.place);
    // The labels are compared after this call, so closing the menu must leave menu.list as it is.
    tg_gui_close_menu(window.state);
    // Another device may have changed the folders meanwhile.
    if (item.action == tg_gui_action::list_item && folder_label(window.session, place) == menu.list[place].view())
        tg_gui_window_folder_pick(window, item.place);
}

void tg_gui_window_reload_list(tg_gui_chat_window& window)
{
    const tg_gui_state& state = window.state;
    if (!window.shows_chats() || !window.session.is_open)
        return;
    tg_gui_window_leave_search(window);
    tg_gui_window_put_back_chats(window);
    window.announce({163, "Reloading chat list..."});
    if (tg_gui_session_reload_chat_list(window.session) != tg_outcome::answered) {
        window.say(164, "Reload failed");
        return;
    }
    // A forum's topics stay there.
    const std::size_t chats = state.sidebar.lists_chats() ? listed_chats(state) : window.session.known.count;
    window.say_with({392, "Chat list reloaded (%d chats)"}, chats);
}

void tg_gui_window_drop_chat(tg_gui_chat_window& window)
{
    tg_gui_chat_list& chats = window.state.chats;
    const std::int32_t from = chats.place_of(chats.pressed);
    const auto target = [&] { return tg_gui_chat_drop_target(window.state, window.backend, chats.drag_y); };
    // Taken twice, here while the drag is still on and again after it is cleared. The second
    // result lies lower when a pinned chat was pulled out of the pins.
    std::int32_t to = target();
    chats.pressed.reset();
    chats.dragging = false;
    // As long as it is dragged, a pinned chat is held among the pins.
    const bool is_below_pins = target() > to;
    chats.cursor.reset();
    window.state.unpainted.all = true;
    // It goes before the row under it, which moves up when it comes from above.
    to = std::min(to > from ? to - 1 : to, chats.count - 1);
    // Row 2 dropped on row 5 has become place 4 by now, and row 5 dropped on row 2 has stayed 2.
    // Row 2 dropped on row 3 comes out as 2 again, which is no move.
    if (from == tg_gui_none || from == to || !window.state.sidebar.lists_chats())
        return;
    const tg_gui_chat_row& dragged = *chats.at(from);
    const tg_gui_chat_row& other = *chats.at(to);
    const bool are_chats = dragged.kind == tg_row_kind::chat && other.kind == tg_row_kind::chat;
    // Other chats may stand in these rows then.
    const tg_peer chat = dragged.peer;
    const tg_peer place = other.peer;
    if (dragged.pinned && is_below_pins)
        return;
    // Pins move among pins, and plain chats among plain chats. A drop that mixes them does
    // nothing, so dragging neither pins nor unpins a chat.
    if (dragged.pinned && other.pinned)
        move_pin(window, chat, place);
    else if (!dragged.pinned && !other.pinned && are_chats)
        tg_gui_session_reorder_chat(window.session, chat, place);
}
