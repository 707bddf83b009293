// Pages of Telegram's own chat list, which fill the file of known chats.
#pragma once

#include "tg_session.hpp"

// Where the next page begins. The first one has nothing before it.
struct tg_chat_cursor {
    tg_input_peer peer = {};
    std::uint32_t top_message = 0;
    std::uint32_t date = 0;
    bool has_more = true;
};

// Takes a page into the file, and puts the cursor behind it.
[[nodiscard]] tg_outcome tg_gui_session_read_chats(tg_session& session, std::uint32_t limit, tg_chat_cursor& cursor);

// What a new user needs: the list's first pages. Nothing happens where chats are known already.
void tg_gui_session_make_chat_list(tg_session& session);
