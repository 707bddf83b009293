// The chat list as the front end shows it: the file of known chats in its order, without what is hidden or
// archived, with pinned chats first, and only those of the chosen folder.
#pragma once

#include "tg_known_chats.hpp"

// Nearly everything that changes chats ends with this. Where a forum's topics are listed, they stay.
void tg_gui_session_reload_chats(tg_session& session);
// The same from the files alone, before there is a connection.
void tg_gui_session_project_cached(tg_session& session);
// All known chats, hidden and archived ones too, but no group that is a supergroup by now. Until the next call.
std::span<const tg_session_chat_row> tg_gui_session_all_chats(tg_session& session);
// The main list, whatever is shown: no folder, no archive. Until the next call of either.
std::span<const tg_session_chat_row> tg_gui_session_main_chats(tg_session& session);
// Shows all known chats, also groups that are supergroups by now. To pick one: `filter` or `forward_targets`.
void tg_gui_session_show_filterable_chats(tg_session& session, tg_gui_list which);
// Whom Telegram found for the user, `session.chats.found`: `found_chats` or `archive_pages`.
void tg_gui_session_show_found_chats(tg_session& session, tg_gui_list which, bool has_more_archived);
// For a console, which takes numbers: the chosen folder's chats, or all that aren't archived.
std::vector<tg_numbered_chat> tg_gui_session_numbered_chats(tg_session& session);

// Puts a chat into another one's place, in the order of those that aren't pinned. False when it can't.
bool tg_gui_session_reorder_chat(tg_session& session, const tg_peer& chat, const tg_peer& to);
