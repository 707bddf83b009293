#include "tg_chat_pages.hpp"

#include <algorithm>

#include "tg_chat_list.hpp"

void tg_gui_session_read_all_chats(tg_session& session)
{
    constexpr int most_pages = 8;
    tg_chat_cursor cursor;
    tg_chat_placing placing;
    for (int page = 0; page < most_pages && cursor.has_more && !placing.is_full; ++page)
        if (tg_gui_session_read_chats(session, tg_dialogs_per_page, cursor, placing) != tg_outcome::answered)
            return;
}

tg_outcome tg_gui_session_read_chats(tg_session& session, std::uint32_t limit, tg_chat_cursor& cursor,
                                     tg_chat_placing& placing, std::span<const tg_peer> wanted)
{
    constexpr std::uint32_t main_list = 0;
    const tg_outcome outcome = tg_read_dialogs(session, main_list, limit, cursor);
    if (outcome != tg_outcome::answered)
        return outcome;
    const auto unwanted = std::ranges::remove_if(cursor.page.entries(), [wanted](const tg_peer_cache_entry& chat) {
        return !wanted.empty() && std::ranges::find(wanted, chat.peer) == wanted.end();
    });
    cursor.page.count -= static_cast<std::uint32_t>(unwanted.size());
    return tg_store_chats(session, cursor.page, placing) ? outcome : tg_outcome::failed;
}

void tg_gui_session_make_chat_list(tg_session& session)
{
    const tg_peer_cache& known = tg_gui_session_load_known(session);
    if (std::ranges::all_of(known.entries(), &tg_peer_cache_entry::self))
        tg_gui_session_read_all_chats(session);
}
