#include "tg_history_requests.hpp"

namespace {

constexpr std::uint32_t no_flags = 0;
constexpr std::uint32_t no_max_id = 0;
constexpr std::uint32_t no_min_id = 0;
constexpr std::uint32_t no_min_date = 0;
constexpr std::uint32_t no_max_date = 0;
// The program keeps no answers for the service to compare with.
constexpr std::uint64_t no_hash = 0;

}  // namespace

tg_mtproto_tl_status tg_mtproto_build_messages_get_history(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                           const tg_history_page& page)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getHistory, peer, page.offset_id, page.offset_date, page.add_offset,
                               tg_tl_needed(page.limit), no_max_id, no_min_id, no_hash);
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_replies(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                           std::uint32_t message_id, const tg_history_page& page)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getReplies, peer, tg_tl_needed(message_id), page.offset_id,
                               page.offset_date, page.add_offset, tg_tl_needed(page.limit), no_max_id, no_min_id,
                               no_hash);
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_unread_mentions(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                                   const tg_history_page& page)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getUnreadMentions, no_flags, peer, page.offset_id, page.add_offset,
                               tg_tl_needed(page.limit), no_max_id, no_min_id);
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_scheduled_history(tg_mtproto_tl_writer& out,
                                                                     const tg_input_peer& peer)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getScheduledHistory, peer, no_hash);
}

tg_mtproto_tl_status tg_mtproto_build_messages_get_discussion_message(tg_mtproto_tl_writer& out,
                                                                      const tg_input_peer& peer,
                                                                      std::uint32_t message_id)
{
    return tg_mtproto_tl_write(out, tg_id::messages_getDiscussionMessage, peer, tg_tl_needed(message_id));
}

tg_mtproto_tl_status tg_mtproto_build_messages_search(tg_mtproto_tl_writer& out, const tg_input_peer& peer,
                                                      const tg_message_search& search)
{
    constexpr std::uint32_t add_offset = 0;
    const std::optional<std::uint32_t> topic = tg_tl_some(search.topic);
    if (search.text.empty() && search.filter == tg_search_filter::none)
        return tg_mtproto_tl_status::invalid_argument;
    return tg_mtproto_tl_write(out, tg_id::messages_search, tg_tl_flag(1, topic), peer, search.text, topic,
                               static_cast<std::uint32_t>(search.filter), no_min_date, no_max_date, search.offset_id,
                               add_offset, tg_tl_needed(search.limit), no_max_id, no_min_id, no_hash);
}

tg_mtproto_tl_status tg_mtproto_build_messages_search_global(tg_mtproto_tl_writer& out, std::string_view text,
                                                             const tg_global_search_page& page)
{
    return tg_mtproto_tl_write(out, tg_id::messages_searchGlobal, no_flags, tg_tl_needed(text),
                               tg_id::inputMessagesFilterEmpty, no_min_date, no_max_date, page.offset_rate,
                               tg_offset_peer{page.offset_peer}, page.offset_id, tg_tl_needed(page.limit));
}
