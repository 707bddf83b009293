#include "tg_dialog_requests.hpp"

namespace {

constexpr std::uint32_t no_flags = 0;
constexpr std::uint32_t no_offset = 0;
constexpr std::uint64_t no_hash = 0;

struct input_dialog_peer {
    const tg_input_peer& peer;
};
tg_mtproto_tl_status tg_tl_put(tg_mtproto_tl_writer& out, const input_dialog_peer& dialog)
{
    return tg_mtproto_tl_write(out, tg_id::inputDialogPeer, dialog.peer);
}

}  // namespace

tg_mtproto_tl_status tg_mtproto_build_messages_get_dialogs(tg_mtproto_tl_writer& out, const tg_dialog_page& page)
{
    constexpr std::uint32_t has_folder = tg_tl_flag(1, true);
    const tg_input_peer none;
    const tg_offset_peer offset{page.offset_id != 0 ? page.offset_peer : none};
    return tg_mtproto_tl_write(out, tg_id::messages_getDialogs, tg_tl_flag(0, page.exclude_pinned) | has_folder,
                               page.folder, page.offset_date, page.offset_id, offset, tg_tl_needed(page.limit),
                               no_hash);
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_peer_dialogs(tg_mtproto_tl_writer& out, const tg_input_peer& peer)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getPeerDialogs, tg_tl_one(input_dialog_peer{peer}));
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_pinned_dialogs(tg_mtproto_tl_writer& out, std::uint32_t folder)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getPinnedDialogs, folder);
}

tg_mtproto_tl_status tg_mtproto_build_messages_toggle_dialog_pin(tg_mtproto_tl_writer& out, bool pinned,
                                                                 const tg_input_peer& peer)
{
    return tg_mtproto_tl_write(out, tg_id::messages_toggleDialogPin, tg_tl_flag(0, pinned), input_dialog_peer{peer});
}

tg_mtproto_tl_status tg_mtproto_build_messages_reorder_pinned_dialogs(tg_mtproto_tl_writer& out, std::uint32_t folder,
                                                                      std::span<const tg_input_peer> order)
{
    const std::uint32_t before = out.length;
    tg_mtproto_tl_status status = tg_mtproto_tl_write(out, tg_id::messages_reorderPinnedDialogs, no_flags, folder,
                                                      tg_tl_vector, static_cast<std::uint32_t>(order.size()));
    for (std::size_t i = 0; i < order.size() && status == tg_mtproto_tl_status::ok; ++i)
        status = tg_mtproto_tl_write(out, input_dialog_peer{order[i]});
    if (status != tg_mtproto_tl_status::ok)
        out.length = before;
    return status;
}

tg_mtproto_tl_status tg_mtproto_build_messages_mark_dialog_unread(tg_mtproto_tl_writer& out, bool unread,
                                                                  const tg_input_peer& peer)
{
    return tg_mtproto_tl_write(out, tg_id::messages_markDialogUnread, tg_tl_flag(0, unread), input_dialog_peer{peer});
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_dialog_unread_marks(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getDialogUnreadMarks, no_flags);
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_dialog_filters(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getDialogFilters);
}

tg_mtproto_tl_status tg_mtproto_build_folders_edit_peer_folder(tg_mtproto_tl_writer& out, std::uint32_t folder,
                                                               const tg_input_peer& peer)
{
    return tg_mtproto_tl_write(out, tg_id::folders_editPeerFolders, tg_tl_one(tg_id::inputFolderPeer, peer, folder));
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_all_drafts(tg_mtproto_tl_writer& out)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getAllDrafts);
}

tg_mtproto_tl_status tg_mtproto_build_get_full_chat(tg_mtproto_tl_writer& out, const tg_input_peer& chat)
{
    if (chat.kind == tg_peer_kind::channel)
        return tg_mtproto_tl_write(out, tg_id::channels_getFullChannel, tg_channel_of(chat));
    if (chat.kind == tg_peer_kind::chat)
        return tg_mtproto_tl_write(out, tg_id::messages_getFullChat, chat.id);
    return tg_mtproto_tl_status::invalid_argument;
}

tg_mtproto_tl_status tg_mtproto_build_leave_peer(tg_mtproto_tl_writer& out, const tg_input_peer& chat)
{
    if (chat.kind == tg_peer_kind::channel && chat.access_hash)
        return tg_mtproto_tl_write(out, tg_id::channels_leaveChannel, tg_channel_of(chat));
    if (chat.kind == tg_peer_kind::chat)
        return tg_mtproto_tl_write(out, tg_id::messages_deleteChatUser, no_flags, chat.id, tg_id::inputUserSelf);
    return tg_mtproto_tl_status::invalid_argument;
}

tg_mtproto_tl_status tg_mtproto_build_messages_delete_history(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                              bool revoke)
{
    constexpr std::uint32_t all_of_it = 0;
    if (peer.kind == tg_peer_kind::channel)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::messages_deleteHistory, tg_tl_flag(1, revoke), peer, all_of_it);
}

tg_mtproto_tl_status tg_mtproto_build_channels_get_participants_recent(tg_mtproto_tl_writer& out,
                                                                       const tg_input_channel& channel,
                                                                       std::uint32_t limit)
{
    return tg_mtproto_tl_write(out, tg_id::channels_getParticipants, channel, tg_id::channelParticipantsRecent,
                               no_offset, tg_tl_needed(limit), no_hash);
}

tg_mtproto_tl_status tg_mtproto_build_channels_get_participants_search(tg_mtproto_tl_writer& out,
                                                                       const tg_input_channel& channel,
                                                                       std::string_view query, std::uint32_t limit)
{
    return tg_mtproto_tl_write(out, tg_id::channels_getParticipants, channel, tg_id::channelParticipantsSearch,
                               tg_tl_needed(query), no_offset, tg_tl_needed(limit), no_hash);
}

tg_mtproto_tl_status tg_mtproto_build_channels_get_forum_topics(tg_mtproto_tl_writer& out,
                                                                const tg_input_channel& forum,
                                                                const tg_topic_offset& offset, std::uint32_t limit)
{
    return tg_mtproto_tl_write(out, tg_id::channels_getForumTopics, no_flags, forum, offset.date, offset.top_message,
                               offset.topic, tg_tl_needed(limit));
}

tg_mtproto_tl_status tg_mtproto_build_channels_create_forum_topic(tg_mtproto_tl_writer& out,
                                                                  const tg_input_channel& forum, std::string_view title,
                                                                  std::uint64_t random_id)
{
    return tg_mtproto_tl_write(out, tg_id::channels_createForumTopic, no_flags, forum, tg_tl_needed(title), random_id);
}

tg_mtproto_tl_status tg_mtproto_build_channels_edit_forum_topic(tg_mtproto_tl_writer& out,
                                                                const tg_input_channel& forum, std::uint32_t topic,
                                                                const tg_topic_change& change)
{
    const std::uint32_t flags = tg_tl_flag(0, change.title) | tg_tl_flag(2, change.closed);
    if (flags == 0 || change.title == "")
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::channels_editForumTopic, flags, forum, tg_tl_needed(topic), change.title,
                               change.closed);
}
