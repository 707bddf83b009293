// The archive: chats that the user has put away at Telegram. Some of them are in the file of known chats, so that the
// archive can be shown as the main list is.
#pragma once

#include "tg_session.hpp"

// Reads the archive's first chats.
tg_outcome tg_gui_session_archive_refresh(tg_session& session);

// Shows it in the chat list's place, or the chats again.
void tg_gui_session_set_archive_view(tg_session& session, bool is_shown);

[[nodiscard]] tg_outcome tg_gui_session_set_archived(tg_session& session, const tg_peer& chat, bool is_archived);
// What another device did: true when it is news here.
bool tg_gui_archived_set(tg_session& session, const tg_peer& chat, bool is_archived);

// From the beginning, or from where the last page ended.
enum class tg_archive_from { beginning, last_page };
// Shows more of it in the list's place, as chats that Telegram found: `archive_pages`, or `found_chats` where the list
// itself shows the rest. Gives how many they are, 0 behind the end; nothing when that couldn't be asked.
std::optional<std::size_t> tg_gui_session_archive_more(tg_session& session, tg_archive_from from,
                                                       tg_gui_list which = tg_gui_list::archive_pages);
