// Whom the user talks with: the file of known chats, and how much is unread there.
#pragma once

#include "tg_session.hpp"

// Reads the file of known chats, which other programs change too.
tg_peer_cache& tg_gui_session_load_known(tg_session& session);

// A change to that file.
struct tg_known_chats_change : tg_peer_cache_change {
    explicit tg_known_chats_change(const tg_session& session)
        : tg_peer_cache_change(session.files.peer_cache, {session.log, "chat cache"})
    {
    }
};

// A chat as requests need it; nobody when it isn't known.
tg_input_peer tg_gui_session_peer(tg_session& session, const tg_peer& chat);
// Nobody for Saved Messages either, which nobody archives, mutes or leaves.
tg_input_peer tg_gui_session_other_chat(tg_session& session, const tg_peer& chat);
// How much is unread, where that is another number than the rows have.
void tg_show_unread(tg_session& session);
// For the next start, these numbers are in the file soon; with this, at once.
void tg_save_unread(tg_session& session);
