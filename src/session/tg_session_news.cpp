#include "tg_session_news.hpp"

void tg_unheard_messages::add(const tg_chat_notify_slot& message)
{
    const auto is_newer = [&message](const tg_chat_notify_slot& each) {
        return each.peer == message.peer && each.message_id > message.message_id;
    };
    messages_.insert(std::ranges::find_if(messages_, is_newer), message);
}

void tg_unheard_messages::drop(const tg_message_place& message)
{
    std::erase_if(messages_, [&message](const tg_chat_notify_slot& each) {
        return tg_place_of(each.peer, each.message_id) == message;
    });
}

void tg_unheard_messages::drop_read(const tg_peer& chat, std::uint32_t up_to)
{
    std::erase_if(messages_,
                  [&](const tg_chat_notify_slot& each) { return each.peer == chat && each.message_id <= up_to; });
}
