/*
 * Turns the known chats into rows and hands them to the front end. The main path reads the file of
 * known chats, makes a row of each entry, drops rows by the hidden and archived lists, sets muted,
 * marked and selected, puts pinned chats first and lets the chosen folder filter the rest. Other
 * entry points take parts of that path for pickers, search results and numbered lists. The row
 * lists are static, so a returned span holds only until its list is filled again. Hidden, archived
 * and pinned chats have to be loaded before a filter asks for them.
 */
#include "tg_chat_list.hpp"

#include <algorithm>

#include "tg_avatar_store.hpp"
#include "tg_chat_folders.hpp"
#include "tg_chat_rows.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_notify.hpp"
#include "tg_notify_prefs.hpp"
#include "tg_topics.hpp"

namespace {

tg_session_chat_row row_of(const tg_session& session, const tg_peer_cache_entry& chat)
{
    // A private chat without title and username keeps an empty title here; only groups fall back
    // to the name of their kind.
    tg_session_chat_row row(tg_row_of_chat(chat.peer));
    row.title = chat.label();
    row.title_is_username = chat.title.empty() && !chat.username.empty();
    // A person without any name has left Telegram.
    if (row.title.empty() && chat.peer.is_group())
        row.title = tg_mtproto_peer_constructor_name(chat.peer.kind);
    row.unread = session.chats.unread.in(chat.peer);
    row.is_bot = chat.bot;
    row.chat_kind = chat.kind;
    return row;
}

tg_session_chat_row special_row(const tg_row_id& id, const char* title)
{
    tg_session_chat_row row(id);
    row.title = tg_locale_utf8(title);
    return row;
}

// Of somebody whom the user may not know. A name that the display has no letters for tells less than the username.
tg_session_chat_row row_of_found(const tg_session& session, const tg_peer_cache_entry& chat)
{
    tg_session_chat_row row = row_of(session, chat);
    tg_display_text<48> shown;
    tg_gui_driver_text_from_utf8(shown, row.title);
    if (!chat.username.empty() && shown.view().find_first_not_of("? ") == shown.view().npos) {
        row.title = chat.username;
        row.title_is_username = true;
    }
    return row;
}

// " (hidden)" behind the title, which is shortened for it.
void mark_hidden(tg_session_chat_row& row)
{
    constexpr std::size_t shown = 46;
    const std::string_view mark = tg_locale_utf8(tg_str(1775, " (hidden)"));
    // A translated mark of 46 bytes or more would leave no room, and the subtraction below would
    // wrap around; the title then stays unmarked. The English mark has 9 bytes, which leaves 37
    // for the title.
    if (mark.size() >= shown)
        return;
    row.title = row.title.view().substr(0, tg_cut_utf8::length(row.title, shown - mark.size()));
    row.title.append(mark);
}

void add_saved_messages(tg_chat_rows& rows)
{
    rows.add_last(special_row(tg_row_of_chat({tg_peer_kind::self}), tg_str(1786, "Saved Messages")));
}

void add_more_archived(tg_chat_rows& rows)
{
    rows.add_last(special_row({tg_row_kind::more_archived}, tg_str(1787, "More archived chats...")));
}

bool shows_folder(const tg_session& session)
{
    // The archive goes before the folder: while it is shown, the choice is kept but has no effect.
    // A folder that is gone counts as none.
    return !session.chats.shows_archive && tg_gui_folder_chosen(session) != nullptr;
}

// Archived chats are in their folders, too.
bool belongs_here(const tg_session& session, const tg_session_chat_row& row)
{
    const tg_session_chats& chats = session.chats;
    if (chats.hidden.contains(tg_hidden_chat(row.peer)))
        return false;
    const bool is_archived = chats.archived.contains(tg_archived_chat(row.peer));
    // An archived chat fails the first test in the main list, and passes by the second only while
    // a folder is shown, where the folder's filter then decides. In the archive shows_folder() is
    // false, so only archived chats pass.
    return is_archived == chats.shows_archive || (is_archived && shows_folder(session));
}

// Telegram has more of them than were read, or some found no place in the file of known chats.
bool has_more_archived(const tg_session& session)
{
    const tg_session_chats& chats = session.chats;
    const auto is_missing = [&](const tg_archived_chat& archived) {
        const auto is_it = [&archived](const tg_peer_cache_entry& chat) {
            return tg_archived_chat(chat.peer) == archived;
        };
        // One that the user took off his list gives way first, and isn't missed.
        return !chats.hidden.contains(tg_hidden_chat({.id = archived.id})) &&
               std::ranges::none_of(session.known.entries(), is_it);
    };
    // The flag is asked first, which spares the search of every known chat for each archived one.
    return chats.archive_is_partial || std::ranges::any_of(chats.archived.entries(), is_missing);
}

// On every device, or only here.
void set_muted(tg_session& session, tg_chat_rows& rows)
{
    const tg_gui_state* const state = session.state();
    const std::vector muted_here = state != nullptr && state->notifications.chat_file != nullptr
                                       ? tg_notify_muted_here(state->notifications.chat_file)
                                       : std::vector<tg_muted_here>();
    std::int64_t first_end = tg_no_end;
    for (tg_session_chat_row& row : rows.all()) {
        // Telegram tells the moment when a mute ends, the local file the seconds that are left.
        // Both are brought to seconds from now, and the longer one counts: 1000 there and 300 here
        // make 1000. A moment that has passed gives a negative number, which loses against the 0
        // for "not muted here". Only a row with a peer can take a local mute.
        const auto settings = tg_mtproto_peer_notify_get(session.notify_settings, row.peer);
        const auto here = std::ranges::find(muted_here, row.peer.id, &tg_muted_here::peer_id);
        const std::int64_t there = settings ? settings->mute_until - session.server_time() : 0;
        const std::int64_t seconds = std::max(there, row.peer && here != muted_here.end() ? here->seconds : 0);
        row.muted = seconds > 0;
        if (row.muted)
            first_end = std::min(first_end, seconds);
    }
    // The timer runs to the earliest end, so with mutes of 600 and 90 seconds it's due after 90,
    // and the list can be made anew then. The count of changes noted next tells later whether
    // these rows are out of date.
    session.mutes.end.start(first_end);
    session.mutes.listed = tg_mtproto_peer_notify_mute_changes(session.notify_settings);
}

void set_states(tg_session& session, tg_chat_rows& rows)
{
    set_muted(session, rows);
    for (tg_session_chat_row& row : rows.all()) {
        row.marked_unread =
            std::ranges::find(session.chats.marked_unread, row.peer) != session.chats.marked_unread.end();
        // Without the first test, a row that has no peer could equal an open chat that isn't
        // there, and would be selected.
        row.selected = session.open.chat && row.peer == session.open.chat;
    }
}

void keep_pictures(const tg_chat_rows& rows)
{
    // The set is made anew each time, so pictures of chats that left the list are no longer kept.
    tg_mtproto_avatar_keep_clear();
    for (const tg_session_chat_row& row : rows.all())
        tg_mtproto_avatar_keep(row.peer.id);
}

void add_known(const tg_session& session, tg_chat_rows& rows)
{
    rows.clear();
    // The user's own entry is left out, since callers that want it add it as "Saved Messages".
    for (const tg_peer_cache_entry& chat : session.known.entries())
        if (!chat.self)
            rows.add(row_of(session, chat));
}

tg_chat_rows& all_chats(tg_session& session)
{
    // One list serves all callers of this function, and they filter it in place. Whoever calls
    // next overwrites what the one before returned.
    static tg_chat_rows rows;
    tg_gui_session_load_known(session);
    add_known(session, rows);
    add_saved_messages(rows);
    return rows;
}

void list_chats(tg_session& session, tg_chat_rows& rows)
{
    // The order of steps matters. Saved Messages comes in before the states, so that it can be
    // selected. Pictures are kept before the folder filters, so that those of the whole main list
    // stay when the user changes folders. The folder comes after the general pins, as it puts its
    // own first. The row for more archived chats is added last and stays at the end.
    add_known(session, rows);
    session.chats.hidden.load();
    session.chats.hidden_messages.load();
    session.chats.archived.load();
    session.chats.pins.load();
    rows.keep_if([&session](const tg_session_chat_row& row) { return belongs_here(session, row); });
    if (!session.chats.shows_archive) {
        add_saved_messages(rows);
        keep_pictures(rows);
    }
    set_states(session, rows);
    rows.put_first(session.chats.pins.entries(), &tg_pinned_chat::peer);
    if (shows_folder(session))
        tg_gui_folder_filter(session, rows);
    if (session.chats.shows_archive && has_more_archived(session))
        add_more_archived(rows);
}

// Somebody may have given it another name. Where another program has taken it off the list, it stays open all the same.
void tg_gui_session_follow_open_chat(tg_session& session)
{
    const tg_peer_cache_entry* const known = session.known.find(session.open.chat);
    if (known == nullptr || session.open.label == known->label())
        return;
    // The session's label changes even where there is no window state; the rest is for the header
    // alone.
    session.open.label = known->label();
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    tg_gui_chat_row& row = state->open_chat.row;
    tg_gui_driver_line_from_utf8(row.title, known->label());
    tg_gui_driver_set_disc(row);
    state->header.title = row.title;
    state->unpainted.header = true;
}

// Whoever took the chat off the list, its news are none any more. Where the user reads comments, their group is hidden.
void forget_news_of_gone_chats(const tg_session& session, tg_gui_state& state)
{
    std::erase_if(state.notifications.tally, [&session](const tg_gui_notify_tally_entry& news) {
        // A hidden chat keeps its news while it is open, but one that is no longer known loses
        // them even then.
        const bool is_hidden = session.chats.hidden.contains(tg_hidden_chat(news.peer));
        return session.known.find(news.peer) == nullptr || (is_hidden && !session.is_open_chat(news.peer));
    });
}

// The bands above the list: the archive and the folder.
void show_bands(const tg_session& session, tg_gui_state& state)
{
    const tg_session_chats& chats = session.chats;
    tg_gui_sidebar& bands = state.sidebar;
    bands.archive_available = chats.has_archive() && !shows_folder(session);
    // Muted chats count in the number but don't raise the flag: 3 muted and 2 unmuted give 5 with
    // the flag, 3 and 0 give 3 without it.
    bands.archive_unread = chats.archive_unread.muted + chats.archive_unread.unmuted;
    bands.archive_unread_unmuted = chats.archive_unread.unmuted != 0;
    bands.has_folders = !chats.shows_archive && tg_gui_session_folder_count(session) > 1;
    // Cleared first, so that no old title stays behind when the band goes.
    bands.folder.clear();
    if (bands.has_folders)
        tg_gui_driver_text_from_utf8(bands.folder,
                                     tg_gui_session_folder_title(session, tg_gui_session_folder_current(session)));
}

}  // namespace

