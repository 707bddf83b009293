/*
 * Brings a window's list, header and selection in line with a chat before the session goes there.
 * A full visit then opens the chat with its messages, while a begun one only sets out for it and
 * leaves the loading to a later call. Chats found by a search are first put among the known ones,
 * so that their title can be looked up, and are then visited in the same way.
 */
#include "tg_found_chat.hpp"

#include "tg_chat_folders.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_room.hpp"
#include "tg_gui_notify.hpp"
#include "tg_gui_text.hpp"
#include "tg_known_chats.hpp"
#include "tg_locale.hpp"

namespace {

// Leaves the title as it is for a chat that isn't known.
void set_title(tg_session& session, const tg_peer& chat, tg_display_text<48>& title)
{
    if (chat.kind == tg_peer_kind::self)
        title = tg_str(1786, "Saved Messages");
    else if (const tg_peer_cache_entry* const known = tg_gui_session_load_known(session).find(chat))
        tg_gui_driver_line_from_utf8(title, known->label());
}

// Its row, when the list shows chats and has one.
bool select_row(tg_gui_state& state, const tg_peer& chat)
{
    // While the sidebar lists something other than chats, no row is looked for and the selection
    // is cleared.
    tg_gui_chat_row* const row = state.sidebar.lists_chats() ? state.chats.find(tg_row_of_chat(chat)) : nullptr;
    state.chats.selected = row != nullptr ? state.chats.place_of(*row) : tg_gui_none;
    if (row == nullptr)
        return false;
    row->fresh = false;
    state.chats.bring_into_view = true;
    tg_gui_note_open_chat(state);
    return true;
}

// What the user did elsewhere ends here.
void show_as_open(tg_session& session, tg_gui_state& state, const tg_peer& chat)
{
    // For the session, comments are in the same chat as their group.
    if (session.open.is_thread && session.is_open_chat(chat))
        tg_gui_session_leave_place(session);
    if (state.menu.open)
        tg_gui_close_menu(state);
    // Whom the user has read leaves a folder of unread chats with him.
    if (!session.is_open_chat(chat) && state.sidebar.shows == tg_gui_list::chats && tg_gui_folder_shows_unread(session))
        tg_gui_session_reload_chats(session);
    state.chats.cursor.reset();
    state.touched = true;
    state.header = {};
    state.messages.scroll_offset = 0;
    // Comes after the reload above, which may change the rows that the selection points into.
    if (!select_row(state, chat)) {
        // Without a row in the list, one is made for the open chat alone, with its own title and
        // disc.
        state.open_chat = {true, tg_gui_chat_row(tg_row_of_chat(chat))};
        set_title(session, chat, state.open_chat.row.title);
        tg_gui_driver_set_disc(state.open_chat.row);
    }
    // Copied from the open chat's row in both cases, so this has to follow the selection or the
    // making of that row.
    state.header.title = state.open_chat.row.title;
    tg_gui_notify_seen(state, chat);
}

}  // namespace

void tg_gui_session_visit(tg_session& session, const tg_peer& chat, const tg_place_wish& wish)
{
    // Without a window there is nothing to prepare, and the chat is opened all the same.
    if (tg_gui_state* const state = session.state())
        show_as_open(session, *state, chat);
    tg_gui_session_open_chat(session, chat, wish);
}

void tg_gui_session_begin_visit(tg_session& session, const tg_peer& chat)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr || !session.is_open)
        return;
    show_as_open(session, *state, chat);
    tg_gui_session_set_out(session, chat);
}

tg_peer tg_gui_search_keep_entry(tg_session& session, const tg_peer_cache_entry& chat)
{
    const tg_peer peer = session.chat_with(chat.peer);
    // Saved Messages needs no place in the cache. For others a failure ends in an empty peer,
    // which tg_gui_search_open_entry takes as a reason not to go.
    if (peer.kind != tg_peer_kind::self && !tg_gui_search_cache_entry(session, chat))
        return {};
    tg_gui_session_load_known(session);
    return peer;
}

bool tg_gui_search_open_entry(tg_session& session, const tg_peer_cache_entry& chat)
{
    const tg_peer peer = tg_gui_search_keep_entry(session, chat);
    if (!peer)
        return false;
    // Done before the visit, which looks for the chat's row in the list.
    tg_gui_session_unhide_chat(session, peer);
    tg_gui_session_visit(session, peer);
    return true;
}
