#include "tg_session_updates.hpp"

#include <algorithm>

#include "tg_message_reader.hpp"
#include "tg_mtproto_container.hpp"
#include "tg_mtproto_gzip.hpp"
#include "tg_mtproto_notice.hpp"
#include "tg_new_messages.hpp"
#include "tg_update_walk.hpp"

namespace {

// --- one function for each kind of update. What can't be read says nothing ---

void take_new_message(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk& among)
{
    static tg_message_record message;
    tg_peer chat;
    if (tg_read_common_message_text(in, message, chat) == tg_mtproto_tl_status::ok)
        tg_note_new_message(session, message, chat, among.users);
}

void take_read_by_others(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    tg_outbox_read read;
    if (tg_mtproto_read_update_read_history_outbox(in, read) == tg_mtproto_tl_status::ok && read.max_id != 0)
        session.news.read_by_others = {read.peer, read.max_id};
}

// Where what changed is read again as a whole.
template <bool tg_session_news::*stale>
void note(tg_session& session, tg_mtproto_tl_reader&, const tg_update_walk&)
{
    session.news.*stale = true;
}

struct update_row {
    std::uint32_t kind;
    void (*take)(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk& among);
};
constexpr std::array update_rows{
    update_row{tg_id::updateNewMessage, take_new_message},
    update_row{tg_id::updateNewChannelMessage, take_new_message},
    update_row{tg_id::updateReadHistoryOutbox, take_read_by_others},
    update_row{tg_id::updateDialogPinned, note<&tg_session_news::pins_stale>},
    update_row{tg_id::updatePinnedDialogs, note<&tg_session_news::pins_stale>},
    update_row{tg_id::updateDialogUnreadMark, note<&tg_session_news::marks_stale>},
    update_row{tg_id::updateDialogFilter, note<&tg_session_news::folders_stale>},
    update_row{tg_id::updateDialogFilterOrder, note<&tg_session_news::folders_stale>},
    update_row{tg_id::updateDialogFilters, note<&tg_session_news::folders_stale>},
    update_row{tg_id::updateChannelTooLong, note<&tg_session_news::chats_stale>},
};

void take_all(tg_session& session, tg_update_walk walk)
{
    for (tg_update update; walk.next(update);) {
        const auto* const row = std::ranges::find(update_rows, update.constructor, &update_row::kind);
        if (row != update_rows.end())
            row->take(session, update.in, walk);
    }
}

// A message of Telegram's, which may come packed.
void take_object(tg_session& session, tg_bytes_in object)
{
    if (const std::optional<tg_bytes_in> unpacked = tg_chat_notify_gunzip(object))
        object = *unpacked;
    if (!tg_note_short_message(session, object))
        take_all(session, tg_update_walk(object));
}

}  // namespace

void tg_session_take_updates(tg_session& session, const tg_mtproto_rpc_result& answer)
{
    take_all(session, tg_update_walk(answer));
}

void tg_session_hear(tg_session& session, tg_bytes_in message)
{
    if (tg_mtproto_constructor_of(message) != tg_id::msg_container) {
        take_object(session, message);
        return;
    }
    tg_mtproto_container container(message);
    for (tg_mtproto_inner_message inner; container.next(inner);)
        take_object(session, inner.body);
}
