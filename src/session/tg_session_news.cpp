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

tg_chat_notify_slot* tg_unheard_messages::add()
{
    if (count_ == slots_.size()) {
        ++dropped_;
        return nullptr;
    }
    slots_[count_] = {};
    return &slots_[count_++];
}

void tg_unheard_messages::heed_count(const tg_peer& chat, std::uint32_t read_up_to)
{
    const auto read = std::ranges::remove_if(all(), [&](const tg_chat_notify_slot& message) {
        return message.peer == chat && message.message_id <= read_up_to;
    });
    count_ -= read.size();
    for (tg_chat_notify_slot& message : all())
        message.is_counted = message.is_counted || message.peer == chat;
}
