// Room in the file of known chats, which holds 128: who joins it, and who gives way.
#pragma once

#include <vector>

#include "tg_session.hpp"

// Over all pages of one reading. Whoever was found in it keeps his place until its end.
struct tg_chat_placing {
    std::vector<tg_peer> found;
    bool is_full = false;  // somebody found no place
};

// Gives the page's chats that are new a place among the stored ones, in the page's order. Those that get none, and
// hidden ones, leave the page.
void tg_place_chats(const tg_session& session, tg_peer_cache& stored, tg_peer_cache& page, tg_chat_placing& placing);
