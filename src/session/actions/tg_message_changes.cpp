/*
 * Edits, deletes and forwards messages of the open chat. An edit has two halves:
 * `tg_gui_session_edit_begin` reads the message afresh and leaves its text and mentions in
 * `session.edited` and `session.mentions.named`, and `tg_gui_session_edit` builds the new text
 * from them. What the session holds of a message is changed only after Telegram has answered, so a
 * failed request leaves it as it was.
 */
#include "tg_message_changes.hpp"

#include <numeric>

#include "tg_gui_editing.hpp"
#include "tg_gui_markdown.hpp"
#include "tg_history_requests.hpp"
#include "tg_known_chats.hpp"
#include "tg_log.hpp"
#include "tg_message_news.hpp"
#include "tg_message_pins.hpp"
#include "tg_message_requests.hpp"
#include "tg_outgoing_text.hpp"
#include "tg_session_drafts.hpp"
#include "tg_session_updates.hpp"

namespace {

constexpr std::size_t most_messages = 100;
// In UTF-16 units, as Telegram counts: most emoji take two of them, so 2048 such emoji fill a
// message.
constexpr std::uint32_t longest_message = 4096;

bool can_be_asked(const tg_session& session, std::span<const std::uint32_t> message_ids)
{
    // An empty selection or one of more than 100 messages is turned down as a whole, not sent in
    // part.
    return session.open.chat.is_reachable() && !message_ids.empty() && message_ids.size() <= most_messages;
}

void forget(tg_session& session, std::uint32_t message_id)
{
    session.front.on_deletion(message_id);
    session.last_messages.drop(tg_place_of(session.open.chat, message_id));
    session.pinned.drop(message_id);
    tg_gui_state* const state = session.state();
    // The composer is touched only when it is editing the very message that is gone. Any other
    // draft stays.
    if (state == nullptr || state->composer.edited_id != message_id)
        return;
    tg_gui_draft_end_edit(session);
    tg_gui_hold_other_message(*state);
}

}  // namespace

tg_outcome tg_gui_session_edit_begin(tg_session& session, std::uint32_t message_id)
{
    if (message_id == 0)
        return tg_outcome::failed;
    tg_mtproto_rpc_result answer;
    // The page starts below `offset_id`, hence the 1 added: for message 500 it is 501, and the
    // newest message below that is 500.
    const tg_outcome outcome = session.ask(answer, "messages.getHistory (edit)", tg_mtproto_build_messages_get_history,
                                           session.open.chat, tg_history_page{.offset_id = message_id + 1, .limit = 1});
    if (outcome != tg_outcome::answered) {
        tg_gui_log("edit: could not read the message");
        return outcome;
    }
    tg_message_details details;
    // If the message was deleted meanwhile, the page holds an older one. Searching by id keeps
    // that one's text from being edited by mistake.
    if (!tg_mtproto_find_message_details(answer, session.peer_in(session.open.chat), message_id, details))
        return session.refuse("MESSAGE_ID_INVALID");
    const tg_gui_state* const state = session.state();
    const tg_gui_typed_form typed =
        tg_gui_edit_text(details.words, details.entities, state != nullptr && state->options.markdown);
    const tg_original_text text(typed.text);
    // The original is kept beside the shown text, because display text lacks some letters.
    // `tg_gui_session_edit` uses it to get them back.
    session.edited = {message_id, text.shown(), text, typed.keeps_formatting};
    // From here the list belongs to the edited message: names picked for another text must not be
    // tied to words in this one.
    session.mentions.named.clear();
    for (const tg_mention_name& mention : details.mentions)
        tg_name_again(session, session.mentions.named, answer, mention, message_id);
    tg_gui_log(session.mentions.named.empty() ? "edit: no mention by name to keep" : "edit: its mentions by name kept");
    return outcome;
}

tg_outcome tg_gui_session_edit(tg_session& session, std::uint32_t message_id, std::string_view text)
{
    if (message_id == 0 || text.empty())
        return tg_outcome::failed;
    // The original helps only if the edit was begun for this same message. Otherwise the text is
    // converted like any newly typed one.
    const bool has_original = session.state() != nullptr && session.edited.message_id == message_id;
    const tg_outgoing_text out =
        tg_prepare_text(session, has_original ? session.edited.text.utf8_of(text) : session.utf8_of_typed(text),
                        session.mentions.named);
    // Measured on the prepared text, since that is what is sent, and not on what was typed.
    if (tg_utf16_length(out.text) > longest_message)
        return session.refuse("MESSAGE_TOO_LONG");
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.set(answer, "messages.editMessage", tg_mtproto_build_messages_edit_message,
                                           session.open.chat, message_id, out.text, out.entities);
    if (outcome != tg_outcome::answered)
        return outcome;
    tg_gui_mentions_sent(session, out, answer, false);
    session.front.on_own_edit(message_id, tg_text_as_read(out));
    tg_session_take_updates(session, answer);
    tg_apply_edits(session);
    return tg_outcome::answered;
}

tg_outcome tg_gui_session_delete_list(tg_session& session, std::span<const std::uint32_t> message_ids, bool for_all)
{
    const tg_input_peer& chat = session.open.chat;
    if (!can_be_asked(session, message_ids))
        return tg_outcome::failed;
    // Channels and supergroups number their messages separately and have a request of their own,
    // which always deletes for everybody. `for_all` therefore matters only in the other chats.
    const tg_outcome outcome =
        chat.kind == tg_peer_kind::channel
            ? session.set("deleteMessages", tg_mtproto_build_channels_delete_messages, tg_channel_of(chat), message_ids)
            : session.set("deleteMessages", tg_mtproto_build_messages_delete_messages, for_all, message_ids);
    // The local copies go only after Telegram has confirmed, or a refused deletion would hide
    // messages that are still there.
    if (outcome == tg_outcome::answered)
        for (const std::uint32_t id : message_ids)
            forget(session, id);
    tg_show_pinned(session);
    return outcome;
}

tg_outcome tg_gui_session_forward_list(tg_session& session, std::span<const std::uint32_t> message_ids,
                                       const tg_peer& to)
{
    constexpr std::uint32_t general_topic = 0;
    if (!can_be_asked(session, message_ids))
        return tg_outcome::failed;
    // The text stands for what is forwarded: messages 7 and 9 of chat 42 give "42#7#9". The same
    // selection in the same order gives the same text again, and another one differs.
    tg_meant_message meant{to, general_topic, std::to_string(session.open.chat.id)};
    for (const std::uint32_t id : message_ids)
        meant.text += '#' + std::to_string(id);
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.unconfirmed.send(meant, [&](std::uint64_t random_id) {
        // Telegram wants a random id for each message and uses it to drop repeats. All are counted
        // up from one number: 1000 gives 1000, 1001 and 1002 for three messages. A retry with the
        // same number thus gives each message its earlier id, as long as the order is the same.
        std::vector<std::uint64_t> random_ids(message_ids.size());
        std::iota(random_ids.begin(), random_ids.end(), random_id);
        return session.set(answer, "messages.forwardMessages", tg_mtproto_build_messages_forward_messages,
                           session.open.chat, message_ids, random_ids, tg_gui_session_peer(session, to), general_topic,
                           tg_forward_manner::with_author);
    });
    // Nobody else tells the chat list what its newest message is.
    if (outcome == tg_outcome::answered) {
        tg_session_take_updates(session, answer);
        session.chats.list_again(to);
    }
    return outcome;
}
