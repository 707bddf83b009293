#include "tg_hidden_messages.hpp"

#include <algorithm>

tg_outcome tg_gui_session_hide(tg_session& session, std::uint32_t message_id)
{
    constexpr std::size_t most = 256;
    const tg_peer& chat = session.open.chat;
    if (message_id == 0 || !chat.is_group())
        return session.refuse({});
    const tg_hidden_message hidden{chat.id, message_id};
    const bool is_saved = session.chats.hidden_messages.change([hidden](std::vector<tg_hidden_message>& all) {
        if (std::ranges::find(all, hidden) != all.end())
            return false;
        if (all.size() >= most)
            all.erase(all.begin(), all.end() - (most - 1));
        all.push_back(hidden);
        return true;
    });
    if (!is_saved)
        return tg_outcome::failed;
    session.front.on_deletion(message_id);
    session.read_again(tg_reading::pinned);
    session.refresh_previews();
    return tg_outcome::answered;
}

std::size_t tg_gui_session_hidden_count(tg_session& session, const tg_peer& chat)
{
    session.chats.hidden_messages.load();
    return static_cast<std::size_t>(
        std::ranges::count(session.chats.hidden_messages.entries(), chat.id, &tg_hidden_message::chat_id));
}

std::size_t tg_gui_session_show_hidden(tg_session& session, const tg_peer& chat)
{
    const std::size_t count = tg_gui_session_hidden_count(session, chat);
    session.chats.hidden_messages.change([chat](std::vector<tg_hidden_message>& all) {
        return std::erase_if(all, [&chat](const tg_hidden_message& each) { return each.chat_id == chat.id; }) > 0;
    });
    session.refresh_previews();
    return count;
}