void tg_gui_session_reload_chats(tg_session& session)
{
    // A demonstration has a list of its own.
    if (*session.files.peer_cache == '\0')
        return;
    const bool has_open_chat = static_cast<bool>(session.open.chat);
    // The known chats come first, since the open chat's name and the news are checked against
    // them. Both are brought up to date even where topics are listed and the function ends early.
    tg_gui_session_load_known(session);
    tg_gui_session_follow_open_chat(session);
    tg_gui_state* const state = session.state();
    if (state != nullptr)
        forget_news_of_gone_chats(session, *state);
    if (tg_gui_topics_project(session))
        return;
    static tg_chat_rows rows;
    list_chats(session, rows);
    // Has to be read before the front end gets the rows, because that may select the first one.
    // The selection is taken back below if no row is the open chat and either a chat is open or
    // nothing was selected before. With no chat open, a selection that was there stays.
    const bool was_selected = state != nullptr && state->chats.selected != tg_gui_none;
    session.front.on_chat_list_changed(session.chats.shows_archive ? tg_gui_list::archive : tg_gui_list::chats,
                                       rows.all());
    if (state == nullptr)
        return;
    show_bands(session, *state);
    // The driver selects the first row where none is. Its news would stay silent, as the open chat's do.
    if ((has_open_chat || !was_selected) && std::ranges::none_of(rows.all(), &tg_session_chat_row::selected))
        state->chats.selected = tg_gui_none;
}

