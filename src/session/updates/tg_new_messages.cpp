#include "tg_new_messages.hpp"

#include "tg_markers.hpp"

namespace {

tg_chat_notify_slot* slot_for(tg_session& session, const tg_peer& chat, std::uint32_t id)
{
    const std::uint64_t channel = chat.kind == tg_peer_kind::channel ? chat.id : 0;
    if (!session.news.unheard.is_new({channel, id}))
        return nullptr;
    tg_chat_notify_slot* const slot = session.news.unheard.add();
    if (slot == nullptr)
        session.news.chats_stale = true;
    else
        slot->peer = chat;
    return slot;
}

bool has_sender(const tg_message_record& message, const tg_peer& chat)
{
    return chat.kind != tg_peer_kind::user && !tg_tl_has(message.flags, tg_message_is_post) &&
           message.from.kind == tg_peer_kind::user;
}

}  // namespace

void tg_note_new_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                         const tg_mtproto_rpc_result& users)
{
    constexpr unsigned sent_silently = 13;
    if (!message.has_text || message.outgoing || message.action != 0)
        return;
    tg_chat_notify_slot* const slot = slot_for(session, chat ? chat : message.from, message.id);
    if (slot == nullptr)
        return;
    slot->silent = tg_tl_has(message.flags, sent_silently);
    slot->sender = message.from;
    slot->topic_id = message.topic_id;
    slot->text = message.text;
    if (!has_sender(message, slot->peer))
        return;
    tg_user_record user;
    if (tg_mtproto_find_user(users, message.from.id, user))
        slot->sender_name = tg_user_name(user);
    if (slot->sender_name.empty())
        slot->sender_name = session.name_of(message.from);
}

bool tg_note_short_message(tg_session& session, tg_bytes_in object)
{
    constexpr unsigned is_out = 1;
    constexpr unsigned sent_silently = 13;
    tg_mtproto_tl_reader in{object};
    std::uint32_t constructor = 0;
    std::uint32_t flags = 0;
    std::uint32_t id = 0;
    tg_peer sender{tg_peer_kind::user};
    if (tg_mtproto_tl_read(in, constructor) != tg_mtproto_tl_status::ok)
        return false;
    const bool is_group = constructor == tg_id::updateShortChatMessage;
    if (!is_group && constructor != tg_id::updateShortMessage)
        return false;
    tg_peer chat{tg_peer_kind::chat};
    std::string_view text;
    const bool is_read = tg_mtproto_tl_read(in, flags, id, sender.id) == tg_mtproto_tl_status::ok &&
                         (!is_group || tg_mtproto_tl_read(in, chat.id) == tg_mtproto_tl_status::ok) &&
                         tg_mtproto_tl_read(in, text) == tg_mtproto_tl_status::ok;
    if (!is_read || tg_tl_has(flags, is_out))
        return true;
    tg_chat_notify_slot* const slot = slot_for(session, is_group ? chat : sender, id);
    if (slot == nullptr)
        return true;
    slot->silent = tg_tl_has(flags, sent_silently);
    slot->sender = sender;
    slot->text = text;
    // Nobody but this program writes markers into a text.
    slot->text.replace_if(tg_is_marker, ' ');
    if (is_group)
        slot->sender_name = session.name_of(sender);
    return true;
}
