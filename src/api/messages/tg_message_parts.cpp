/*
 * Reads the pieces of a message that are objects of their own, and the update about a draft. The
 * tg_tl_take overloads let a reply header, a forward header or the reply counts be named as a
 * field in a larger tg_mtproto_tl_read, as the message reader does. Fields that aren't wanted are
 * still listed, since the reader must end up behind the object for the next field to be read
 * rightly. The flags read at the front decide which of the later fields are there.
 */
#include "tg_message_parts.hpp"

namespace {

using status = tg_mtproto_tl_status;

template <class value>
using unwanted = tg_tl_skip<value>;

}  // namespace

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_reply_header& reply)
{
    constexpr unsigned is_forum_topic = 3;
    constexpr unsigned is_elsewhere = 0;  // in another chat
    constexpr unsigned has_source = 5;    // whose it was there: perhaps all that is told of it
    reply = {};
    std::uint32_t constructor = 0;
    if (const status read = tg_mtproto_tl_read(in, constructor); read != status::ok)
        return read;
    // A story's header has no flags. Its two fields are read past, and the reply stays empty with
    // an ok status.
    if (constructor == tg_id::messageReplyStoryHeader)
        return tg_mtproto_tl_read(in, unwanted<tg_peer>(), unwanted<std::uint32_t>());
    if (constructor != tg_id::messageReplyHeader)
        return status::invalid_data;

    std::uint32_t flags = 0;
    std::uint32_t top_id = 0;
    std::string_view quote;
    tg_message_entities entities;
    const status read = tg_mtproto_tl_read(
        in, flags, tg_tl_if(flags, 4, reply.message_id), tg_tl_if(flags, is_elsewhere, unwanted<tg_peer>()),
        tg_tl_if(flags, has_source, reply.source), tg_tl_if(flags, 8, unwanted<tg_api_object>()),
        tg_tl_if(flags, 1, top_id), tg_tl_if(flags, 6, quote), tg_tl_if(flags, 7, entities),
        tg_tl_if(flags, 10, unwanted<std::uint32_t>()), tg_tl_if(flags, 11, unwanted<std::uint32_t>()));
    // The entities serve the quote's spoilers here and aren't kept.
    reply.quote = tg_without_spoilers(tg_with_spoilers(quote, entities));
    // Its number means another message here, which would be read as the one that is answered.
    reply.is_elsewhere = tg_tl_has(flags, is_elsewhere) || tg_tl_has(flags, has_source);
    if (reply.is_elsewhere)
        reply.message_id = 0;
    // Has to come after the id was emptied for another chat, and before the exchange below takes
    // it away.
    reply.thread_id = top_id != 0 ? top_id : reply.message_id;
    // Without a top id the answered message is the topic's first one, so its number moves over. An
    // id of 50 alone gives topic 50 and no reply; an id of 50 with a top id of 20 gives topic 20
    // and a reply to 50.
    if (tg_tl_has(flags, is_forum_topic))
        reply.topic_id = top_id != 0 ? top_id : std::exchange(reply.message_id, 0);
    return read;
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_forward_header& forward)
{
    forward = {};
    std::uint32_t flags = 0;
    return tg_mtproto_tl_read(
        in, tg_tl_is{tg_id::messageFwdHeader}, flags, tg_tl_if(flags, 0, forward.from),
        tg_tl_if(flags, 5, forward.name), unwanted<std::uint32_t>(), tg_tl_if(flags, 2, unwanted<std::uint32_t>()),
        tg_tl_if(flags, 3, unwanted<std::string_view>()), tg_tl_if(flags, 4, unwanted<tg_peer>()),
        tg_tl_if(flags, 4, unwanted<std::uint32_t>()), tg_tl_if(flags, 8, unwanted<tg_peer>()),
        tg_tl_if(flags, 9, unwanted<std::string_view>()), tg_tl_if(flags, 10, unwanted<std::uint32_t>()),
        tg_tl_if(flags, 6, unwanted<std::string_view>()));
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_replies& replies)
{
    // Run for each element of the vector of peers, to get behind it.
    const auto take_peer = [](tg_mtproto_tl_reader& at) { return tg_mtproto_tl_read(at, unwanted<tg_peer>()); };
    std::uint32_t flags = 0;
    const status read = tg_mtproto_tl_read(
        in, tg_tl_is{tg_id::messageReplies}, flags, replies.count, unwanted<std::uint32_t>(),
        tg_tl_if(flags, 1, tg_tl_each(take_peer)), tg_tl_if(flags, 0, unwanted<std::uint64_t>()),
        tg_tl_if(flags, 2, unwanted<std::uint32_t>()), tg_tl_if(flags, 3, unwanted<std::uint32_t>()));
    // The flag tells a channel's comments from the answers in a group, which have a count too.
    replies.are_comments = tg_tl_has(flags, 0);
    return read;
}

tg_mtproto_tl_status tg_mtproto_read_update_draft(tg_mtproto_tl_reader& in, tg_draft_update& draft)
{
    constexpr unsigned has_topic = 0;
    constexpr unsigned has_medium = 5;
    constexpr unsigned is_elsewhere = 1;  // an answer to a message of another chat
    draft = {};
    std::uint32_t update_flags = 0;
    std::uint32_t constructor = 0;
    std::uint32_t flags = 0;
    // Both forms of a draft begin with flags, so these can be read together with the constructor
    // before it is known which form came.
    status read = tg_mtproto_tl_read(in, update_flags, draft.peer, tg_tl_if(update_flags, has_topic, draft.topic_id),
                                     // Of a part of Saved Messages, which isn't shown.
                                     tg_tl_if(update_flags, 1, unwanted<tg_peer>()), constructor, flags);
    if (read != status::ok)
        return read;
    if (tg_tl_has(update_flags, 1) || (tg_tl_has(update_flags, has_topic) && draft.topic_id == 0))
        return status::invalid_data;
    if (constructor == tg_id::draftMessageEmpty)
        return tg_mtproto_tl_read(in, tg_tl_if(flags, 0, draft.date));
    if (constructor != tg_id::draftMessage)
        return status::invalid_data;

    tg_api_object reply;
    // The reply is taken as a whole object, so the reader stands at the words whichever kind of
    // reply it is. Its inside is looked at afterwards with a reader of its own.
    read = tg_mtproto_tl_read(in, tg_tl_if(flags, 4, reply), draft.words);
    if (read != status::ok)
        return read;
    if (reply.is(tg_id::inputReplyToMessage)) {
        tg_mtproto_tl_reader body{reply.body};
        std::uint32_t reply_flags = 0;
        read = tg_mtproto_tl_read(body, reply_flags, draft.reply_to_id);
        // Its number means another message here.
        if (tg_tl_has(reply_flags, is_elsewhere))
            draft.reply_to_id = 0;
    }
    // From here on it is a draft, whatever follows.
    if (tg_mtproto_tl_read(in, tg_tl_if(flags, 3, draft.entities)) == status::ok && !tg_tl_has(flags, has_medium))
        (void)tg_mtproto_tl_read(in, draft.date);
    // A failure in the entities or the date isn't reported: the words are there by now, and the
    // date stays 0. With a medium the date isn't tried, as the medium stands before it.
    return status::ok;
}