void tg_gui_session_project_cached(tg_session& session)
{
    // The choice has to be there before the list is made, which is filtered by it.
    tg_gui_folder_load_choice(session);
    tg_gui_session_reload_chats(session);
}

std::span<const tg_session_chat_row> tg_gui_session_all_chats(tg_session& session)
{
    tg_chat_rows& rows = all_chats(session);
    // Only the old group is compared, so the supergroup that follows it stays in the list.
    rows.keep_if([&outlived = session.chats.outlived](const tg_session_chat_row& row) {
        return std::ranges::find(outlived, row.peer, &tg_moved_group::from) == outlived.end();
    });
    return rows.all();
}

std::span<const tg_session_chat_row> tg_gui_session_main_chats(tg_session& session)
{
    tg_session_chats& chats = session.chats;
    tg_chat_rows& rows = all_chats(session);
    chats.hidden.load();
    chats.archived.load();
    chats.pins.load();
    // belongs_here() won't do, as its answer changes with the archive or folder on show.
    rows.keep_if([&chats](const tg_session_chat_row& row) {
        return !chats.hidden.contains(tg_hidden_chat(row.peer)) && !chats.archived.contains(tg_archived_chat(row.peer));
    });
    rows.put_first(chats.pins.entries(), &tg_pinned_chat::peer);
    return rows.all();
}

