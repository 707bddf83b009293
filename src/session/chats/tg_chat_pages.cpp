#include "tg_chat_pages.hpp"

#include <algorithm>

#include "tg_chat_list.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_dialogs.hpp"
#include "tg_message_list.hpp"

namespace {

// Where the page ends, if another one follows. Whether one does goes by the dialogs that came: the archive may
// be among them, which is no chat.
tg_chat_cursor behind(const tg_mtproto_rpc_result& answer, const tg_peer_cache& page, std::uint32_t limit)
{
    tg_chat_cursor next{.has_more = false};
    tg_dialogs_summary summary;
    if (tg_mtproto_parse_dialogs_summary(answer, summary) != tg_mtproto_tl_status::ok || summary.dialogs < limit)
        return next;
    for (const tg_peer_cache_entry& chat : page.entries())
        if (chat.listed && chat.top_message != 0)
            next = {.peer = chat.input_peer(), .top_message = chat.top_message};
    next.date = tg_mtproto_find_message_date(answer, next.peer, next.top_message);
    next.has_more = next.date != 0;
    return next;
}

bool knows_somebody(const tg_peer_cache& cache)
{
    return std::ranges::any_of(cache.entries(), [](const tg_peer_cache_entry& each) { return !each.self; });
}

}  // namespace

tg_outcome tg_gui_session_read_chats(tg_session& session, std::uint32_t limit, tg_chat_cursor& cursor)
{
    static tg_peer_cache page;
    const tg_dialog_page wish{.limit = limit,
                              .offset_date = cursor.date,
                              .offset_id = cursor.top_message,
                              .offset_peer = cursor.peer,
                              .exclude_pinned = cursor.top_message != 0};
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "messages.getDialogs", tg_mtproto_build_messages_get_dialogs, wish);
    if (outcome != tg_outcome::answered)
        return outcome;
    if (tg_mtproto_parse_dialog_peer_cache(answer, page) != tg_mtproto_tl_status::ok)
        return tg_outcome::no_answer;
    cursor = behind(answer, page, limit);

    const auto last = std::ranges::remove_if(
        page.entries(), [](const tg_peer_cache_entry& each) { return !each.listed && !each.self; });
    page.count -= static_cast<std::uint32_t>(last.size());
    page.recount();
    tg_peer_cache_change change(session.files.peer_cache, {session.log, "chat cache"});
    (void)tg_mtproto_merge_peer_cache(change.cache, page);
    (void)change.save();
    return outcome;
}

void tg_gui_session_make_chat_list(tg_session& session)
{
    constexpr int most_pages = 8;
    if (knows_somebody(tg_gui_session_load_known(session)))
        return;
    tg_chat_cursor cursor;
    for (int page = 0; page < most_pages && cursor.has_more; ++page)
        if (tg_gui_session_read_chats(session, 30, cursor) != tg_outcome::answered)
            return;
}
