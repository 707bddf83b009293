// Whom the user talks with, and how much is unread there: the file of known chats, for one chat at a time.
#pragma once

#include "tg_session.hpp"

// Reads the file of known chats, which other programs change too.
tg_peer_cache& tg_gui_session_load_known(tg_session& session);

// A chat as requests need it; nobody when it isn't known.
tg_input_peer tg_gui_session_peer(tg_session& session, const tg_peer& chat);
// Nobody for Saved Messages either, which nobody archives, mutes or leaves.
tg_input_peer tg_gui_session_other_chat(tg_session& session, const tg_peer& chat);
// How many of its messages are unread, for the file of known chats. Its row follows with the next reload.
void tg_gui_session_set_unread(tg_session& session, const tg_peer& chat, std::uint32_t unread);
// And in its row at once.
void tg_show_unread(tg_session& session, const tg_peer& chat, std::uint32_t unread);
// Takes what the window's rows say into the file.
void tg_gui_session_persist_unread(tg_session& session);
