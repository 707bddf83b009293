// Going to a chat, with all that the front end shows of it.
#pragma once

#include "tg_open_chat.hpp"

// A known one. The list selects its row; where it has none, the header shows the chat's title all the same. Comments
// give way to it, also where it is their own group.
void tg_gui_session_visit(tg_session& session, const tg_peer& chat, const tg_place_wish& wish = {});
// The same as far as it needs nobody: without messages, for a window that shows it while the user waits for them.
void tg_gui_session_begin_visit(tg_session& session, const tg_peer& chat);
// One that Telegram has found: it is known from now on. Nobody when there is no room for it.
tg_peer tg_gui_search_keep_entry(tg_session& session, const tg_peer_cache_entry& chat);
// And goes there, with the list or the archive beside it, wherever it lives.
bool tg_gui_search_open_entry(tg_session& session, const tg_peer_cache_entry& chat);
