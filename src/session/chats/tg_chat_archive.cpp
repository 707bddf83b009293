/*
 * Reads the chats that the user archived at Telegram, keeps the session's list of them up to date,
 * and moves chats in and out. Refreshing and showing more both walk the pages through
 * `read_archive`, but a refresh starts with a cursor of its own, while showing more goes on from
 * `session.chats.archive_end`. What was read goes into `chats.archived`, and after a refresh some
 * of it also into the file of known chats. A move is first asked of Telegram and changes the
 * session only when that was answered.
 */
#include "tg_chat_archive.hpp"

#include <algorithm>

#include "tg_chat_list.hpp"
#include "tg_chat_reader.hpp"
#include "tg_chat_room.hpp"
#include "tg_log.hpp"

namespace {

void log_page(int number, const tg_chat_cursor& cursor, std::size_t known, std::size_t held)
{
    const auto archived = std::ranges::count(cursor.page.entries(), tg_archive_list, &tg_peer_cache_entry::folder);
    tg_gui_log("archive: page %d archived=%lu new=%lu held=%lu date=%d", number, archived, held - known, held,
               cursor.has_more ? 1 : 0);
}

// The next chats that can be opened, until there are enough. A first page is enough for a good end.
tg_outcome read_archive(tg_session& session, tg_chat_cursor& cursor, std::size_t enough,
                        std::vector<tg_peer_cache_entry>& chats)
{
    constexpr int most_pages = 8;
    for (int pages = 0; pages < most_pages && cursor.has_more && chats.size() < enough; ++pages) {
        const tg_outcome outcome = tg_read_dialogs(session, tg_archive_list, tg_dialogs_per_page, cursor);
        // An error after the first page still ends well, with the chats collected so far; on the
        // first page it is the caller's outcome.
        if (outcome != tg_outcome::answered)
            return pages > 0 ? tg_outcome::answered : outcome;
        const std::size_t known = chats.size();
        // Pages can overlap and can name chats of other lists, so only archived ones that aren't
        // held yet are added.
        for (const tg_peer_cache_entry& chat : cursor.page.entries())
            if (chat.folder == tg_archive_list && chat.can_be_opened() &&
                std::ranges::find(chats, chat.peer, &tg_peer_cache_entry::peer) == chats.end())
                chats.push_back(chat);
        // A page that brought nothing new ends the walk, whatever the cursor said. Callers read
        // `has_more` as the sign that there is more to show.
        if (chats.size() == known)
            cursor.has_more = false;
        log_page(pages + 1, cursor, known, chats.size());
    }
    return tg_outcome::answered;
}

// So many of them are in the file of known chats, as long as there is room: the archive's rows come from there.
void add_to_known(tg_session& session, std::span<const tg_peer_cache_entry> chats)
{
    // Chats that are stored already get a new title at most, but they count as taken. If the first
    // 30 are known, only 2 new ones can join. New ones stop when 120 are stored, as 119 is the
    // last count that lets one in.
    constexpr std::size_t most_joining = 32;
    constexpr std::uint32_t most_stored = 119;
    tg_known_chats_change change(session);
    tg_peer_cache& stored = change.cache;
    tg_sign_known_chats(session, stored);
    std::size_t taken = 0;
    for (const tg_peer_cache_entry& chat : chats) {
        if (tg_peer_cache_entry* const known = stored.find(chat.peer)) {
            if (!chat.title.empty())
                known->title = chat.title;
            ++taken;
        } else if (taken < most_joining && stored.count <= most_stored) {
            stored.entry_list[stored.count++] = chat;
            ++taken;
        }
    }
    // The entries were written directly, so the cache has to count them again before it is saved.
    stored.recount();
    (void)change.save();
}

// What is in the archive now; when all of it was read, nothing else is.
void note_archived(tg_session& session, std::span<const tg_peer_cache_entry> chats, bool is_all)
{
    std::vector<tg_archived_chat> found;
    for (const tg_peer_cache_entry& chat : chats)
        found.emplace_back(chat.peer);
    session.chats.archived.change([found, is_all](std::vector<tg_archived_chat>& archived) {
        // Kept to tell whether anything changed. A list that is cleared and filled with the same
        // chats in the same order is equal to it, and gives false.
        const std::vector<tg_archived_chat> before = archived;
        if (is_all)
            archived.clear();
        for (const tg_archived_chat& entry : found)
            if (std::ranges::find(archived, entry) == archived.end())
                archived.push_back(entry);
        return archived != before;
    });
}

void note_if_empty(tg_session_chats& chats)
{
    // A partial reading proves nothing about the pages behind it, so an empty list counts as an
    // empty archive only when the reading was whole.
    if (!chats.archived.entries().empty() || chats.archive_is_partial)
        return;
    chats.archive_is_listed = false;
    chats.archive_unread = {};
}

// How much is unread in there is read again at once.
void renew_numbers(tg_session& session)
{
    session.readings[tg_reading::archive_numbers] = {};
    session.read_again(tg_reading::archive_numbers);
}

}  // namespace

