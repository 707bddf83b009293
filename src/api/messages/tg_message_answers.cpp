/*
 * Turns the answers to single requests into small results: what became of a sent message, the
 * state of the updates, counts, readers, a translation, a bot's words. The answer's constructor
 * decides what is expected, and the fields are then taken in the order in which they were sent, so
 * unwanted ones are read past too. For a sent message the answer is gone through twice: first for
 * the id at its front, then by find_sent for the message with that id. The functions share no
 * state.
 */
#include "tg_message_answers.hpp"

#include "tg_update_walk.hpp"

namespace {

using status = tg_mtproto_tl_status;

template <class value>
using unwanted = tg_tl_skip<value>;

// The new message itself, among all that an answer tells of.
void find_sent(const tg_mtproto_rpc_result& answer, tg_updates_summary& summary)
{
    tg_update_walk updates(answer);
    tg_message_record message;
    tg_message_details details;
    tg_peer chat;
    for (tg_update update; updates.next(update);) {
        if (update.constructor != tg_id::updateNewMessage && update.constructor != tg_id::updateNewChannelMessage)
            continue;
        // Each read empties the record and the details first, so the preview taken below belongs
        // to the matching message and not to one before it.
        if (tg_read_common_message_text(update.in, message, chat, &details) == status::ok &&
            message.id == summary.message_id) {
            summary.date = message.date;
            summary.web_page = details.preview;
            return;
        }
    }
}

// The short form has the id and the date in the answer itself, without an update around them, so
// no search is needed.
status take_short_answer(const tg_mtproto_rpc_result& answer, tg_updates_summary& summary)
{
    constexpr unsigned has_media = 9;
    tg_mtproto_tl_reader in{answer.body};
    std::uint32_t flags = 0;
    const status read = tg_mtproto_tl_read(in, flags, summary.message_id, unwanted<std::uint32_t>(),
                                           unwanted<std::uint32_t>(), summary.date);
    summary.found = read == status::ok;
    // The medium is extra: if it is missing or isn't a link's, the preview is emptied, while the
    // id, the date and the status stay as they were read.
    if (read == status::ok && tg_tl_has(flags, has_media) &&
        tg_mtproto_tl_read(in, tg_tl_is{tg_id::messageMediaWebPage}, unwanted<std::uint32_t>(), summary.web_page) !=
            status::ok)
        summary.web_page = {};
    return read;
}

}  // namespace

tg_mtproto_tl_status tg_mtproto_parse_updates_summary(const tg_mtproto_rpc_result& answer, tg_updates_summary& summary)
{
    summary = {};
    if (answer.result_constructor == tg_id::updateShortSentMessage)
        return take_short_answer(answer, summary);
    if (answer.result_constructor != tg_id::updates && answer.result_constructor != tg_id::updatesCombined)
        return status::ok;
    // The id comes first, together with the random one that the message was sent with.
    tg_mtproto_tl_reader in{answer.body};
    std::uint32_t count = 0;
    // The id counts only if its update is the very first of the vector. With an empty vector, or
    // another update in front, found stays false and the status is still ok.
    if (tg_mtproto_tl_read_count(in, count) != status::ok || count == 0 ||
        tg_mtproto_tl_read(in, tg_tl_is{tg_id::updateMessageID}, summary.message_id, unwanted<std::uint64_t>()) !=
            status::ok)
        return status::ok;
    // Set before the search, because the id is enough for a message to be found. If find_sent
    // can't read the message itself, the date stays 0.
    summary.found = true;
    find_sent(answer, summary);
    return status::ok;
}

tg_mtproto_tl_status tg_mtproto_parse_updates_state(const tg_mtproto_rpc_result& answer, tg_updates_state& state)
{
    return tg_read_answer(answer, tg_id::updates_state, state.pts, state.qts, state.date, state.seq,
                          unwanted<std::uint32_t>());
}

