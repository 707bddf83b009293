// Telegram's chat list fills the file of known chats, page by page.
#pragma once

#include "tg_chat_reader.hpp"
#include "tg_chat_room.hpp"

// Takes the next page into the file: all of it, or only those who are wanted.
[[nodiscard]] tg_outcome tg_gui_session_read_chats(tg_session& session, std::uint32_t limit, tg_chat_cursor& cursor,
                                                   tg_chat_placing& placing, std::span<const tg_peer> wanted = {});

// As many pages as there is room for. Some of them are enough for a good end.
tg_outcome tg_gui_session_read_all_chats(tg_session& session);
// The same for a new user. Nothing happens where chats are known already.
void tg_gui_session_make_chat_list(tg_session& session);

// Whether one of these is a group that has become another chat, and nobody here knew it yet.
bool tg_gui_session_find_moved(tg_session& session, std::span<const tg_peer> chats);
