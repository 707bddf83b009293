#include "tg_chat_pages.hpp"

#include <algorithm>

#include "tg_chat_archive.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_known_chats.hpp"

tg_outcome tg_gui_session_read_chats(tg_session& session, std::uint32_t limit, tg_chat_walk& walk,
                                     std::span<const tg_peer> wanted)
{
    tg_chat_cursor& cursor = walk.cursor;
    const tg_outcome outcome = tg_read_dialogs(session, tg_main_list, limit, cursor);
    if (outcome != tg_outcome::answered)
        return outcome;
    ++walk.pages;
    for (const tg_peer_cache_entry& chat : cursor.page.entries()) {
        walk.placing.listed.push_back(chat.peer);
        // It may have left the archive while nobody listened, and more is in there than is read.
        if (chat.folder != tg_archive_list && session.chats.archived.contains(tg_archived_chat(chat.peer)))
            tg_gui_archived_set(session, chat.peer, false);
    }
    // Those that leave the page keep their places: they may have just written.
    if (!wanted.empty())
        walk.placing.found = walk.placing.listed;
    tg_leave_out(cursor.page, [wanted](const tg_peer_cache_entry& chat) {
        return !wanted.empty() && std::ranges::find(wanted, chat.peer) == wanted.end();
    });
    // It's tried again by itself, and the system would ask the user each time.
    const tg_quiet_disks quiet;
    session.chats.is_unsaved = !tg_store_chats(session, cursor.page, walk.placing);
    return session.chats.is_unsaved ? tg_outcome::failed : outcome;
}

bool tg_gui_session_find_moved(tg_session& session, std::span<const tg_peer> chats)
{
    static tg_peer_cache page;
    const std::size_t known = session.chats.outlived.size();
    for (const tg_peer& chat : chats) {
        tg_mtproto_rpc_result answer;
        if (chat.kind == tg_peer_kind::chat &&
            session.ask(answer, "messages.getPeerDialogs", tg_mtproto_build_messages_get_peer_dialogs,
                        tg_gui_session_peer(session, chat)) == tg_outcome::answered)
            (void)tg_take_dialogs(session, answer, page);
    }
    tg_place_moved_groups(session);
    return session.chats.outlived.size() > known;
}
