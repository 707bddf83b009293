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
        is_full_ = true;
        return nullptr;
    }
    slots_[count_] = {};
    return &slots_[count_++];
}

void tg_unheard_messages::clear()
{
    count_ = 0;
    is_full_ = false;
}
