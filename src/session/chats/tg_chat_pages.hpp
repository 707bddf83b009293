// Pages of Telegram's own chat list, which fill the file of known chats.
#pragma once

#include "tg_chat_room.hpp"

// Goes through them, the latest chats first.
struct tg_chat_reading {
    // Where the next page begins. The first one has nothing before it.
    tg_input_peer last = {};
    std::uint32_t top_message = 0;
    std::uint32_t date = 0;
    bool has_more = true;

    tg_chat_placing placing = {};
    // Only these chats join the list; anybody when it's empty.
    std::span<const tg_peer> wanted = {};
};

// Takes the next page into the file.
[[nodiscard]] tg_outcome tg_gui_session_read_chats(tg_session& session, std::uint32_t limit, tg_chat_reading& reading);

// What a new user needs: the list's first pages. Nothing happens where chats are known already.
void tg_gui_session_make_chat_list(tg_session& session);
// All of it anew, with pins, marks, folders and the archive, because the user wants it.
void tg_gui_session_reload_chat_list(tg_session& session);
