#include "tg_chat_pages.hpp"

#include <algorithm>

#include "tg_dialog_requests.hpp"
#include "tg_known_chats.hpp"

tg_outcome tg_gui_session_read_all_chats(tg_session& session)
{
    constexpr int most_pages = 8;
    tg_chat_cursor cursor;
    tg_chat_placing placing;
    for (int page = 0; page < most_pages && cursor.has_more && !placing.is_full; ++page) {
        const tg_outcome outcome = tg_gui_session_read_chats(session, tg_dialogs_per_page, cursor, placing);
        if (outcome != tg_outcome::answered)
            return page > 0 ? tg_outcome::answered : outcome;
    }
    tg_place_moved_groups(session);
    return tg_outcome::answered;
}

tg_outcome tg_gui_session_read_chats(tg_session& session, std::uint32_t limit, tg_chat_cursor& cursor,
                                     tg_chat_placing& placing, std::span<const tg_peer> wanted)
{
    const tg_outcome outcome = tg_read_dialogs(session, tg_main_list, limit, cursor);
    if (outcome != tg_outcome::answered)
        return outcome;
    for (const tg_peer_cache_entry& chat : cursor.page.entries())
        placing.listed.push_back(chat.peer);
    tg_leave_out(cursor.page, [wanted](const tg_peer_cache_entry& chat) {
        return !wanted.empty() && std::ranges::find(wanted, chat.peer) == wanted.end();
    });
    return tg_store_chats(session, cursor.page, placing) ? outcome : tg_outcome::failed;
}

void tg_gui_session_make_chat_list(tg_session& session)
{
    const tg_peer_cache& known = tg_gui_session_load_known(session);
    if (std::ranges::all_of(known.entries(), &tg_peer_cache_entry::self))
        tg_gui_session_read_all_chats(session);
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
