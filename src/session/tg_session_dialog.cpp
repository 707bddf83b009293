#include "tg_session_dialog.hpp"

#include <algorithm>

#include "tg_dialog_requests.hpp"
#include "tg_take_last_messages.hpp"

void tg_take_unread(tg_session& session, const tg_peer& chat, std::uint32_t newest, std::uint32_t unread)
{
    tg_unread_chats& all = session.chats.unread;
    // While a forum's topics are listed, its number is the sum of what is unread in them, without the open one. The
    // list of topics sets it then, and Telegram's own number for the forum is left alone.
    const bool has_topics = session.chats.shows_topics && session.is_open_chat(chat);
    const std::uint32_t count = has_topics ? all.in(chat) : unread;
    if (all.is_outdated(chat, newest, count))
        session.news.read_elsewhere.note(chat);
    const std::uint32_t before = all.in(chat);
    const std::uint32_t untold = all.set(chat, newest, count);
    if (unread == 0)
        session.news.unheard.drop_read(chat, newest);
    const tg_last_message* const last = session.last_messages.find(chat);
    if (unread == 0 || untold == 0 || last == nullptr || last->id != newest || last->own ||
        last->date < session.schedule.began)
        return;
    // That somebody has pinned a message is none, unless others came with it. In a forum's topics nobody can say.
    if (last->service && (count == 1 || count == before + 1 || has_topics))
        return;
    tg_chat_notify_slot news;
    news.peer = chat;
    // Such a text names him itself.
    if (!last->service)
        news.sender_name = last->sender_name;
    news.text = last->text;
    news.topic_id = last->topic_id;
    news.message_id = newest;
    news.count = untold;
    session.news.unheard.add(news);
}

tg_outcome tg_gui_session_ask_dialog(tg_session& session, const tg_input_peer& chat, tg_dialog_row& row)
{
    static tg_dialog_list list;
    static tg_message_record newest;
    row = {};
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "messages.getPeerDialogs", tg_mtproto_build_messages_get_peer_dialogs, chat);
    if (outcome != tg_outcome::answered)
        return outcome;
    if (tg_mtproto_parse_dialog_peer_list(answer, list) != tg_mtproto_tl_status::ok)
        return tg_outcome::no_answer;
    const tg_peer peer = session.peer_in(chat);
    const auto found = std::ranges::find(list.rows(), peer, &tg_dialog_row::peer);
    if (found == list.rows().end())
        return tg_is_whole(answer) ? outcome : tg_outcome::no_answer;
    row = *found;
    if (row.notify)
        tg_peer_notify_store(session.notify_settings, row.peer, *row.notify);
    if (row.top_message != 0 && tg_mtproto_find_message_text(answer, row.peer, row.top_message, newest))
        tg_gui_last_take_top_message(session, newest, chat, answer);
    tg_take_unread(session, row.peer, row.top_message, row.unread);
    return outcome;
}
