// Telegram's chat list fills the file of known chats, page by page.
#pragma once

#include "tg_chat_reader.hpp"
#include "tg_chat_room.hpp"

// Takes the next page into the file: all of it, or only those who are wanted.
[[nodiscard]] tg_outcome tg_gui_session_read_chats(tg_session& session, std::uint32_t limit, tg_chat_walk& walk,
                                                   std::span<const tg_peer> wanted = {});

// Whether one of these is a group that has become another chat, and nobody here knew it yet.
bool tg_gui_session_find_moved(tg_session& session, std::span<const tg_peer> chats);