void tg_gui_session_show_filterable_chats(tg_session& session, tg_gui_list which)
{
    tg_chat_rows& rows = all_chats(session);
    session.chats.hidden.load();
    for (tg_session_chat_row& row : rows.all())
        if (session.chats.hidden.contains(tg_hidden_chat(row.peer)))
            mark_hidden(row);
    session.front.on_chat_list_changed(which, rows.all());
}

void tg_gui_session_show_found_chats(tg_session& session, tg_gui_list which, bool has_more_archived)
{
    static tg_chat_rows rows;
    rows.clear();
    for (const tg_peer_cache_entry& chat : session.chats.found) {
        tg_session_chat_row row = row_of_found(session, chat);
        // Contacts come this way too, and their rows stand for people instead of chats.
        if (which == tg_gui_list::contacts)
            row.kind = tg_row_kind::person;
        rows.add(row);
        tg_mtproto_avatar_offer(chat.peer.id, chat.photo);
    }
    if (has_more_archived)
        add_more_archived(rows);
    session.front.on_chat_list_changed(which, rows.all());
}

std::vector<tg_numbered_chat> tg_gui_session_numbered_chats(tg_session& session)
{
    static tg_chat_rows rows;
    tg_gui_session_load_known(session);
    add_known(session, rows);
    // Numbers are places among all known chats, taken before anything is dropped, so they don't
    // change with the folder. With A, B and C known and B hidden, the result is 1 for A and 3 for
    // C.
    std::vector<tg_peer> numbers;
    for (const tg_session_chat_row& row : rows.all())
        numbers.push_back(row.peer);
    session.chats.hidden.load();
    session.chats.archived.load();
    rows.keep_if([&session](const tg_session_chat_row& row) { return belongs_here(session, row); });
    set_states(session, rows);
    if (shows_folder(session))
        tg_gui_folder_filter(session, rows);
    std::vector<tg_numbered_chat> chats;
    for (const tg_session_chat_row& row : rows.all()) {
        // The filters only take rows away or move them, so each row is found; places count from 0,
        // numbers from 1.
        const auto place = std::ranges::find(numbers, row.peer) - numbers.begin();
        chats.push_back({static_cast<std::uint32_t>(place + 1), row});
    }
    return chats;
}

bool tg_gui_session_reorder_chat(tg_session& session, const tg_peer& chat, const tg_peer& to)
{
    {
        // If the move fails, nothing is saved, and if saving fails, the list isn't made anew. The
        // change ends with its block, before the list is read again.
        tg_known_chats_change change(session);
        if (!tg_take_place(change.cache.entries(), chat, to, &tg_peer_cache_entry::peer) || !change.save())
            return false;
    }
    tg_gui_session_reload_chats(session);
    return true;
}