tg_mtproto_tl_status tg_mtproto_parse_messages_summary(const tg_mtproto_rpc_result& answer,
                                                       tg_messages_summary& summary)
{
    summary = {};
    if (answer.result_constructor == tg_id::messages_messagesNotModified)
        return tg_read_answer(answer, answer.result_constructor, summary.total);
    tg_message_page page;
    tg_mtproto_tl_reader in{answer.body};
    status read = tg_read_message_page(answer.result_constructor, in, page);
    if (read != status::ok)
        return read;
    summary.messages = page.vector_count;
    // For the plain form the page's total is just the number that came, so it isn't passed on as a
    // total told by the service.
    if (answer.result_constructor != tg_id::messages_messages)
        summary.total = page.total;
    // A channel's answer also has topics in between.
    std::uint32_t topics = 0;
    // Each count can be read only if the vector before it was empty, since elements aren't skipped
    // here. With 0 messages, 0 topics and 3 chats, chats becomes 3 and users stays 0.
    if (summary.messages == 0 && answer.result_constructor == tg_id::messages_channelMessages)
        read = tg_mtproto_tl_read_count(in, topics);
    if (summary.messages == 0 && topics == 0 && read == status::ok)
        read = tg_mtproto_tl_read_count(in, summary.chats);
    if (summary.messages == 0 && topics == 0 && summary.chats == 0 && read == status::ok)
        read = tg_mtproto_tl_read_count(in, summary.users);
    return read;
}

tg_mtproto_tl_status tg_mtproto_parse_affected_history_offset(const tg_mtproto_rpc_result& answer,
                                                              std::uint32_t& offset)
{
    offset = 0;
    return tg_read_answer(answer, tg_id::messages_affectedHistory, unwanted<std::uint32_t>(), unwanted<std::uint32_t>(),
                          offset);
}

std::optional<std::size_t> tg_mtproto_parse_read_participants(const tg_mtproto_rpc_result& answer,
                                                              std::span<tg_read_participant> readers)
{
    std::size_t count = 0;
    tg_mtproto_tl_reader in{answer.body};
    std::uint32_t items = 0;
    if (answer.result_constructor != tg_tl_vector || tg_mtproto_tl_read(in, items) != status::ok)
        return std::nullopt;
    for (; items > 0; --items) {
        tg_read_participant reader;
        if (tg_mtproto_tl_read(in, tg_tl_is{tg_id::readParticipantDate}, reader.user_id, reader.date) != status::ok)
            return std::nullopt;
        // Counting goes on when the span is full: 3 items and room for 2 fill both places and give
        // 3.
        if (count < readers.size())
            readers[count] = reader;
        ++count;
    }
    return count;
}

bool tg_mtproto_parse_translate_result(const tg_mtproto_rpc_result& answer, tg_message_text& text)
{
    text.clear();
    tg_mtproto_tl_reader in{answer.body};
    std::uint32_t count = 0;
    std::string_view translated;
    tg_message_entities entities;
    // Several texts may come back, of which the first is taken.
    if (answer.result_constructor != tg_id::messages_translateResult ||
        tg_mtproto_tl_read_count(in, count) != status::ok || count == 0 ||
        tg_mtproto_tl_read(in, tg_tl_is{tg_id::textWithEntities}, translated, entities) != status::ok)
        return false;
    text = tg_with_spoilers(translated, entities);
    return !text.empty();
}

bool tg_mtproto_parse_bot_callback_answer(const tg_mtproto_rpc_result& answer, tg_bot_callback_answer& said)
{
    said = {};
    std::uint32_t flags = 0;
    const bool is_read =
        tg_read_answer(answer, tg_id::messages_botCallbackAnswer, flags, tg_tl_if(flags, 0, said.message),
                       tg_tl_if(flags, 2, said.url), unwanted<std::uint32_t>()) == status::ok;
    // A read that broke off may have filled some fields already.
    if (!is_read)
        said = {};
    said.alert = is_read && tg_tl_has(flags, 1);
    return is_read;
}
