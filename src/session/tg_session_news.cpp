#include "tg_session_news.hpp"

#include "tg_markers.hpp"

void tg_unheard_messages::add(const tg_chat_notify_slot& message)
{
    const auto is_newer = [&message](const tg_chat_notify_slot& each) {
        return each.peer == message.peer && each.message_id > message.message_id;
    };
    messages_.insert(std::ranges::find_if(messages_, is_newer), message);
}

void tg_unheard_messages::edit(const tg_message_place& message, std::string_view text)
{
    for (tg_chat_notify_slot& each : messages_)
        if (tg_place_of(each.peer, each.message_id) == message)
            each.text = tg_text_of_notice(text);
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

tg_utf8_text<96> tg_text_of_notice(std::string_view text)
{
    constexpr std::string_view and_so_on = "...";
    const std::string shown = tg_without_spoilers(text);
    tg_utf8_text<96> notice(shown);
    if (notice.size() < shown.size()) {
        notice = tg_utf8_text<decltype(notice)::capacity() + 1 - and_so_on.size()>(shown);
        notice.append(and_so_on);
    }
    return notice;
}