tg_outcome tg_gui_session_archive_refresh(tg_session& session)
{
    constexpr std::size_t enough = 32;
    tg_gui_log("archive: refresh start");
    tg_chat_cursor cursor;
    std::vector<tg_peer_cache_entry> chats;
    const tg_outcome outcome = read_archive(session, cursor, enough, chats);
    if (outcome != tg_outcome::answered) {
        tg_gui_log("archive: refresh failed");
        return outcome;
    }
    // Set before the next two calls, which depend on it: only a whole reading may remove chats
    // from the list or call the archive empty.
    session.chats.archive_is_partial = cursor.has_more || !cursor.is_whole;
    note_archived(session, chats, !session.chats.archive_is_partial);
    note_if_empty(session.chats);
    add_to_known(session, chats);
    tg_gui_log("archive: refresh done");
    return outcome;
}

void tg_gui_session_set_archive_view(tg_session& session, bool is_shown)
{
    // What was read in there isn't unread any more.
    if (!is_shown)
        renew_numbers(session);
    // Topics and the archive take the same place, so showing or leaving the archive ends the
    // topics. The flags come before the reload, which has to see them.
    session.chats.shows_archive = is_shown;
    session.chats.shows_topics = false;
    tg_gui_session_reload_chats(session);
}

bool tg_gui_archived_set(tg_session& session, const tg_peer& chat, bool is_archived)
{
    const tg_archived_chat entry(chat);
    // Loaded first, so that the comparison is with the saved list and not with one that wasn't
    // read yet. When the chat is already where it should be, nothing is changed or read again.
    session.chats.archived.load();
    if (session.chats.archived.contains(entry) == is_archived)
        return false;
    session.chats.archived.set(entry, is_archived);
    // The pages to come may not have it.
    if (!is_archived && session.chat_walk.pages > 0)
        session.chat_walk.placing.found.push_back(chat);
    // A pinned chat doesn't stay so when it moves.
    session.read_again(tg_reading::archive_numbers, tg_reading::pins);
    note_if_empty(session.chats);
    return true;
}

tg_outcome tg_gui_session_set_archived(tg_session& session, const tg_peer& chat, bool is_archived)
{
    const tg_outcome outcome =
        session.set("folders.editPeerFolders", tg_mtproto_build_folders_edit_peer_folder,
                    is_archived ? tg_archive_list : tg_main_list, tg_gui_session_other_chat(session, chat));
    if (outcome != tg_outcome::answered)
        return outcome;
    // The result doesn't matter here: even if the list had it so already, the move is noted and
    // the numbers are renewed.
    tg_gui_archived_set(session, chat, is_archived);
    // Later than whatever was told of another device, and isn't applied yet.
    session.news.archive_moves.note({chat, is_archived});
    renew_numbers(session);
    tg_gui_session_reload_chats(session);
    return outcome;
}

std::optional<std::size_t> tg_gui_session_archive_more(tg_session& session, tg_archive_from from, tg_gui_list which)
{
    // With another page, the rows would be full.
    constexpr std::size_t enough = 128 - tg_dialogs_per_page;
    tg_chat_cursor& cursor = session.chats.archive_end;
    if (from == tg_archive_from::beginning)
        cursor = {};
    if (!cursor.has_more)
        return 0;
    std::vector<tg_peer_cache_entry> chats;
    if (read_archive(session, cursor, enough, chats) != tg_outcome::answered) {
        tg_gui_log("archive: more failed");
        return std::nullopt;
    }
    // These pages may begin in the middle of the archive, so chats are only added to the list and
    // those missing here stay in it.
    note_archived(session, chats, false);
    tg_gui_log("archive: more %d chats, more left %d", chats.size(), cursor.has_more ? 1 : 0);
    if (chats.empty())
        return 0;
    // `chats` is empty after the move, so the number returned comes from `found`.
    session.chats.found = std::move(chats);
    tg_gui_session_show_found_chats(session, which, cursor.has_more);
    return session.chats.found.size();
}
