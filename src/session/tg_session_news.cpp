#include "tg_session_news.hpp"

bool tg_unheard_messages::is_new(const tg_message_place& message)
{
    if (message.id == 0)
        return true;
    if (std::ranges::find(seen_, message) != seen_.end())
        return false;
    seen_[oldest_] = message;
    oldest_ = (oldest_ + 1) % seen_.size();
    return true;
}

void tg_unheard_messages::add(const tg_chat_notify_slot& message)
{
    const auto is_newer = [&message](const tg_chat_notify_slot& each) {
        return each.peer == message.peer && each.message_id > message.message_id;
    };
    messages_.insert(std::ranges::find_if(messages_, is_newer), message);
}

void tg_unheard_messages::heed_count(const tg_peer& chat, std::uint32_t read_up_to)
{
    std::erase_if(messages_, [&](const tg_chat_notify_slot& message) {
        return message.peer == chat && message.message_id <= read_up_to;
    });
    for (tg_chat_notify_slot& message : all())
        message.is_counted = message.is_counted || message.peer == chat;
}

void tg_unheard_messages::heed_newest(const tg_peer& chat, std::uint32_t newest)
{
    for (tg_chat_notify_slot& message : all())
        message.is_counted = message.is_counted || (message.peer == chat && message.message_id <= newest);
}

void tg_session_news::heed_numbers(const tg_peer& chat, std::uint32_t newest, std::uint32_t unread)
{
    for (tg_read_elsewhere& news : read_elsewhere.items())
        if (news.chat == chat)
            news.still_unread = unread;
    unheard.heed_newest(chat, newest);
}
