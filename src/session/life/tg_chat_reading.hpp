// Telegram's chat list, read anew: news that nobody told of are in there, and chats that aren't any more can go.
#pragma once

#include "tg_session.hpp"

// All at once, for a user who waits for it. Some pages are enough for a good end.
tg_outcome tg_gui_session_read_all_chats(tg_session& session);
// The same for a new user, who has no list yet. False, and nothing happens, where chats are known already.
bool tg_gui_session_make_chat_list(tg_session& session);

// The top of the list, where something may have come that nobody told of.
void tg_reread_chats(tg_session& session);
// And what is behind it, a page with each tick.
void tg_read_more_chats(tg_session& session);

void tg_put_on_top(tg_session& session, const tg_peer& chat);
// What waited for the end of a console's session.
void tg_change_numbers(tg_session& session);
