#include "tg_message_requests.hpp"

namespace {

constexpr std::uint32_t no_flags = 0;
constexpr std::uint64_t no_hash = 0;

}  // namespace

tg_mtproto_tl_status tg_mtproto_build_read_history_peer(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                        std::uint32_t max_id)
{
    if (peer.kind != tg_peer_kind::channel)
        return tg_mtproto_tl_write(out, tg_id::messages_readHistory, peer, max_id);
    if (!peer.access_hash)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::channels_readHistory, tg_channel_of(peer), max_id);
}

tg_mtproto_tl_status tg_mtproto_build_messages_read_discussion(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                               std::uint32_t message_id, std::uint32_t read_max_id)
{
    return tg_mtproto_tl_write(out, tg_id::messages_readDiscussion, peer, tg_tl_needed(message_id), read_max_id);
}

tg_mtproto_tl_status tg_mtproto_build_read_message_contents(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                            std::span<const std::uint32_t> message_ids)
{
    if (peer.kind == tg_peer_kind::channel)
        return tg_mtproto_tl_write(out, tg_id::channels_readMessageContents, tg_channel_of(peer),
                                   tg_message_ids{message_ids});
    return tg_mtproto_tl_write(out, tg_id::messages_readMessageContents, tg_message_ids{message_ids});
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_messages_reactions(tg_mtproto_tl_writer& out,
                                                                      const tg_input_peer& peer,
                                                                      std::span<const std::uint32_t> message_ids)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getMessagesReactions, peer, tg_message_ids{message_ids});
}

tg_mtproto_tl_status tg_mtproto_build_messages_translate_message(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                                 std::uint32_t message_id, std::string_view language)
{
    constexpr std::size_t longest_language = 8;
    constexpr std::uint32_t by_message = tg_tl_flag(0, true);
    if (language.size() > longest_language)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::messages_translateText, by_message, peer,
                               tg_tl_one(tg_tl_needed(message_id)), tg_tl_needed(language));
}

tg_mtproto_tl_status tg_mtproto_build_messages_update_pinned_message(tg_mtproto_tl_writer& out,
                                                                     const tg_input_peer& peer,
                                                                     std::uint32_t message_id, tg_pin_change change,
                                                                     bool one_sided)
{
    const std::uint32_t flags = tg_tl_flag(0, change == tg_pin_change::pin_silently) |
                                tg_tl_flag(1, change == tg_pin_change::unpin) | tg_tl_flag(2, one_sided);
    return tg_mtproto_tl_write(out, tg_id::messages_updatePinnedMessage, flags, peer, tg_tl_needed(message_id));
}

tg_mtproto_tl_status tg_mtproto_build_messages_delete_messages(tg_mtproto_tl_writer& out, bool revoke,
                                                               std::span<const std::uint32_t> message_ids)
{
    return tg_mtproto_tl_write(out, tg_id::messages_deleteMessages, tg_tl_flag(0, revoke), tg_message_ids{message_ids});
}

tg_mtproto_tl_status tg_mtproto_build_channels_delete_messages(tg_mtproto_tl_writer& out,
                                                               const tg_input_channel& channel,
                                                               std::span<const std::uint32_t> message_ids)
{
    return tg_mtproto_tl_write(out, tg_id::channels_deleteMessages, channel, tg_message_ids{message_ids});
}

tg_mtproto_tl_status tg_mtproto_build_messages_scheduled_act(tg_mtproto_tl_writer& out, bool send,
                                                             const tg_input_peer& peer, std::uint32_t message_id)
{
    return tg_mtproto_tl_write(out,
                               send ? tg_id::messages_sendScheduledMessages : tg_id::messages_deleteScheduledMessages,
                               peer, tg_tl_one(tg_tl_needed(message_id)));
}

tg_mtproto_tl_status tg_mtproto_build_messages_set_typing(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                          std::uint32_t topic)
{
    const std::optional<std::uint32_t> top_msg_id = tg_tl_some(topic);
    return tg_mtproto_tl_write(out, tg_id::messages_setTyping, tg_tl_flag(0, top_msg_id), peer, top_msg_id,
                               tg_id::sendMessageTypingAction);
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_bot_callback_answer(tg_mtproto_tl_writer& out,
                                                                       const tg_input_peer& peer,
                                                                       std::uint32_t message_id, tg_bytes_in data)
{
    constexpr std::uint32_t has_data = tg_tl_flag(0, true);
    return tg_mtproto_tl_write(out, tg_id::messages_getBotCallbackAnswer, has_data, peer, tg_tl_needed(message_id),
                               data);
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_document_list(tg_mtproto_tl_writer& out,
                                                                 tg_document_collection collection)
{
    switch (collection) {
        case tg_document_collection::recent_stickers:
            return tg_mtproto_tl_write(out, tg_id::messages_getRecentStickers, no_flags, no_hash);
        case tg_document_collection::favourite_stickers:
            return tg_mtproto_tl_write(out, tg_id::messages_getFavedStickers, no_hash);
        case tg_document_collection::saved_gifs:
            return tg_mtproto_tl_write(out, tg_id::messages_getSavedGifs, no_hash);
    }
    return tg_mtproto_tl_status::invalid_argument;
}
