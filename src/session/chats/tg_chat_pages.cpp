#include "tg_chat_pages.hpp"

#include <algorithm>

#include "tg_chat_folders.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_pins.hpp"
#include "tg_dialog_requests.hpp"
#include "tg_dialogs.hpp"
#include "tg_message_list.hpp"

namespace {

// Puts the reading behind the page, if another one follows. That goes by the dialogs that came: the archive may
// be among them, which is no chat.
void move_on(tg_chat_reading& reading, const tg_mtproto_rpc_result& answer, const tg_peer_cache& page,
             std::uint32_t limit)
{
    tg_dialogs_summary summary;
    reading.has_more = false;
    if (tg_mtproto_parse_dialogs_summary(answer, summary) != tg_mtproto_tl_status::ok || summary.dialogs < limit)
        return;
    for (const tg_peer_cache_entry& chat : page.entries())
        if (chat.listed && chat.top_message != 0) {
            reading.last = chat.input_peer();
            reading.top_message = chat.top_message;
        }
    reading.date = tg_mtproto_find_message_date(answer, reading.last, reading.top_message);
    reading.has_more = reading.date != 0;
}

template <class predicate>
void keep_if(tg_peer_cache& page, predicate is_wanted)
{
    page.count -= static_cast<std::uint32_t>(std::ranges::remove_if(page.entries(), std::not_fn(is_wanted)).size());
}

bool store(tg_session& session, tg_peer_cache& page, tg_chat_placing& placing)
{
    session.chats.archived.load();
    session.chats.hidden.load();
    tg_peer_cache_change change(session.files.peer_cache, {session.log, "chat cache"});
    if (!change)
        return false;
    tg_place_chats(session, change.cache, page, placing);
    (void)tg_mtproto_merge_peer_cache(change.cache, page);
    return change.save();
}

bool knows_somebody(const tg_peer_cache& cache)
{
    return std::ranges::any_of(cache.entries(), [](const tg_peer_cache_entry& each) { return !each.self; });
}

void read_pages(tg_session& session)
{
    constexpr int most_pages = 8;
    constexpr std::uint32_t page_length = 30;
    tg_chat_reading reading;
    for (int page = 0; page < most_pages && reading.has_more && !reading.placing.is_full; ++page)
        if (tg_gui_session_read_chats(session, page_length, reading) != tg_outcome::answered)
            return;
}

}  // namespace

tg_outcome tg_gui_session_read_chats(tg_session& session, std::uint32_t limit, tg_chat_reading& reading)
{
    static tg_peer_cache page;
    const tg_dialog_page wish{.limit = limit,
                              .offset_date = reading.date,
                              .offset_id = reading.top_message,
                              .offset_peer = reading.last,
                              .exclude_pinned = reading.top_message != 0};
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "messages.getDialogs", tg_mtproto_build_messages_get_dialogs, wish);
    if (outcome != tg_outcome::answered)
        return outcome;
    if (tg_mtproto_parse_dialog_peer_cache(answer, page) != tg_mtproto_tl_status::ok)
        return tg_outcome::no_answer;
    move_on(reading, answer, page, limit);
    keep_if(page, [&reading](const tg_peer_cache_entry& chat) {
        const bool is_wanted =
            reading.wanted.empty() || std::ranges::find(reading.wanted, chat.peer) != reading.wanted.end();
        return chat.self || (chat.listed && is_wanted);
    });
    return store(session, page, reading.placing) ? outcome : tg_outcome::failed;
}

void tg_gui_session_make_chat_list(tg_session& session)
{
    if (!knows_somebody(tg_gui_session_load_known(session)))
        read_pages(session);
}

void tg_gui_session_reload_chat_list(tg_session& session)
{
    if (!session.is_open)
        return;
    read_pages(session);
    (void)tg_gui_session_fetch_pins(session);
    (void)tg_gui_session_fetch_marks(session);
    (void)tg_gui_session_fetch_folders(session);
    tg_gui_session_reload_chats(session);
}
