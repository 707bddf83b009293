/*
 * Reads answers that list chats: into rows, into a peer cache, or into mere counts. Rows and cache
 * share one walk, which takes the totals from the head of the answer and hands each chat that it
 * can read to a function. For the cache, more passes over the same answer follow, for its users,
 * its chats and those closed to the user. Marks of unread chats come in a plain vector and are
 * read apart from this.
 */
#include "tg_dialogs.hpp"

#include "tg_avatar_store.hpp"

namespace {

using status = tg_mtproto_tl_status;

// Fields can only be reached in their order, so a number that nobody needs is still read, and
// dropped.
constexpr tg_tl_skip<std::uint32_t> unwanted;

// The archive stands among the chats.
bool take_archive(tg_mtproto_tl_reader& in, tg_archive_unread& archive)
{
    // Of the four counters at the end, the first two count chats and are kept; the last two count
    // messages.
    return tg_mtproto_tl_read(in, tg_tl_is{tg_id::dialogFolder}, unwanted, tg_tl_skip<tg_api_object>(),
                              tg_tl_skip<tg_peer>(), unwanted, archive.muted, archive.unmuted, unwanted,
                              unwanted) == status::ok;
}

// A chat is there also when the rest of it can't be read.
bool take_chat(tg_mtproto_tl_reader& in, tg_dialog_row& row)
{
    std::uint32_t flags = 0;
    tg_notify_settings settings;
    const status read = tg_mtproto_tl_read(in, tg_tl_is{tg_id::dialog}, flags, row.peer, row.top_message, unwanted,
                                           row.read_outbox_max_id, row.unread, row.unread_mentions, unwanted, settings);
    // Set before the status is looked at, so that a chat whose later fields can't be read still
    // keeps its pin.
    row.pinned = tg_tl_has(flags, 2);
    if (read != status::ok)
        return static_cast<bool>(row.peer);
    // Goes through a local, so that `row.notify` stays empty, and not half filled, when the
    // settings can't be read.
    row.notify = settings;
    (void)tg_mtproto_tl_read(in, tg_tl_if(flags, 0, unwanted), tg_tl_if(flags, 1, tg_tl_skip<tg_api_object>()),
                             tg_tl_if(flags, 4, row.folder));
    // The folder is the last of these fields and can be reached only past the two before it. If
    // one of them fails, it stays 0, and the chat counts nevertheless.
    return true;
}

// Where messages begin, the chats have ended.
tg_api_visitor chats_in(const tg_mtproto_rpc_result& answer)
{
    return {answer, {tg_id::dialog, tg_id::dialogFolder, tg_id::message, tg_id::messageService, tg_id::messageEmpty}};
}

// Gives each chat of a list to a function. `total` is how many there are at the service.
template <class function>
status each_chat(const tg_mtproto_rpc_result& answer, std::uint32_t& total, const function& take)
{
    const std::uint32_t kind = answer.result_constructor;
    const bool is_part = kind == tg_id::messages_dialogsSlice;
    if (!is_part && kind != tg_id::messages_dialogs && kind != tg_id::messages_peerDialogs)
        return status::invalid_data;
    tg_mtproto_tl_reader in{answer.body};
    std::uint32_t left = 0;
    // Only a slice begins with a total. A slice with 100 chats of 500 gives `total` 500 and `left`
    // 100; for the other kinds both are the length of the vector.
    status read = is_part ? tg_mtproto_tl_read(in, total) : status::ok;
    if (read == status::ok)
        read = tg_mtproto_tl_read_count(in, left);
    if (read != status::ok)
        return read;
    if (!is_part)
        total = left;

    tg_api_visitor objects = chats_in(answer);
    tg_archive_unread archive;
    // Ends when as many chats were read as the vector holds, or at the first message. A chat that
    // can't be read doesn't lower `left`, so after one it is the messages that end the walk.
    for (tg_api_found found; left > 0 && objects.next(found);) {
        const bool is_archive = found.constructor == tg_id::dialogFolder;
        if (!is_archive && found.constructor != tg_id::dialog)
            break;
        tg_dialog_row row;
        if (!(is_archive ? take_archive(found.in, archive) : take_chat(found.in, row)))
            continue;
        // The archive is one of the counted items too, but its row has no peer, so `take` doesn't
        // get it.
        --left;
        if (row.peer)
            take(row);
    }
    // Tells only whether the head could be read. Chats that were skipped don't make it a failure.
    return read;
}

template <class record>
void add(tg_peer_cache& cache, const tg_peer& peer, const record& told)
{
    if (tg_peer_cache_entry* const entry = tg_peer_cache_add(cache, peer)) {
        entry->learn(told);
        tg_mtproto_avatar_offer(peer.id, told.photo);
    }
}

// Chats that are closed to the user have a name too. When there are only such ones, everybody whom
// the answer tells of is taken in, and with them the user.
void add_others(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache)
{
    tg_api_visitor others(answer, {tg_id::chatEmpty, tg_id::chatForbidden, tg_id::channelForbidden, tg_id::chat,
                                   tg_id::channel, tg_id::user});
    tg_chat_record chat;
    tg_user_record user;
    bool has_open_chats = false;
    for (tg_api_found found; others.next(found);) {
        if (found.constructor == tg_id::user) {
            // Relies on the answer's chats standing before its users: at the first user it is
            // settled whether an open chat was among them.
            if (has_open_chats)
                return;
            if (tg_mtproto_tl_read(found.in, user) == status::ok)
                add(cache, {tg_peer_kind::user, user.id}, user);
        } else if (tg_mtproto_tl_read(found.in, chat) == status::ok && chat.is_closed()) {
            add(cache, chat.peer, chat);
        } else {
            // A chat that can't be read ends up here as well, and so keeps the users out just as
            // an open one does.
            has_open_chats = true;
        }
    }
}

void append(tg_dialog_list& list, const tg_dialog_row& row)
{
    // The 33rd row only sets `overflow`; the first 32 stay as they are.
    if (list.count < list.row_list.size())
        list.row_list[list.count++] = row;
    else
        list.overflow = true;
}

}  // namespace

