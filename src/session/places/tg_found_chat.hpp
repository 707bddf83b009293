// A chat that Telegram has found becomes one that the program knows.
#pragma once

#include "tg_session.hpp"

enum class tg_when_hidden { stays_hidden, comes_back };
// False when there is no room for it.
bool tg_gui_search_cache_entry(tg_session& session, const tg_peer_cache_entry& chat, tg_when_hidden when_hidden);
// The same, and opens it. Where the list has no row for it, the header shows its title all the same.
bool tg_gui_search_open_entry(tg_session& session, const tg_peer_cache_entry& chat);
