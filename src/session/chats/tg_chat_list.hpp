// The chat list as the front end shows it: the file of known chats in its order, without what is hidden or
// archived, with pinned chats first, and only those of the chosen folder.
#pragma once

#include "tg_session.hpp"

// Nearly everything that changes chats ends with this. Where a forum's topics are listed, they stay.
void tg_gui_session_reload_chats(tg_session& session);
// The same from the files alone, before there is a connection.
void tg_gui_session_project_cached(tg_session& session);
// All known chats, hidden and archived ones too, to pick one: `filter` or `forward_targets`.
void tg_gui_session_show_filterable_chats(tg_session& session, tg_gui_list which);
// Whom Telegram found for the user, `session.chats.found`: `found_chats` or `archive_pages`.
void tg_gui_session_show_found_chats(tg_session& session, tg_gui_list which, bool has_more_archived);
// For a console, which takes numbers: the chosen folder's chats, or all that aren't archived.
std::vector<tg_numbered_chat> tg_gui_session_numbered_chats(tg_session& session);

// Puts a chat into another one's place, in the order of those that aren't pinned. False when it can't.
bool tg_gui_session_reorder_chat(tg_session& session, const tg_peer& chat, const tg_peer& to);

// Reads the file of known chats, which other programs change too.
tg_peer_cache& tg_gui_session_load_known(tg_session& session);

// A chat as requests need it; nobody when it isn't known.
tg_input_peer tg_gui_session_peer(tg_session& session, const tg_peer& chat);
// Nobody for Saved Messages either, which nobody archives, mutes or leaves.
tg_input_peer tg_gui_session_other_chat(tg_session& session, const tg_peer& chat);
// How many of its messages are unread, for the file of known chats. Its row follows with the next reload.
void tg_gui_session_set_unread(tg_session& session, const tg_peer& chat, std::uint32_t unread);
// In its row at once. False when that shows it already; the open chat counts for itself.
bool tg_show_unread(tg_session& session, const tg_peer& chat, std::uint32_t unread);
// Takes what the window's rows say into the file.
void tg_gui_session_persist_unread(tg_session& session);

bool tg_gui_session_is_muted(const tg_session& session, const tg_peer& chat);
