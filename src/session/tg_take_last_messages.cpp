/*
 * Turns a message from Telegram into the short record that stands for its chat's last one, and
 * hands it to the session's `last_messages`. Both entry points build the same record and differ in
 * the call that takes it. Names come from the session or from the people in the answer.
 */
#include "tg_take_last_messages.hpp"

#include "tg_locale.hpp"
#include "tg_service_message.hpp"

namespace {

tg_utf8_text<192> name_of_sender(const tg_session& session, const tg_message_record& message,
                                 const tg_mtproto_rpc_result& people)
{
    // A full record leaves `known` empty, so that the answer's name wins. For a partial or absent
    // one, or a sender who isn't a user, the session's name goes first and the answer's is the
    // fallback.
    tg_user_record user;
    // What the user calls him comes only with the full record.
    const bool is_whole = message.from.kind == tg_peer_kind::user &&
                          tg_mtproto_find_user(people, message.from.id, user) && !user.is(tg_user_is_min);
    const tg_utf8_text<192> known(is_whole ? std::string_view() : session.name_of(message.from));
    return known.empty() ? tg_told_name(people, message.from) : known;
}

tg_last_message last_message_of(const tg_session& session, const tg_message_record& message, const tg_peer& chat,
                                const tg_mtproto_rpc_result& people)
{
    tg_last_message last{.chat = session.peer_in(chat), .id = message.id, .date = message.date};
    // In the chat with oneself a message counts as own even when it isn't marked as outgoing,
    // unless it was forwarded from elsewhere.
    const bool is_kept = session.chat_with(chat).kind == tg_peer_kind::self;
    last.own = message.outgoing || (is_kept && !message.forwarded);
    if (!last.own)
        last.sender_name = tg_named_sender(session, message, chat, people);
    last.service = message.action != 0;
    last.topic_id = message.topic_id;
    // Service messages go first: one with an empty text would otherwise be shown as media.
    if (last.service)
        last.text = tg_mtproto_service_text(
            message, {.actor = name_of_sender(session, message, people), .is_you = last.own, .target = {}});
    else if (message.text.empty())
        last.text = tg_locale_utf8(tg_str(1604, "[Media]"));
    else
        last.text = message.text;
    return last;
}

}  // namespace

tg_utf8_text<192> tg_named_sender(const tg_session& session, const tg_message_record& message, const tg_peer& chat,
                                  const tg_mtproto_rpc_result& people)
{
    // A message marked as a post gets no name, even in a group.
    return chat.is_group() && !tg_tl_has(message.flags, tg_message_is_post) ? name_of_sender(session, message, people)
                                                                            : tg_utf8_text<192>();
}

void tg_gui_last_take_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                              const tg_mtproto_rpc_result& people)
{
    session.last_messages.take(last_message_of(session, message, chat, people));
}

void tg_gui_last_take_top_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                                  const tg_mtproto_rpc_result& people)
{
    session.last_messages.take_top(last_message_of(session, message, chat, people));
}
