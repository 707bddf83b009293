#include "tg_send.hpp"

#include <algorithm>

#include "tg_known_chats.hpp"
#include "tg_log.hpp"
#include "tg_message_news.hpp"
#include "tg_mtproto_crypto.hpp"
#include "tg_outgoing_text.hpp"
#include "tg_scan.hpp"
#include "tg_session_drafts.hpp"

namespace {

constexpr std::string_view quote_is_gone = "QUOTE_TEXT_INVALID";

// With the same number, Telegram makes no second message.
struct outgoing_message {
    tg_input_peer chat;
    std::string_view text;
    std::uint64_t random_id;
};

// As long as nobody changes the text, whom it answers or when it goes, it is the same message.
std::uint64_t random_id_of(std::uint64_t seed, std::string_view typed, const tg_sending& how)
{
    std::array<std::uint8_t, 16> meant;
    tg_store_little(meant.data(), seed);
    tg_store_little(meant.data() + 8, how.reply_to);
    tg_store_little(meant.data() + 12, how.schedule_date);
    return tg_load_little<std::uint64_t>(tg_mtproto_sha256(meant, tg_bytes_of(tg_trimmed(typed))).data());
}

tg_outcome ask(tg_session& session, const outgoing_message& message, const tg_send_options& options,
               tg_mtproto_rpc_result& answer)
{
    return session.ask(answer, "messages.sendMessage(peer)", tg_mtproto_build_messages_send_message, message.chat,
                       message.text, message.random_id, options);
}

// A quote that isn't found in the answered message any more is left out.
tg_outcome ask_with_quote(tg_session& session, const outgoing_message& message, tg_send_options& options,
                          tg_mtproto_rpc_result& answer)
{
    const tg_outcome outcome = ask(session, message, options, answer);
    if (outcome != tg_outcome::refused || options.quote.empty() || session.refusal() != quote_is_gone)
        return outcome;
    tg_gui_log("send: quote not found, the reply goes without it");
    options.quote = {};
    return ask(session, message, options, answer);
}

// One lost answer doesn't matter. The user waits no longer than for a single request, though, and a second try that
// fails says nothing of the first one.
tg_outcome ask_surely(tg_session& session, const outgoing_message& message, tg_send_options& options,
                      tg_mtproto_rpc_result& answer)
{
    const tg_countdown time(20);
    const tg_outcome first = ask_with_quote(session, message, options, answer);
    // For a new connection. The answer may take twice as long.
    const std::int64_t patience = time.runs() ? time.left() / 3 : 0;
    if (first != tg_outcome::no_answer || patience == 0 || tg_net_break_requested())
        return first;
    const tg_session_step step(session, static_cast<std::uint32_t>(patience), tg_asked_by::user);
    // The log has been told why.
    const tg_restore_at_scope_end<std::FILE*> log(session.log, nullptr);
    const tg_outcome second = ask_with_quote(session, message, options, answer);
    return second == tg_outcome::answered ? second : first;
}

// An answer that says nothing of the message still means that it was sent.
const tg_updates_summary& summary_of(const tg_mtproto_rpc_result& answer)
{
    static tg_updates_summary summary;
    if (tg_mtproto_parse_updates_summary(answer, summary) != tg_mtproto_tl_status::ok)
        summary = {};
    return summary;
}

void keep_as_last(tg_session& session, const tg_peer& chat, std::string_view text, std::uint32_t id)
{
    if (id == 0)
        return;
    tg_last_message last{.chat = session.peer_in(chat), .id = id, .own = true};
    last.date = static_cast<std::uint32_t>(session.server_time());
    last.text = text;
    session.last_messages.take(last);
}

// The message stands there at once. When the others' messages are read next, it is among them, and known by its id.
void show(tg_session& session, std::string_view text, bool is_reply, const tg_updates_summary& summary)
{
    const tg_web_page& page = summary.web_page;
    session.front.on_sent({.id = summary.message_id,
                           .text = text,
                           .own_name = session.own_name,
                           .date = session.local_now(),
                           .is_reply = is_reply,
                           .pending_page_id = page.id});
    tg_apply_web_page(session, page);
}

// Where Telegram has none, a message that arrives late would take along the one that was saved behind it. As long as
// nobody could read them, what is there may be from the phone.
bool clears_draft(tg_session& session, const tg_sending& how)
{
    return how.is_typed && session.readings[tg_reading::drafts].was_read() &&
           tg_gui_draft_of_open_place(session).is_there;
}

// To the open place, from UTF-8.
tg_outcome send_here(tg_session& session, const std::string& utf8, const tg_sending& how, std::uint64_t random_id,
                     tg_sent& sent)
{
    const tg_outgoing_text out = tg_prepare_text(session, utf8, session.mentions.named);
    tg_send_options options{.topic = session.open.topic,
                            .reply_to = how.reply_to,
                            .silent = how.silent,
                            .clear_draft = clears_draft(session, how),
                            .schedule_date = how.schedule_date,
                            .entities = out.entities};
    if (how.reply_to != 0)
        options.quote = how.quote;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = ask_surely(session, {session.open.chat, out.text, random_id}, options, answer);
    if (outcome != tg_outcome::answered)
        return outcome;
    sent.without_quote = how.reply_to != 0 && options.quote != how.quote;

    tg_gui_mentions_sent(session, out, answer, how.more_parts);
    if (how.schedule_date != 0)
        return outcome;
    session.told.typed.clear();
    const tg_message_text text_as_read = tg_text_as_read(out);
    const tg_updates_summary& summary = summary_of(answer);
    sent.message_id = summary.message_id;
    session.open.newest_sent = std::max(session.open.newest_sent, summary.message_id);
    sent.preview = summary.web_page;
    if (!session.open.is_part())
        keep_as_last(session, session.open.chat, text_as_read, summary.message_id);
    show(session, text_as_read, how.reply_to != 0, summary);
    return outcome;
}

// As the text stands there.
tg_outcome send_elsewhere(tg_session& session, const tg_meant_message& meant, std::uint64_t random_id)
{
    tg_send_options options;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        ask_surely(session, {tg_gui_session_peer(session, meant.chat), meant.text, random_id}, options, answer);
    // Nobody else tells the chat list what its newest message is.
    if (outcome == tg_outcome::answered)
        keep_as_last(session, meant.chat, meant.text, summary_of(answer).message_id);
    return outcome;
}

}  // namespace

