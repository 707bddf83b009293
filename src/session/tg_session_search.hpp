// Where the last search for messages goes on. The hits themselves are rows of the sidebar.
#pragma once

#include "tg_peer_cache.hpp"

using tg_search_words = tg_utf8_text<132>;

struct tg_session_search {
    // In the open chat. Without words there is nothing to go on with.
    tg_search_words words;
    tg_peer chat;
    std::uint32_t topic = 0;

    // In all chats.
    tg_search_words global_words;
    std::size_t global_hits = 0;
    tg_input_peer last_chat;
    std::uint32_t last_id = 0;
    std::uint32_t next_rate = 0;
    bool has_more = false;
    tg_peer_cache chats;  // and people, of all its hits
};
