/*
 * Reads the messages of an answer, either as a page with its counts or one at a time.
 * tg_read_message_page takes what stands before the messages, and a tg_message_walk then finds the
 * message objects and hands each to tg_read_common_message_text. The list and the searches by id
 * all go through tg_mtproto_next_message_text, which passes over what can't be read and notes it
 * in the walk. The peers are collected in a later step, from a list that is already filled and the
 * same answer.
 */
#include "tg_message_list.hpp"

using status = tg_mtproto_tl_status;

tg_mtproto_tl_status tg_read_message_page(std::uint32_t constructor, tg_mtproto_tl_reader& in, tg_message_page& page)
{
    page = {};
    std::uint32_t flags = 0;
    status read = status::ok;
    const tg_tl_skip<std::uint32_t> unwanted;
    switch (constructor) {
        case tg_id::messages_messagesSlice:
            read = tg_mtproto_tl_read(in, flags, page.total, tg_tl_if(flags, 0, page.next_rate),
                                      tg_tl_if(flags, 2, unwanted), tg_tl_if(flags, 3, tg_tl_skip<tg_api_object>()));
            break;
        case tg_id::messages_channelMessages:
            read = tg_mtproto_tl_read(in, flags, unwanted, page.total, tg_tl_if(flags, 2, unwanted));
            break;
        case tg_id::messages_messages:
            break;
        default:
            // This includes messagesNotModified, which has no messages to count, so callers have
            // to deal with it before they come here.
            return status::invalid_data;
    }
    if (read == status::ok)
        read = tg_mtproto_tl_read_count(in, page.vector_count);
    if (constructor == tg_id::messages_messages)
        page.total = page.vector_count;
    return read;
}

tg_mtproto_tl_status tg_mtproto_parse_message_text_list(const tg_mtproto_rpc_result& answer, tg_message_text_list& list)
{
    tg_message_page& page = list;
    page = {};
    if (answer.result_constructor == tg_id::messages_messagesNotModified)
        return status::ok;
    tg_mtproto_tl_reader in{answer.body};
    if (const status read = tg_read_message_page(answer.result_constructor, in, page); read != status::ok)
        return read;

    list.polls.clear();
    tg_message_details details;
    tg_message_walk walk(answer, &details);
    std::uint32_t read_count = 0;
    // The two counters differ: read_count goes up with each message that was read, page.count only
    // with those that have a text. A message without one leaves its place to be written over by
    // the next. Of 3 messages with an empty one in the middle, 2 end up in the list.
    for (; page.count < list.record_list.size() && read_count < page.vector_count; ++read_count) {
        tg_message_record& message = list.record_list[page.count];
        if (!tg_mtproto_next_message_text(walk, message, list.chat_list[page.count]))
            break;
        if (details.poll.id != 0)
            list.polls.push_back(details.poll);
        if (message.has_text)
            ++page.count;
    }
    page.truncated = page.vector_count > list.record_list.size();
    page.first_unreadable = walk.unreadable;
    // Unreadable messages don't raise read_count, so what is missing at the end is their number:
    // if 10 came and the walk ended after 8, 2 were skipped. In a full list the rest wasn't tried,
    // and nothing can be said of it.
    if (page.count < list.record_list.size())
        page.skipped = page.vector_count - read_count;
    return status::ok;
}

void tg_mtproto_parse_message_peers(const tg_mtproto_rpc_result& answer, const tg_message_text_list& page,
                                    tg_peer_cache& cache)
{
    cache.clear();
    cache.add_new = true;
    const auto expect = [&cache](const tg_peer& peer) { tg_peer_cache_expect(cache, peer); };
    for (const tg_message_record& message : page.records())
        expect(message.from);
    std::ranges::for_each(page.chats(), expect);
    // A second pass, so that the senders and chats of the whole page are named before any source
    // of a forward.
    for (const tg_message_record& message : page.records()) {
        expect(message.forward_from);
        if (message.action_user != 0)
            expect({tg_peer_kind::user, message.action_user});
    }
    tg_peer_cache_scan_chats(answer, cache);
    tg_peer_cache_scan_users(answer, cache);
}

bool tg_mtproto_next_message_text(tg_message_walk& walk, tg_message_record& message, tg_peer& chat)
{
    for (tg_api_found found; walk.objects.next(found);) {
        if (tg_read_common_message_text(found.in, message, chat, walk.details) == status::ok)
            return true;
        // Only the first constructor is kept; later ones don't replace it.
        if (walk.unreadable == 0)
            walk.unreadable = found.constructor;
    }
    message = {};
    return false;
}

namespace {

// The chat is compared as well as the id, because channels number their messages on their own and
// the same id can occur in several chats. An id of 0 finds nothing.
bool find(tg_message_walk& walk, const tg_peer& chat, std::uint32_t message_id, tg_message_record& message)
{
    tg_peer its_chat;
    while (message_id != 0 && tg_mtproto_next_message_text(walk, message, its_chat))
        if (message.id == message_id && message.date != 0 && its_chat == chat)
            return true;
    message = {};
    return false;
}

}  // namespace

bool tg_mtproto_find_message_text(const tg_mtproto_rpc_result& answer, const tg_peer& chat, std::uint32_t message_id,
                                  tg_message_record& message)
{
    tg_message_walk walk(answer);
    return find(walk, chat, message_id, message);
}

bool tg_mtproto_find_message_details(const tg_mtproto_rpc_result& answer, const tg_peer& chat, std::uint32_t message_id,
                                     tg_message_details& details)
{
    tg_message_walk walk(answer, &details);
    tg_message_record message;
    // The details are those of the message just read, so they mean something only if this gives
    // true.
    return find(walk, chat, message_id, message);
}

std::uint32_t tg_mtproto_find_message_date(const tg_mtproto_rpc_result& answer, const tg_peer& chat,
                                           std::uint32_t message_id)
{
    tg_message_record message;
    return tg_mtproto_find_message_text(answer, chat, message_id, message) ? message.date : 0;
}
