// Room in the file of known chats, which holds 128: who joins it, and who gives way.
#pragma once

#include "tg_session.hpp"

// Before chats join the file: it says whose they are.
void tg_sign_known_chats(const tg_session& session, tg_peer_cache& stored);

// Takes a page of Telegram's list into the file. Chats that are new get their places in the page's order, as long as
// there are some; hidden ones get none. False when it couldn't be saved.
[[nodiscard]] bool tg_store_chats(tg_session& session, tg_peer_cache& page, tg_chat_placing& placing);

// A supergroup takes the place of the group that it was, also in how the user hears of it, and that one goes to the
// list's end.
void tg_place_moved_groups(tg_session& session);
// What the user was writing in such a group goes with everybody, as soon as he has left it.
void tg_move_drafts(tg_session& session);

// One that Telegram found for the user, who wants to open it. It gets a place in any case, unless all are taken by
// chats that he keeps, and isn't hidden any more. False when it isn't in the file then.
[[nodiscard]] bool tg_gui_search_cache_entry(tg_session& session, const tg_peer_cache_entry& chat);
