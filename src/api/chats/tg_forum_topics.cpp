/*
 * Reads a page of a forum's topics and notes where the messages that come with them begin, so that
 * these can be read separately. The head gives the total; the topics are then looked up as
 * objects, and the first message ends the search. A second function judges from a topic's dates
 * and counters whether all of it is unread.
 */
#include "tg_forum_topics.hpp"

namespace {

using status = tg_mtproto_tl_status;

// Up to the counts; nobody wants who began it, its sounds and its draft.
status take_topic(tg_mtproto_tl_reader& in, tg_forum_topic& topic)
{
    const tg_tl_skip<std::uint32_t> unwanted;
    std::uint32_t flags = 0;
    const status read =
        tg_mtproto_tl_read(in, tg_tl_is{tg_id::forumTopic}, flags, topic.id, topic.date, topic.title, topic.icon_colour,
                           tg_tl_if(flags, 0, tg_tl_skip<std::uint64_t>()), topic.top_message, topic.read_inbox_max_id,
                           unwanted, topic.unread, topic.unread_mentions);
    // Keeps the lower three bytes: 0x016FB9F0 becomes 0x6FB9F0.
    topic.icon_colour &= 0xFFFFFF;
    topic.my = tg_tl_has(flags, 1);
    topic.closed = tg_tl_has(flags, 2);
    topic.pinned = tg_tl_has(flags, 3);
    topic.hidden = tg_tl_has(flags, 6);
    return read;
}

}  // namespace

tg_mtproto_tl_status tg_mtproto_parse_forum_topics(const tg_mtproto_rpc_result& answer, tg_forum_topic_list& list)
{
    list.count = list.total = list.messages_offset = 0;
    list.truncated = false;
    const tg_tl_skip<std::uint32_t> unwanted;
    const status read =
        tg_read_answer(answer, tg_id::messages_forumTopics, unwanted, list.total, tg_tl_is{tg_tl_vector}, unwanted);
    if (read != status::ok)
        return read;

    tg_api_visitor objects(answer, {tg_id::forumTopic, tg_id::message, tg_id::messageService, tg_id::messageEmpty});
    for (tg_api_found found; objects.next(found);) {
        if (found.constructor != tg_id::forumTopic) {
            // Their vector begins with its constructor and its length.
            constexpr std::uint32_t vector_head = 8;
            // `position` is where the first message begins. If that is 1208, the offset is 1200,
            // and a reader set there finds the vector's constructor first.
            list.messages_offset = found.in.position - vector_head;
            break;
        }
        tg_forum_topic topic;
        // Such a topic is left out without setting `truncated`, which speaks only of missing room.
        if (take_topic(found.in, topic) != status::ok || topic.id == 0)
            continue;
        if (list.count < list.topic_list.size())
            list.topic_list[list.count++] = topic;
        else
            list.truncated = true;
    }
    return read;
}

bool tg_mtproto_topic_all_unread(const tg_forum_topic& topic, std::uint32_t joined, bool has_left)
{
    constexpr std::uint32_t general = 1;
    const bool is_untouched = topic.read_inbox_max_id == 0 && topic.unread == 0;
    // A `joined` of 0 is taken as not known and gives false. The same second counts: with `joined`
    // at 1000, a topic of 1000 may be unread as a whole, one of 999 isn't.
    return !has_left && joined != 0 && topic.id != general && is_untouched && topic.top_message != 0 &&
           topic.date >= joined;
}