tg_mtproto_tl_status tg_mtproto_parse_dialog_peer_list(const tg_mtproto_rpc_result& answer, tg_dialog_list& list)
{
    list = {};
    if (answer.result_constructor == tg_id::messages_dialogsNotModified)
        return status::ok;
    return each_chat(answer, list.total, [&list](const tg_dialog_row& row) { append(list, row); });
}

tg_mtproto_tl_status tg_mtproto_parse_dialog_peer_cache(const tg_mtproto_rpc_result& answer, tg_peer_cache& cache)
{
    cache.clear();
    if (answer.result_constructor == tg_id::messages_dialogsNotModified)
        return status::ok;
    // Here `total_dialogs` is what the service has, which may be far more than the rows of this
    // page. A row that gets no entry is dropped without a failure.
    const status read = each_chat(answer, cache.total_dialogs, [&cache](const tg_dialog_row& row) {
        tg_peer_cache_entry* const entry = tg_peer_cache_add(cache, row.peer);
        if (entry == nullptr)
            return;
        entry->top_message = row.top_message;
        entry->unread = row.unread;
        entry->folder = row.folder;
        entry->notify = row.notify;
        entry->listed = true;
    });
    if (read != status::ok)
        return read;
    tg_peer_cache_scan_users(answer, cache);
    tg_peer_cache_scan_chats(answer, cache);
    // Comes after the rows, so that the listed chats have had their turn at the cache's entries
    // before the closed ones.
    add_others(answer, cache);
    cache.recount();
    return read;
}

tg_mtproto_tl_status tg_mtproto_parse_dialog_unread_marks(const tg_mtproto_rpc_result& answer, tg_dialog_list& list)
{
    list = {};
    const auto take_mark = [&list](tg_mtproto_tl_reader& in) {
        std::uint32_t constructor = 0;
        const status read = tg_mtproto_tl_read(in, constructor);
        if (read != status::ok)
            return read;
        // A whole folder that is marked gives no row, but its number has to be read to get to the
        // next mark.
        if (constructor == tg_id::dialogPeerFolder)
            return tg_mtproto_tl_read(in, unwanted);
        tg_dialog_row row;
        // The length of an unknown kind can't be told, so nothing behind it could be read either.
        // The rows before it stay in the list.
        const status read_peer =
            constructor == tg_id::dialogPeer ? tg_mtproto_tl_read(in, row.peer) : status::invalid_data;
        if (read_peer == status::ok)
            append(list, row);
        return read_peer;
    };
    tg_mtproto_tl_reader in{answer.body};
    std::uint32_t count = 0;
    // The vector's constructor was taken off as that of the answer, so the body begins with the
    // count. `total` stays 0 here.
    if (answer.result_constructor != tg_tl_vector)
        return status::invalid_data;
    const status read = tg_mtproto_tl_read(in, count);
    return read == status::ok ? tg_mtproto_tl_read_items(in, count, take_mark) : read;
}

tg_mtproto_tl_status tg_mtproto_parse_dialogs_summary(const tg_mtproto_rpc_result& answer, tg_dialogs_summary& summary)
{
    const std::uint32_t kind = answer.result_constructor;
    summary = {};
    summary.constructor = kind;
    tg_mtproto_tl_reader in{answer.body};
    if (kind == tg_id::messages_dialogsNotModified)
        return tg_mtproto_tl_read(in, summary.total);
    if (kind != tg_id::messages_dialogs && kind != tg_id::messages_dialogsSlice)
        return status::invalid_data;
    status read = kind == tg_id::messages_dialogsSlice ? tg_mtproto_tl_read(in, summary.total) : status::ok;
    if (read == status::ok)
        read = tg_mtproto_tl_read_count(in, summary.dialogs);
    // The next count stands behind the vector's items, which aren't read here. Only an empty
    // vector lets the next one be reached at once.
    if (read != status::ok || summary.dialogs > 0)
        return read;
    // With no messages and 3 chats, `chats` becomes 3 and the loop ends; `users` stays 0 without
    // having been read. A failure here leaves the status at ok.
    for (std::uint32_t* const number : {&summary.messages, &summary.chats, &summary.users})
        if (tg_mtproto_tl_read_count(in, *number) != status::ok || *number > 0)
            break;
    return read;
}

std::optional<tg_archive_unread> tg_mtproto_archive_unread(const tg_mtproto_rpc_result& answer)
{
    tg_api_visitor objects = chats_in(answer);
    tg_archive_unread archive;
    for (tg_api_found found; objects.next(found);) {
        // Other chats may stand before the archive, so the walk passes over them and gives up only
        // at the first message.
        if (found.constructor == tg_id::dialogFolder && take_archive(found.in, archive))
            return archive;
        if (found.constructor != tg_id::dialogFolder && found.constructor != tg_id::dialog)
            break;
    }
    return std::nullopt;
}
