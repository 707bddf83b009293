// Whom the user talks with, and how much is unread there: the file of known chats, for one chat at a time.
#pragma once

#include "tg_session.hpp"

// Reads the file of known chats, which other programs change too.
tg_peer_cache& tg_gui_session_load_known(tg_session& session);

// A change to that file, which also takes the unread numbers that wait for one. Those are the session's own.
class tg_known_chats_change : tg_peer_cache_change {
public:
    explicit tg_known_chats_change(tg_session& session);

    using tg_peer_cache_change::cache;
    using tg_peer_cache_change::operator bool;
    [[nodiscard]] bool save();

private:
    tg_unread_chats& unread_;
};

// A chat as requests need it; nobody when it isn't known.
tg_input_peer tg_gui_session_peer(tg_session& session, const tg_peer& chat);
// Nobody for Saved Messages either, which nobody archives, mutes or leaves.
tg_input_peer tg_gui_session_other_chat(tg_session& session, const tg_peer& chat);
// How much is unread, where that is another number than the rows have.
void tg_show_unread(tg_session& session);
// These numbers are in the file soon; with this, at once.
void tg_save_unread(tg_session& session);
