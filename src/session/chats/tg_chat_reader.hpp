// Pages of Telegram's chat lists, the main one and the archive.
#pragma once

#include "tg_dialog_requests.hpp"
#include "tg_session.hpp"

inline constexpr std::uint32_t tg_dialogs_per_page = 30;

// Where the next page begins: behind the last one.
struct tg_chat_cursor {
    tg_input_peer last = {};
    std::uint32_t top_message = 0;  // 0 at the list's beginning
    std::uint32_t date = 0;
    bool has_more = true;

    // What the last one held. Some 60 KB, so that readers share it.
    static inline tg_peer_cache page;
};

[[nodiscard]] tg_outcome tg_read_dialogs(tg_session& session, std::uint32_t folder, std::uint32_t limit,
                                         tg_chat_cursor& cursor);

// Whether an answer lists the chat, with all that it takes to open it.
bool tg_can_be_opened(const tg_peer_cache_entry& chat);