tg_outcome tg_gui_session_send(tg_session& session, std::string_view text, const tg_sending& how, tg_sent& sent)
{
    sent = {};
    if (text.empty() || !session.open.chat)
        return tg_outcome::failed;
    if (!session.open.is_chosen())
        return session.refuse("TOPIC_NOT_CHOSEN");

    const std::string utf8 = how.is_typed ? tg_gui_draft_here(session, text).text.utf8() : session.utf8_of_typed(text);
    const auto [seed, is_first_try] = tg_gui_draft_going(session, utf8, how.is_typed);
    const std::uint64_t random_id = random_id_of(seed, utf8, how);
    const tg_outcome end = send_here(session, utf8, how, random_id, sent);
    // Another text may have been tried before this one.
    const tg_outcome outcome = random_id == session.drafts.unconfirmed ? tg_end_of_retry(end) : end;
    if (outcome == tg_outcome::no_answer)
        session.drafts.unconfirmed = random_id;
    sent.may_be_there = outcome == tg_outcome::no_answer || !is_first_try;
    if (outcome == tg_outcome::answered) {
        tg_gui_draft_send_end(session, utf8, how.is_typed, is_first_try);
        // Or a program that is killed now would have it once more.
        tg_keep_drafts(session);
    } else if (how.is_typed && !sent.may_be_there) {
        tg_gui_draft_end_try(session);
    }
    return outcome;
}

tg_outcome tg_gui_session_send_to(tg_session& session, const tg_peer& chat, std::string_view text)
{
    if (!session.is_open || !chat || text.empty())
        return tg_outcome::failed;
    const tg_open_place& open = session.open;
    // Under a post, the group is meant.
    const bool is_here = session.is_open_chat(chat) && !open.is_thread && !open.is_left;
    if (is_here && !open.is_chosen())
        return session.refuse("TOPIC_NOT_CHOSEN");
    const tg_meant_message meant{chat, is_here ? open.topic : 0, session.utf8_of_typed(text)};
    const tg_outcome outcome = session.unconfirmed.send(meant, [&](std::uint64_t random_id) {
        tg_sent sent;
        // Whom the user has picked for what he is writing stays picked, as for a text that goes in parts.
        return is_here ? send_here(session, meant.text, {.more_parts = true}, random_id, sent)
                       : send_elsewhere(session, meant, random_id);
    });
    if (outcome == tg_outcome::answered) {
        session.chats.list_again(chat);
        // Whoever writes there has read what came before.
        if (session.chats.unread.in(chat) != 0)
            session.news.read_elsewhere.note(chat);
    }
    tg_gui_log(outcome == tg_outcome::answered ? "arexx: message sent" : "arexx: send failed");
    return outcome;
}

tg_outcome tg_gui_session_send_later(tg_session& session, const std::string& utf8, const tg_later_moment& when)
{
    if (!session.open.is_chosen())
        return session.refuse("TOPIC_NOT_CHOSEN");
    const tg_meant_message meant{session.open.chat, session.open.topic, std::string(when.shown) + ' ' + utf8};
    return session.unconfirmed.send(meant, [&](std::uint64_t random_id) {
        tg_sent sent;
        return send_here(session, utf8, {.schedule_date = when.date}, random_id, sent);
    });
}

tg_outcome tg_gui_session_resend(tg_session& session, std::uint32_t message_id)
{
    // A copy can't answer the post, and would go to the whole group.
    if (session.open.is_thread || !session.open.is_chosen())
        return tg_outcome::failed;
    return session.set("messages.forwardMessages", tg_mtproto_build_messages_forward_messages, session.open.chat,
                       std::span(&message_id, 1), std::array{tg_random_id()}, session.open.chat, session.open.topic,
                       tg_forward_manner::as_copy);
}
