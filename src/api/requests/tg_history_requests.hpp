// Requests for messages that are there already: pages of a chat's history, and searches. Each
// is the request's bytes for `tg_request`:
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
