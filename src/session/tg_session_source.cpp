// What the window's rows show beside the chats themselves.
#include "tg_gui_text.hpp"
#include "tg_session.hpp"

std::string_view tg_session::draft(const tg_peer& chat)
{
    // The open chat's is in the composer.
    return is_open_chat(chat) ? std::string_view() : drafts.text_in(chat_with(chat));
}

// On false `last` stays as it was: previews are switched off, no message is known, or the newest
// known one is hidden.
bool tg_session::last_message(const tg_peer& chat, const tg_local_clock& clock, tg_chat_message_view& last)
{
    const tg_last_message* const newest = wishes.previews ? last_messages.find(peer_in(chat)) : nullptr;
    if (newest == nullptr || is_hidden(chat, newest->id))
        return false;
    last = {.id = newest->id, .text = newest->text, .own = newest->own, .service = newest->service};
    last.sender_name = newest->sender_name;
    // Without a date the field keeps the default that the assignment above gave it.
    if (newest->date != 0)
        last.date = clock.local_time(newest->date);
    return true;
}

// A chat without known settings counts as not muted. With `mute_until` at 1000 it is muted at 999
// and no longer at 1000, by the service's clock.
bool tg_session::is_muted(const tg_peer& chat) const
{
    const std::optional<tg_notify_settings> settings = tg_mtproto_peer_notify_get(notify_settings, chat);
    return settings && server_time() < std::int64_t{settings->mute_until};
}

void tg_session::refresh_previews() const
{
    if (window != nullptr)
        tg_gui_driver_refresh_previews(*window);
}

// The title is emptied first, so that a refusal leaves no earlier one behind. The user's own chat,
// archived, hidden and unknown ones get none.
bool tg_session::title_of(const tg_chat_notify_slot& message, tg_display_text<48>& title)
{
    title.clear();
    const tg_peer_cache_entry* const chat = known.find(message.peer);
    if (!is_open || chat == nullptr || chat->self || chats.archived.contains(tg_archived_chat(message.peer)) ||
        chats.hidden.contains(tg_hidden_chat(message.peer)))
        return false;
    tg_gui_driver_text_from_utf8(title, chat->label());
    return true;
}
