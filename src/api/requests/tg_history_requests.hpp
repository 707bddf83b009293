// Requests for messages that are there already: pages of a chat's history, and searches.
//
//   const tg_request<96> request(tg_mtproto_build_messages_get_history, chat, tg_history_page{.limit = 50});
#pragma once

#include "tg_peer.hpp"

// Where a page begins, counted from the newest message, and how long it is.
struct tg_history_page {
    std::uint32_t offset_id = 0;  // messages older than this one; 0 for the newest
    std::uint32_t offset_date = 0;
    std::int32_t add_offset = 0;  // a negative one reaches back to newer messages
    std::uint32_t limit = 0;
};

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_history(tg_mtproto_tl_writer& out,
                                                                         const tg_input_peer& peer,
                                                                         const tg_history_page& page);
// The comments on a channel's post, or a topic's messages.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_replies(tg_mtproto_tl_writer& out,
                                                                         const tg_input_peer& peer,
                                                                         std::uint32_t message_id,
                                                                         const tg_history_page& page);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_unread_mentions(tg_mtproto_tl_writer& out,
                                                                                 const tg_input_peer& peer,
                                                                                 const tg_history_page& page);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_scheduled_history(tg_mtproto_tl_writer& out,
                                                                                   const tg_input_peer& peer);
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_get_discussion_message(tg_mtproto_tl_writer& out,
                                                                                    const tg_input_peer& peer,
                                                                                    std::uint32_t message_id);

// What a search in one chat looks for. The text may be empty only for pinned messages and files.
enum class tg_search_filter : std::uint32_t {
    none = tg_id::inputMessagesFilterEmpty,
    pinned = tg_id::inputMessagesFilterPinned,
    documents = tg_id::inputMessagesFilterDocument
};
struct tg_message_search {
    std::string_view text = {};
    std::uint32_t limit = 0;
    std::uint32_t offset_id = 0;
    std::uint32_t topic = 0;  // of a forum; 0 for all of them
    tg_search_filter filter = tg_search_filter::none;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_search(tg_mtproto_tl_writer& out,
                                                                    const tg_input_peer& peer,
                                                                    const tg_message_search& search);

// In all chats. The next page begins behind the last message of the one before, at the rate
// that its answer told.
struct tg_global_search_page {
    std::uint32_t limit = 0;
    std::uint32_t offset_rate = 0;
    tg_input_peer offset_peer = {};
    std::uint32_t offset_id = 0;
};
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_messages_search_global(tg_mtproto_tl_writer& out,
                                                                           std::string_view text,
                                                                           const tg_global_search_page& page);
