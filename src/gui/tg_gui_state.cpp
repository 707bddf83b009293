/*
 * Finds rows and messages in the window's state and makes the changes that reach over several of
 * its parts. Lookups go by a row's identity or a message's id, since places shift when a list is
 * filled anew. Showing another list empties the sidebar, and the caller then adds rows and selects
 * one. The open chat is the selected row while chats are listed, and otherwise a copy, which has
 * to be kept before the list is emptied.
 */
#include "tg_gui_state.hpp"

#include <algorithm>
#include <utility>

namespace {

// Null while the sidebar shows no chats.
const tg_gui_chat_row* selected_chat(const tg_gui_state& state)
{
    return state.sidebar.lists_chats() ? state.chats.at(state.chats.selected) : nullptr;
}

}  // namespace

std::int32_t tg_gui_chat_list::place_of(const std::optional<tg_row_id>& row) const
{
    // No row asked for and a row not found both end at `rows().end()`, and so give `tg_gui_none`.
    const auto found = row ? std::ranges::find(rows(), *row) : rows().end();
    return found != rows().end() ? static_cast<std::int32_t>(found - rows().begin()) : tg_gui_none;
}

tg_gui_chat_row* tg_gui_chat_list::add(const tg_row_id& row)
{
    if (rows().size() == row_list.size())
        return nullptr;
    tg_gui_chat_row& added = row_list[static_cast<std::size_t>(count++)];
    // Emptying a list only resets its count, so this slot may still hold an earlier row's title
    // and unread count.
    added = tg_gui_chat_row(row);
    return &added;
}

std::int32_t tg_gui_transcript::place_of(std::uint32_t message_id) const
{
    const auto found = std::ranges::find(rows(), message_id, &tg_gui_message_row::id);
    return message_id != 0 && found != rows().end() ? static_cast<std::int32_t>(found - rows().begin()) : tg_gui_none;
}

const tg_gui_message_row& tg_gui_transcript::post_of(const tg_gui_message_row& row) const
{
    const std::uint64_t album = row.extras.album_id;
    // With albums 0, 7, 7 in the rows, the third row gives the second. Album 0 means none, and
    // would find the first row without an album.
    const auto first = std::ranges::find(rows(), album, [](const auto& each) { return each.extras.album_id; });
    return album != 0 && first != rows().end() ? *first : row;
}

const tg_gui_placed_message* tg_gui_transcript_layout::find(std::uint32_t id) const
{
    const auto found = std::ranges::find(placed, id, &tg_gui_placed_message::id);
    return found != placed.end() ? &*found : nullptr;
}

const tg_gui_transcript_layout& tg_gui_aimed_layout(const tg_gui_state& state)
{
    // After several moves in a row the oldest layout counts, until `former` is emptied.
    return state.former.empty() ? state.layout : state.former.front().messages;
}

bool tg_gui_has_just_moved(const tg_gui_state& state, std::uint32_t message_id)
{
    const tg_gui_placed_message* const before = tg_gui_aimed_layout(state).find(message_id);
    const tg_gui_placed_message* const now = state.layout.find(message_id);
    return before != nullptr && now != nullptr && before->top != now->top;
}

tg_gui_chat_list& tg_gui_show_list(tg_gui_state& state, tg_gui_list shows)
{
    // The row it is about may not come back. A menu without a sidebar row stays open.
    if (state.menu.open && state.menu.row)
        tg_gui_close_menu(state);
    tg_gui_chat_list& list = state.chats;
    list.count = list.selected = 0;
    state.unpainted.all = true;
    // The same list filled anew keeps its cursor and scroll position.
    if (std::exchange(state.sidebar.shows, shows) != shows) {
        state.unseen.note(tg_gui_unseen::change::rows);
        list.cursor.reset();
        list.top = 0;
        list.bring_into_view = true;
        state.sidebar.layout.rows.clear();
        state.former.clear();
    }
    // Going from the archive to topics leaves `behind` at the archive.
    if (state.sidebar.lists_chats())
        state.sidebar.behind = shows;
    return list;
}

void tg_gui_close_menu(tg_gui_state& state)
{
    state.menu.open = state.reactions.open = false;
    state.menu.kind = tg_gui_menu_kind::normal;
    state.unpainted.all = true;
}

void tg_gui_give_keys(tg_gui_state& state, tg_gui_keys to)
{
    const tg_gui_keys from = std::exchange(state.keys, to);
    if (from == to)
        return;
    state.unpainted.all = true;
    if (from != tg_gui_keys::nobody)
        state.status.clear();
    // The composer's text stays, while a search loses its text and its scope.
    if (from == tg_gui_keys::composer)
        state.emoji.open = state.mentions.open = state.composer.selecting = false;
    else if (from == tg_gui_keys::search_box)
        state.search = {};
}

const tg_gui_chat_row* tg_gui_open_chat_row(const tg_gui_state& state)
{
    if (const tg_gui_chat_row* const selected = selected_chat(state))
        return selected;
    return state.open_chat.valid ? &state.open_chat.row : nullptr;
}

tg_peer tg_gui_open_chat_peer(const tg_gui_state& state)
{
    const tg_gui_chat_row* const chat = tg_gui_open_chat_row(state);
    return chat != nullptr ? chat->peer : tg_peer();
}

bool tg_gui_sees_newest(const tg_gui_state& state)
{
    // An offset of 0 isn't enough: with `newer_cut` the lowest row isn't the newest message.
    return state.touched && !state.notifications.away && !state.settings.shown && state.messages.scroll_offset == 0 &&
           !state.messages.newer_cut;
}

std::int32_t tg_gui_unread_in(const tg_gui_state& state, const tg_gui_chat_row& row)
{
    // A chat's own row also tells of what stands elsewhere in it.
    const bool is_whole = row.kind == tg_row_kind::topic || !state.shows_part;
    // Among found rows one is only marked.
    const bool is_open = !state.sidebar.lists_found() && state.chats.place_of(row) == state.chats.selected;
    // A row with 5 unread gives 0 while its newest message is in sight, and 5 again once the user
    // scrolls up.
    return is_open && is_whole && tg_gui_sees_newest(state) ? 0 : row.unread;
}

void tg_gui_note_open_chat(tg_gui_state& state)
{
    if (const tg_gui_chat_row* const selected = selected_chat(state))
        state.open_chat = {true, *selected};
}

void tg_gui_title_from_selection(tg_gui_state& state)
{
    const tg_gui_chat_row* const selected = selected_chat(state);
    state.header.title = selected != nullptr ? selected->title.view() : std::string_view("Sorvane");
    // Noting the chat changes nothing without a selection, so the former one would stay open.
    state.open_chat = {};
    tg_gui_note_open_chat(state);
}
