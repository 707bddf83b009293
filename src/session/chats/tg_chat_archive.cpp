#include "tg_chat_archive.hpp"

#include <algorithm>

#include "tg_chat_list.hpp"
#include "tg_chat_reader.hpp"
#include "tg_log.hpp"

namespace {

constexpr std::uint32_t archive = 1;
constexpr int most_pages = 8;

// Of all chats that the pages held, those that can be opened.
std::optional<std::vector<tg_peer_cache_entry>> read_archive(tg_session& session, tg_chat_cursor& cursor,
                                                             std::size_t wanted)
{
    constexpr std::size_t most_chats = 128;
    std::vector<tg_peer_cache_entry> chats;
    for (int pages = 0; pages < most_pages && cursor.has_more && chats.size() < wanted; ++pages) {
        if (tg_read_dialogs(session, archive, tg_dialogs_per_page, cursor) != tg_outcome::answered)
            return pages > 0 ? std::optional(chats) : std::nullopt;
        const std::size_t known = chats.size();
        for (const tg_peer_cache_entry& chat : cursor.page.entries())
            if (chat.folder == archive && tg_can_be_opened(chat) && chats.size() < most_chats &&
                std::ranges::find(chats, chat.peer, &tg_peer_cache_entry::peer) == chats.end())
                chats.push_back(chat);
        tg_gui_log("archive: page %d new=%lu held=%lu", pages + 1, chats.size() - known, chats.size());
        if (chats.size() == known)
            cursor.has_more = false;
    }
    return chats;
}

// So many of them join the file of known chats, as long as there is room.
void add_to_known(tg_session& session, std::span<const tg_peer_cache_entry> chats)
{
    constexpr std::size_t most_joining = 32;
    constexpr std::uint32_t most_stored = 119;
    tg_peer_cache_change change(session.files.peer_cache, {session.log, "chat cache"});
    if (!change)
        return;
    std::size_t taken = 0;
    bool has_joined = false;
    for (const tg_peer_cache_entry& chat : chats) {
        if (change.cache.find(chat.peer) != nullptr) {
            ++taken;
        } else if (taken < most_joining && change.cache.count <= most_stored) {
            change.cache.entry_list[change.cache.count++] = chat;
            has_joined = true;
            ++taken;
        }
    }
    if (!has_joined)
        return;
    change.cache.recount();
    (void)change.save();
}

// What is in the archive now; when all of it was read, nothing else is.
void note_archived(tg_session& session, std::span<const tg_peer_cache_entry> chats, bool is_all)
{
    session.chats.archived.change([&](std::vector<tg_archived_chat>& archived) {
        const std::vector<tg_archived_chat> before = archived;
        if (is_all)
            archived.clear();
        for (const tg_peer_cache_entry& chat : chats)
            if (const tg_archived_chat entry(chat.peer); std::ranges::find(archived, entry) == archived.end())
                archived.push_back(entry);
        return archived != before;
    });
}

}  // namespace

std::optional<std::size_t> tg_gui_session_archive_refresh(tg_session& session)
{
    constexpr std::size_t enough = 32;
    tg_gui_log("archive: refresh start");
    tg_chat_cursor cursor;
    const std::optional chats = read_archive(session, cursor, enough);
    if (!chats) {
        tg_gui_log("archive: refresh failed");
        return std::nullopt;
    }
    session.chats.archive_is_partial = cursor.has_more;
    note_archived(session, *chats, !cursor.has_more);
    add_to_known(session, *chats);
    tg_gui_log("archive: refresh done");
    return session.chats.archived.entries().size();
}

void tg_gui_session_set_archive_view(tg_session& session, bool is_shown)
{
    // What was read in there isn't unread any more.
    session.news.archive_counts_stale = session.news.archive_counts_stale || !is_shown;
    session.chats.shows_archive = is_shown;
    session.chats.shows_topics = false;
    tg_gui_session_reload_chats(session);
}

bool tg_gui_archived_set(tg_session& session, const tg_peer& chat, bool is_archived)
{
    bool has_changed = false;
    session.chats.archived.change([&](std::vector<tg_archived_chat>& archived) {
        const tg_archived_chat entry(chat);
        const bool was_archived = std::ranges::find(archived, entry) != archived.end();
        has_changed = was_archived != is_archived;
        if (was_archived && !is_archived)
            std::erase(archived, entry);
        else if (has_changed)
            archived.push_back(entry);
        return has_changed;
    });
    session.news.archive_counts_stale = session.news.archive_counts_stale || has_changed;
    return has_changed;
}

tg_outcome tg_gui_session_set_archived(tg_session& session, const tg_peer& chat, bool is_archived)
{
    const tg_outcome outcome = session.tell("folders.editPeerFolders", tg_mtproto_build_folders_edit_peer_folder,
                                            is_archived ? archive : 0, tg_gui_session_peer(session, chat));
    if (outcome != tg_outcome::answered)
        return outcome;
    tg_gui_archived_set(session, chat, is_archived);
    tg_gui_session_reload_chats(session);
    return outcome;
}

tg_outcome tg_gui_session_archive_more(tg_session& session, tg_archive_from from, tg_archive_page& page)
{
    constexpr std::size_t all_that_fit = 128;
    static tg_chat_cursor cursor;
    page = {};
    if (from == tg_archive_from::beginning)
        cursor = {};
    if (!cursor.has_more)
        return tg_outcome::answered;
    std::optional chats = read_archive(session, cursor, all_that_fit);
    if (!chats) {
        tg_gui_log("archive: more failed");
        return tg_outcome::no_answer;
    }
    page = {std::move(*chats), cursor.has_more};
    note_archived(session, page.chats, false);
    tg_gui_log("archive: more %d chats, more left %d", page.chats.size(), page.has_more ? 1 : 0);
    return tg_outcome::answered;
}
