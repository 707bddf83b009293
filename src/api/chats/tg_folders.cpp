/*
 * Reads the user's folders into a list in which all of them share one array of chats. A folder
 * keeps only where its chats begin and how many are pinned, included and excluded, so these three
 * have to be read in that order with nothing put between them. A folder that can't be read gives
 * back its places in the array and ends the reading.
 */
#include "tg_folders.hpp"

namespace {

using status = tg_mtproto_tl_status;

// Steps over a whole object, whatever its length: what follows a title's text, or the chat in
// which somebody was seen.
constexpr tg_tl_skip<tg_api_object> unwanted;

// Chats are named here as in a request.
struct chosen_chat {
    tg_peer peer;  // none is the user
    bool is_nobody = false;
};

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, chosen_chat& chat)
{
    // The object is taken whole, so `in` stands behind it even though only the id is read from its
    // body.
    tg_api_object object;
    const status read = tg_mtproto_tl_read(in, object);
    if (read != status::ok)
        return read;
    tg_mtproto_tl_reader body{object.body};
    std::uint64_t& id = chat.peer.id;
    switch (object.constructor) {
        case tg_id::inputPeerEmpty:
            chat.is_nobody = true;
            return read;
        // The peer stays empty, which is how the list tells of the user's own chat. `is_nobody`
        // keeps `inputPeerEmpty` apart from it.
        case tg_id::inputPeerSelf:
            return read;
        case tg_id::inputPeerUser:
            chat.peer.kind = tg_peer_kind::user;
            return tg_mtproto_tl_read(body, id);
        case tg_id::inputPeerChat:
            chat.peer.kind = tg_peer_kind::chat;
            return tg_mtproto_tl_read(body, id);
        case tg_id::inputPeerChannel:
            chat.peer.kind = tg_peer_kind::channel;
            return tg_mtproto_tl_read(body, id);
        case tg_id::inputPeerUserFromMessage:
            chat.peer.kind = tg_peer_kind::user;
            // The id comes last here, behind the chat and the message through which the user is
            // known.
            return tg_mtproto_tl_read(body, unwanted, tg_tl_skip<std::uint32_t>(), id);
        case tg_id::inputPeerChannelFromMessage:
            chat.peer.kind = tg_peer_kind::channel;
            return tg_mtproto_tl_read(body, unwanted, tg_tl_skip<std::uint32_t>(), id);
        default:
            return status::invalid_data;
    }
}

// Reads a folder's chats into the list that all folders share, and counts those that had room.
auto take_chats(tg_folder_list& list, std::uint32_t& count)
{
    return tg_tl_each([&](tg_mtproto_tl_reader& in) {
        chosen_chat chat;
        const status read = tg_mtproto_tl_read(in, chat);
        if (read != status::ok || chat.is_nobody)
            return read;
        // Without room the chat is read and dropped, so that the vectors behind it can still be
        // read.
        if (list.peer_count == list.peer_list.size())
            return read;
        // Both counts rise together. If only one did, the folder's later chats would be looked for
        // in the wrong place.
        list.peer_list[list.peer_count++] = chat.peer;
        ++count;
        return read;
    });
}

status take_folder(const tg_api_object& object, tg_folder_list& list, tg_folder& folder)
{
    folder.shows_all = object.is(tg_id::dialogFilterDefault);
    folder.is_shared = object.is(tg_id::dialogFilterChatlist);
    // The list of all chats has no fields to read, so its id and counts stay 0.
    if (folder.shows_all)
        return status::ok;
    if (!folder.is_shared && !object.is(tg_id::dialogFilter))
        return status::invalid_data;
    // Stands in for a flags field: bit 0 says whether a vector of excluded chats follows, which a
    // shared folder doesn't have.
    const std::uint32_t has_excluded = folder.is_shared ? 0 : 1;
    std::uint32_t flags = 0;
    tg_mtproto_tl_reader in{object.body};
    // With 10 peers in the list and a folder of 2 pinned, 3 included and 1 excluded, this is 10;
    // the included begin at 12, the excluded at 15, and `peer_count` ends at 16.
    folder.first_peer = list.peer_count;
    const status read = tg_mtproto_tl_read(in, flags, folder.id, tg_tl_is{tg_id::textWithEntities}, folder.title,
                                           unwanted, tg_tl_if(flags, 25, tg_tl_skip<std::string_view>()),
                                           tg_tl_if(flags, 27, tg_tl_skip<std::uint32_t>()),
                                           take_chats(list, folder.pinned), take_chats(list, folder.included),
                                           tg_tl_if(has_excluded, 0, take_chats(list, folder.excluded)));
    // The bits of a shared folder don't name kinds of chats, so they are used for reading only and
    // not kept.
    folder.flags = folder.is_shared ? 0 : flags;
    if (read != status::ok)
        list.peer_count = folder.first_peer;
    return read;
}

}  // namespace

tg_mtproto_tl_status tg_mtproto_parse_dialog_filters(const tg_mtproto_rpc_result& answer, tg_folder_list& list)
{
    // Only the counts are reset, not the large arrays; what is left behind them isn't shown by the
    // spans.
    list.count = list.peer_count = 0;
    list.overflow = false;
    const auto take_one = [&list](tg_mtproto_tl_reader& in) {
        tg_api_object object;
        status read = tg_mtproto_tl_read(in, object);
        // Checked after the object was read, so that the reader moves on to the next folder.
        if (read == status::ok && list.count == list.folder_list.size()) {
            list.overflow = true;
            return read;
        }
        tg_folder folder;
        if (read == status::ok)
            read = take_folder(object, list, folder);
        if (read == status::ok)
            list.folder_list[list.count++] = folder;
        return read;
    };
    tg_mtproto_tl_reader in{answer.body};
    std::uint32_t count = 0;
    status read = status::invalid_data;
    // The folders come either inside an object, behind its flags and the vector's constructor, or
    // as a plain vector, whose constructor is already that of the answer.
    if (answer.result_constructor == tg_id::messages_dialogFilters)
        read = tg_mtproto_tl_read(in, tg_tl_skip<std::uint32_t>(), tg_tl_is{tg_tl_vector}, count);
    else if (answer.result_constructor == tg_tl_vector)
        read = tg_mtproto_tl_read(in, count);
    return read == status::ok ? tg_mtproto_tl_read_items(in, count, take_one) : read;
}
